import { shallowRef } from 'vue'
import { answered, asAnswer, isOk, showRefusal } from '@/backend/answers'
import { jsonListV2, jsonSet, tempDataGetV2 } from '@/backend/operations'
import { showActionSheet, toast, whileHere, whileLoading } from '@/platform/dialogs'
import { lastKnown } from '@/records/rewrite'
import { store as session } from '@/session/store'
import { parseStored } from '@/text/storedText'
import { autoBackup, listBackups, manualBackup, snapshots, type BackupRecords } from './backups'
import { sharedNotes } from './deviceGate'
import type { SheetDocument } from './sheetDocument'
import type { WholeContent } from './wholeDocument'

/** Lets the person keep the state of a whole document, and bring back an earlier one. */
export function useBackups(
  { opened, record }: Pick<SheetDocument, 'opened' | 'record'>,
  content: () => WholeContent | undefined,
  broughtBack: () => void,
  isDaily?: boolean,
) {
  const id = () => String(opened.value?.article.id)

  const records = (): BackupRecords => {
    const { token } = session
    const refId = id()
    return {
      // Favourites of the document lie among them: three alone may hold no backup.
      list: () => jsonListV2({ token, refId, orderBy: 'updateDateDesc', page: 1, pageSize: 30 }),
      put: (backup) => jsonSet({ token, refId, ...backup }),
    }
  }

  const written = () => JSON.stringify(content()?.backup())
  /** What came back last: looking through more of them needs no backup of it. */
  let shown = ''

  /** What was written since then stays among the backups. */
  async function bringBack(state: unknown, done: string) {
    if (written() !== shown) {
      const now = content()?.backup()
      const kept = await whileLoading(autoBackup(sharedNotes, id(), now, Date.now()))
      if (!isOk(kept)) return showRefusal(kept)
    }
    content()?.bringBack(state)
    shown = written()
    toast(done)
    broughtBack()
  }

  async function backup() {
    const answer = await whileLoading(manualBackup(records(), content()?.backup()))
    if (isOk(answer)) toast('已备份')
    else showRefusal(answer)
  }

  async function restore() {
    const found = await whileHere(() =>
      asAnswer(listBackups(records(), sharedNotes, id(), Date.now(), isDaily)),
    )
    if (!isOk(found)) return showRefusal(found)
    const list = found.data
    if (!list.length) return toast('无备份数据')
    const names = list.map(({ name }) => name)
    const chosen = await showActionSheet(names, '请选择').catch(() => -1)
    if (list[chosen]) await bringBack(list[chosen].data, '已恢复')
  }

  /** Earlier states by their time, while somebody looks through them. */
  const tempDataList = shallowRef<ReturnType<typeof snapshots>>([])
  async function readTempData() {
    // The document lists them itself while it is saved.
    const { saveTempStamps } = lastKnown(id())?.extJson ?? record.extJson.value
    const list = snapshots(saveTempStamps, Date.now())
    if (!list.length) return toast('无临时数据')
    tempDataList.value = list
  }

  async function selectTemp(chosen: string) {
    const answer = await whileLoading(answered(tempDataGetV2(chosen)))
    const state = isOk(answer) ? parseStored(answer.data) : undefined
    if (Array.isArray(state)) await bringBack(state, '已恢复至该时间')
    else toast('这份临时数据已经不在了')
  }

  return { backup, restore, readTempData, tempDataList, selectTemp }
}
