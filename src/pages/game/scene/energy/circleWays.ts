import type { Id } from '@/backend/operations'
import { hostOf, type OpenedDocument } from '@/documents/openDocument'
import { openOwn } from '@/documents/openOwn'
import { whileHere } from '@/platform/dialogs'
import { writeAudio } from '@/records/audioLink'
import { marks } from '@/records/marks'
import { addDocument } from '@/records/newDocument'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { openWords } from '@/sheets/core/cellHtml'
import type { Sheet } from '@/sheets/core/model'
import type { SheetStore } from '@/sheets/store/sheetStore'
import { oneByOne } from '@/text/oneByOne'

/** Where the button above a circle leads, by what the circle stands for. */
interface Way {
  label: string
  kind: string
  modeId: Id
  parentId: Id
}

const flow = { kind: 'liushui', modeId: modeIds.freeFlow, parentId: globalData.aichatCID }
const parentId = categoryIds.thinking
export const OWN_VIEW = '流水'
export const OBJECTIVE = '首模型'
const ways: Record<string, Way> = {
  [OWN_VIEW]: { label: 'AI主观看法', ...flow },
  [OBJECTIVE]: { label: 'AI客观认知', kind: 'zuhe', modeId: modeIds.eightSteps, parentId },
  采微流水线: { label: '采微流水线', kind: 'tuopu', modeId: modeIds.details, parentId },
}

export const milestoneOf = ({ rest }: Sheet) => String(rest?.milestone ?? '')
export const wayOf = (circle: Sheet): Way => {
  const name = milestoneOf(circle)
  return ways[name] ?? { label: name, ...flow }
}

/** The document that a circle leads to; 0 while there is none. */
export const linkOf = ({ rest }: Sheet) => Number(rest?.lsid) || 0

/**
 * Opens it. Its owner makes it by coming for the first time; for others there may be none. `first` gives
 * what a document about one of the two views begins with; `unites` is the structure whose chains come
 * together there.
 */
export async function openWay(
  circle: Sheet,
  store: SheetStore,
  opened: OpenedDocument,
  first?: () => Promise<object | undefined>,
  unites?: Id,
) {
  const way = wayOf(circle)
  const { isMine } = opened
  const heyiId = milestoneOf(circle) === OBJECTIVE && isMine ? unites : undefined
  const reached = await whileHere(() =>
    oneByOne(`circle|${opened.article.id}|${circle.title.key}`, async () => {
      const known = store.sheet(circle.title.key) ?? circle
      let id = linkOf(known)
      if (!id && !isMine) return undefined
      if (!id) {
        const words = [circle.title, circle.summary].map(({ html }) => openWords(html))
        const isView = [OWN_VIEW, OBJECTIVE].includes(milestoneOf(circle))
        const begin = isView ? await first?.() : undefined
        const made = await addDocument(hostOf(opened), {
          categoryId: globalData.itemcate,
          audio: writeAudio(way),
          title: heyiId ? '合一思考' : (words.find(Boolean) ?? milestoneOf(circle)),
          descript: marks.part,
          ...(begin && { postJsonString: JSON.stringify(begin) }),
        })
        if (!made) return undefined
        id = made.id
        await store.change(circle.title.key, (sheet) => ({
          ...sheet,
          rest: { ...sheet.rest, lsid: id },
        }))
      }
      return id
    }),
  )
  if (reached) await openOwn({ ...way, id: reached }, heyiId ? { heyiId } : {})
}
