import { answered, isOk } from '@/backend/answers'
import { cmsArticleDetail, type Id } from '@/backend/operations'
import { readParts } from '@/documents/parts'
import { store } from '@/session/store'
import { isGrid } from '@/sheets/core/cells'
import { readContentSheet } from '@/sheets/core/contentLayout'
import { extractTextFromHTML } from '@/text/html'

/** What a document of flow sheets comes to: a summary, else what was written first; "" while there is nothing. */
export async function firstWords(id: Id): Promise<string> {
  const answer = await answered(cmsArticleDetail(id, store.token))
  if (!isOk(answer)) return ''
  for (const part of readParts(answer.data.info.content)) {
    const stored = 'value' in part && Array.isArray(part.value) ? part.value : []
    for (const sheet of stored.map((one) => readContentSheet(one))) {
      if (!sheet || isGrid(sheet)) continue
      const cells = [
        sheet.summary,
        ...sheet.columns.flatMap(({ flow, summary }) => [flow, summary]),
      ]
      const words = cells.map(({ html }) => extractTextFromHTML(html).trim()).find(Boolean)
      if (words) return words
    }
  }
  return ''
}
