import { confirmedLoss } from '@/platform/dialogs'

/**
 * For a text that the AI writes and people change: it is asked for before another one takes its place.
 * What the AI wrote here (`wrote`) and nobody touched goes without a question.
 */
export function useRewriting(text: () => string) {
  let written = ''
  return {
    wrote: (whole: string) => (written = whole),
    mayRewrite: async () =>
      !text().trim() || text() === written || confirmedLoss('现在的文字会被换掉，确定要重新写吗？'),
  }
}
