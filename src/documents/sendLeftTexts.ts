import { isClosed, isNone, isOk } from '@/backend/answers'
import { parseAudio } from '@/records/audioLink'
import { readRecord } from '@/records/rewrite'
import { store } from '@/session/store'
import { hasWriter } from '@/sheets/store/cellWriter'
import { oneByOne } from '@/text/oneByOne'
import { cellRules, documentCells, type CellRules } from './documentCells'
import { openDocument, type OpenedDocument } from './openDocument'
import { documentsLeft, type Left } from './documentsLeft'
import { isOnPage } from './openWhole'
import { sendWhole } from './sendWhole'
import { giveBack } from './unsentTexts'

const byKind: Partial<Record<string, (found: OpenedDocument) => CellRules>> = cellRules

async function send(id: string, how: Left) {
  const { uid } = store
  /** An open page sends its texts by itself. */
  const isLeft = () => store.uid === uid && !isOnPage(id) && !hasWriter(uid, id)
  const record = isLeft() && (await readRecord(id))
  if (record && isNone(record) && isLeft()) return giveBack(id)
  // Somebody else closed it, or took it out of the route that led there.
  if (record && isClosed(record) && isLeft()) return giveBack(id, '你写字的文档已经打不开了')
  if (!record || !isOk(record) || how === 'lost') return
  const rules = byKind[parseAudio(record.data.info.audio).kind]
  if (how === 'cells' && !rules) return
  const answer = await openDocument(id, {}, async () => record)
  if (!isOk(answer) || !isLeft()) return
  if (how === 'whole') await sendWhole(answer.data)
  else await documentCells(answer.data, rules!(answer.data)).store.load()
}

/**
 * Sends what was typed without a network in documents that nobody has opened since: their author may
 * look for it on another phone first.
 */
export const sendLeftTexts = () =>
  oneByOne('left texts', async () => {
    for (const left of documentsLeft()) {
      await send(...left).catch((error: unknown) =>
        console.error('texts wait for their page', error),
      )
    }
  })
