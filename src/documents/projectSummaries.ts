import type { Article } from '@/backend/operations'
import { rewrite } from '@/records/rewrite'
import { maskPrivate } from '@/sheets/core/cellHtml'
import { splitKey } from '@/sheets/core/fields'
import type { Sheet } from '@/sheets/core/model'
import { isDocument } from './parts'

const BREAK = '<br />'

/**
 * A project's record carries the summaries of all its flows, so that lists and searches know them. Others
 * read it as it stands: nothing private goes along.
 */
export async function keepSummaries(
  article: Pick<Article, 'id' | 'uid' | 'audio' | 'content' | 'categoryId'>,
  saved: string,
  groups: readonly (readonly Sheet[])[],
) {
  const { id, uid, content } = article
  if (splitKey(saved).part !== 'onezong') return
  if (!isDocument(article) && !content?.startsWith(BREAK)) return
  const flows = groups.flat().filter((sheet) => sheet.kind === 'liushui')
  const texts = flows.map(({ summary }) => `${BREAK}${maskPrivate(summary.html, '', String(uid))}`)
  await rewrite(id, { content: texts.join('') || ' ' })
}
