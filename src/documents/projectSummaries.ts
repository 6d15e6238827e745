import type { Article } from '@/backend/operations'
import { rewrite } from '@/records/rewrite'
import { maskPrivate } from '@/sheets/core/cellHtml'
import { splitKey } from '@/sheets/core/fields'
import type { Sheet } from '@/sheets/core/model'

/**
 * A project's record carries the summaries of all its flows, so that lists and searches know them. Others
 * read it as it stands: nothing private goes along.
 */
export async function keepSummaries(
  { id, uid }: Pick<Article, 'id' | 'uid'>,
  saved: string,
  groups: readonly (readonly Sheet[])[],
) {
  if (splitKey(saved).part !== 'onezong') return
  const flows = groups.flat().filter((sheet) => sheet.kind === 'liushui')
  const texts = flows.map(({ summary }) => `<br />${maskPrivate(summary.html, '', String(uid))}`)
  await rewrite(id, { content: texts.join('') || ' ' })
}
