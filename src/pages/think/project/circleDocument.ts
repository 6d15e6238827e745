import { answered, isOk, isStale, showRefusal } from '@/backend/answers'
import { cmsArticleDeleteV2 } from '@/backend/operations'
import { hostOf, type OpenedDocument } from '@/documents/openDocument'
import { writeAudio } from '@/records/audioLink'
import { documentRoute } from '@/records/documentKinds'
import { marks } from '@/records/marks'
import { addDocument } from '@/records/newDocument'
import { store } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { linkOf } from '@/sheets/core/fieldLayout'
import { parseFields } from '@/sheets/core/fields'
import type { Cell, Sheet } from '@/sheets/core/model'
import { articleFields, type DocumentCells } from '@/sheets/store/fieldBackend'
import { buildAddress } from '@/platform/pages'
import { isGrid } from '@/sheets/core/cells'

/** What a circle of each side leads to. */
export const circleDocuments = [
  { name: '流水', modeId: modeIds.freeFlow, parentId: categoryIds.agentTools },
  { name: '首模型', modeId: modeIds.eightSteps, parentId: categoryIds.thinking },
] as const

/** The head of the first row below the heads keeps the link of a circle. */
export function linkCell(sheet: Sheet): Cell | undefined {
  if (!isGrid(sheet)) return undefined
  const rows = sheet.layers[0]?.rows
  return rows?.[sheet.kind === 'dan' || sheet.kind === 'luoxuan' ? 1 : 0]?.[0]
}

/**
 * The address of the document that belongs to a circle, made by whoever asks first. Of two people who ask
 * at once, the one whose link arrives first makes it for both. Undefined when there is none: that was told.
 */
export async function circleDocument(
  opened: OpenedDocument,
  key: string,
  side: number,
): Promise<string | undefined> {
  const { token } = store
  const { article, organizeId } = opened
  const fields = articleFields({ token, organizeId, newsId: article.id })
  const { modeId, parentId } = circleDocuments[side]!
  let made: { id: number; address: string } | undefined
  for (;;) {
    const answer = await answered(fields.all())
    if (!isOk(answer)) return void showRefusal(answer)
    const field = parseFields((answer.data as DocumentCells).extFields).find(({ k }) => k === key)
    if (!field) return undefined
    const known = linkOf(field.content.lsid)
    if (known) {
      if (made) void answered(cmsArticleDeleteV2(token, made.id))
      return known
    }
    if (!made) {
      const record = await addDocument(hostOf(opened), {
        categoryId: globalData.itemcate,
        title: '思考',
        descript: marks.part,
        audio: writeAudio({ kind: 'project', modeId, parentId }),
      })
      if (!record) return undefined
      const { id } = record
      const { path, query } = documentRoute({ kind: 'project', id, modeId, parentId })!
      made = { id, address: buildAddress(path, query) }
    }
    const content = JSON.stringify({ ...field.content, lsid: made.address })
    const written = await answered(fields.set(key, content, field.version))
    if (isOk(written)) return made.address
    if (!isStale(written)) return void showRefusal(written)
  }
}
