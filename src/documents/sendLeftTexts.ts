import { isOk } from '@/backend/answers'
import { storageKeys } from '@/platform/storage'
import { parseAudio } from '@/records/audioLink'
import { readRecord } from '@/records/rewrite'
import { store } from '@/session/store'
import { hasWriter } from '@/sheets/store/cellWriter'
import { unsentKey } from '@/text/ids'
import { oneByOne } from '@/text/oneByOne'
import { cellRules, documentCells, type CellRules } from './documentCells'
import { openDocument, type OpenedDocument } from './openDocument'
import { isOnPage } from './openWhole'
import { sendWhole } from './sendWhole'

const byKind: Partial<Record<string, (found: OpenedDocument) => CellRules>> = cellRules

/**
 * The documents in which this person wrote, and whether each is kept whole. What lost its place there
 * isn't sent.
 */
function documentsLeft(keys: readonly string[], uid: string): Map<string, boolean> {
  const start = unsentKey(uid, '')
  const places = keys.filter((key) => key.startsWith(start)).map((key) => key.slice(start.length))
  return new Map(
    places.flatMap((place) => {
      const [, whole, cells] = /^(?:whole-(\d+)|(\d+)-.*[^~])$/.exec(place) ?? []
      const id = whole ?? cells
      return id ? [[id, !!whole]] : []
    }),
  )
}

async function send(id: string, isWhole: boolean) {
  const { uid } = store
  /** An open page sends its texts by itself. */
  const isLeft = () => store.uid === uid && !(isWhole ? isOnPage(id) : hasWriter(uid, id))
  const record = isLeft() && (await readRecord(id))
  if (!record || !isOk(record)) return
  const rules = byKind[parseAudio(record.data.info.audio).kind]
  if (!isWhole && !rules) return
  const answer = await openDocument(id, {}, async () => record)
  if (!isOk(answer) || !isLeft()) return
  if (isWhole) await sendWhole(answer.data)
  else await documentCells(answer.data, rules!(answer.data)).store.load()
}

/**
 * Sends what was typed without a network in documents that nobody has opened since: their author may
 * look for it on another phone first.
 */
export const sendLeftTexts = () =>
  oneByOne('left texts', async () => {
    for (const left of documentsLeft(storageKeys(), store.uid)) {
      await send(...left).catch((error: unknown) =>
        console.error('texts wait for their page', error),
      )
    }
  })
