export const kinds = ['我的思考', '工具', '素养', '商品'] as const
export type Kind = (typeof kinds)[number]

/** What was searched for, newest first, apart for each kind. */
export type SearchHistory = Partial<Record<Kind, string[]>>

const LENGTH = 10

export function recorded(history: SearchHistory, kind: Kind, text: string): SearchHistory {
  const others = (history[kind] ?? []).filter((entry) => entry !== text)
  return text.trim() ? { ...history, [kind]: [text, ...others].slice(0, LENGTH) } : history
}

export const forgotten = (history: SearchHistory, kind: Kind, text?: string): SearchHistory => ({
  ...history,
  [kind]: text === undefined ? [] : (history[kind] ?? []).filter((entry) => entry !== text),
})

/** The first of the wishes that is offered; other pages keep words of their own under the same key. */
export const chosenKind = (offered: readonly Kind[], ...wishes: unknown[]): Kind =>
  offered.find((kind) => kind === wishes.find(Boolean)) ?? '工具'
