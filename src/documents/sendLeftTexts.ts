import { isNone, isOk } from '@/backend/answers'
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
import { giveBack } from './unsentTexts'

const byKind: Partial<Record<string, (found: OpenedDocument) => CellRules>> = cellRules

/**
 * The documents in which this person wrote, and whether each is kept whole; undefined where all that is left has
 * lost its place. That isn't sent.
 */
function documentsLeft(keys: readonly string[], uid: string): Map<string, boolean | undefined> {
  const start = unsentKey(uid, '')
  const left = new Map<string, boolean | undefined>()
  for (const key of keys) {
    if (!key.startsWith(start)) continue
    const place = /^(?:whole-(\d+)|(\d+)-.*[^~]|lost-(\d+))$/.exec(key.slice(start.length))
    const [, whole, cells, lost] = place ?? []
    const id = whole ?? cells
    if (id) left.set(id, !!whole)
    else if (lost && !left.has(lost)) left.set(lost, undefined)
  }
  return left
}

async function send(id: string, isWhole?: boolean) {
  const { uid } = store
  /** An open page sends its texts by itself. */
  const isLeft = () => store.uid === uid && !isOnPage(id) && !hasWriter(uid, id)
  const record = isLeft() && (await readRecord(id))
  if (record && isNone(record) && isLeft()) return giveBack(id)
  if (!record || !isOk(record) || isWhole === undefined) return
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
