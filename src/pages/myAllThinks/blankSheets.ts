/*
 * Searches the user's documents for empty ones, with the cheap tests first. The list is read page
 * by page and filtered by the fields it already contains; only what remains is opened, and its
 * cells are compared with what the template would write. A document that can't be read counts as
 * written, while a failed list page ends the search with the finds so far and the refusal.
 */
import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import {
  cmsArticlesV3,
  newsExtFieldList,
  type Article,
  type CellField,
  type Id,
} from '@/backend/operations'
import { firstFields } from '@/documents/newSheets'
import { openDocument, type OpenedDocument } from '@/documents/openDocument'
import { projectTemplate } from '@/documents/projectTemplate'
import { parseAudio } from '@/records/audioLink'
import { marks } from '@/records/marks'
import { store } from '@/session/store'
import type { FieldContent } from '@/sheets/core/fields'
import { extractTextFromHTML, isBlankHtml } from '@/text/html'
import { parseStored } from '@/text/storedText'

const textOf = (html = '') => extractTextFromHTML(html).trim()

/** Worth a closer look: its text is empty, and it stands for nobody else's document. */
const mayBeBlank = ({ content, audio }: Article) =>
  isBlankHtml(content ?? '') && !parseAudio(audio).stored

/** Whether a document holds nothing beyond what its template wrote. What isn't certain is kept. */
export function isBlank(
  { article, extJson, mode }: Pick<OpenedDocument, 'article' | 'extJson' | 'mode'>,
  cells: readonly Pick<CellField, 'content'>[],
): boolean {
  // Any stored key besides modeData counts as something written.
  if (!mayBeBlank(article) || Object.keys(extJson).some((key) => key !== 'modeData')) return false
  // The template's first cells are built again with this title and mode name, then compared by
  // text alone, so different markup around the same words doesn't matter.
  const first = firstFields(projectTemplate(mode).entries, article.title, mode.info.name)
  const written = new Set(first.map(({ content }) => textOf(content.data)))
  // A document without cells passes, since there is nothing to contradict it.
  return cells.every(({ content }) => {
    const { data = '', lsid } = parseStored<FieldContent>(content) ?? {}
    // Both 0 and "0" stand for no link; any other value keeps the document, even if the text is
    // the template's.
    if (lsid && lsid !== '0') return false
    const text = textOf(data)
    // Text must equal a template text in full: 早晨 passes where the template wrote it, 早晨跑步
    // doesn't. Without text the markup decides, as it may hold a picture.
    return text ? written.has(text) : isBlankHtml(data)
  })
}

async function isStillBlank({ id }: Article): Promise<boolean> {
  const opened = await openDocument(id)
  if (!isOk(opened)) return false
  const { organizeId } = opened.data
  const cells = await answered(newsExtFieldList(store.token, organizeId, id))
  // No cells at all is a valid answer and goes on as an empty list; other refusals leave the
  // question open.
  if (!isOk(cells) && !isNone(cells)) return false
  return isBlank(opened.data, isOk(cells) ? cells.data.extFields : [])
}

const PAGE = 500

/** The person's documents in which nobody has written anything. Pinned ones are left alone. */
export async function findBlankSheets(): Promise<{ blank: Id[]; refusal?: ApiResponse }> {
  const { token, uid } = store
  const blank: Id[] = []
  for (let page = 1; ; page++) {
    const query = {
      token,
      uid,
      descript: marks.normal,
      orderBy: 'newer',
      hasContent: true,
    } as const
    const answer = await answered(cmsArticlesV3({ ...query, page, pageSize: PAGE }))
    if (isNone(answer)) return { blank }
    if (!isOk(answer)) return { blank, refusal: answer }
    const { result } = answer.data
    for (const record of result.filter(mayBeBlank)) {
      if (await isStillBlank(record)) blank.push(record.id)
    }
    // A page of fewer than 500 is the last. After exactly 500 another is requested, which may turn
    // out to hold none.
    if (result.length < PAGE) return { blank }
  }
}
