import { isOk, showRefusal } from '@/backend/answers'
import { confirmed, hideLoading, popupMenu, showLoading, toast } from '@/platform/dialogs'
import { setStoreValue } from '@/session/store'
import { recycleRecord, starRecord, type Pinning } from './recordActions'
import { rewrite } from './rewrite'
import type { RecordList, RecordRow } from './useRecordList'

/** Something that only one list offers. */
export interface OwnAction {
  text: string
  run: (row: RecordRow) => unknown
}

export interface MenuSettings {
  /** In the order they are offered; a function chooses by the record, and may offer nothing. */
  menu: (
    | 'edit'
    | 'rename'
    | 'pin'
    | 'star'
    | 'delete'
    | OwnAction
    | ((row: RecordRow) => OwnAction | undefined)
  )[]
  pinning?: Pinning
  /** A record thrown away loses its star, and the lists of stars reload. */
  deletesStar?: boolean
  /** Where records are thrown that don't go into the common recycle bin. */
  bin?: number
  /** What is asked before a record is thrown away. */
  deleteQuestion?: (row: RecordRow) => string
}

/** What the menu of a record does: first on the screen, and undone there when it is refused. */
export function recordMenu(
  list: RecordList,
  { menu, pinning, deletesStar, deleteQuestion, bin }: MenuSettings,
  edit: (row: RecordRow) => void,
) {
  async function pin(row: RecordRow) {
    const fields = pinning!.fields(true)
    const undo = list.raise(row.id, fields)
    const answer = await rewrite(row.id, fields)
    if (isOk(answer)) return
    undo()
    showRefusal(answer)
  }

  async function unpin(row: RecordRow) {
    showLoading('')
    const answer = await rewrite(row.id, pinning!.fields(false))
    hideLoading()
    if (isOk(answer)) await list.reload({ quiet: true })
    else showRefusal(answer)
  }

  async function star(row: RecordRow) {
    const isStarred = row.numberExt2 !== 1
    const answer = await starRecord(row.id, isStarred)
    if (!isOk(answer)) return showRefusal(answer)
    list.patch(row.id, { numberExt2: isStarred ? 1 : 0 })
    toast(isStarred ? '已添加到星标' : '已取消星标')
  }

  async function recycle(row: RecordRow) {
    const content = deleteQuestion?.(row) ?? '删除后不可恢复，确定要删除吗？'
    if (!(await confirmed({ content, confirmColor: 'var(--warning)' }))) return
    const answer = await recycleRecord(row.id, deletesStar ? { numberExt2: 0 } : {}, bin)
    if (!isOk(answer)) return showRefusal(answer)
    list.remove(row.id)
    toast('已删除')
    if (deletesStar && row.numberExt2 === 1) setStoreValue('favChange', true)
  }

  function actionOf(entry: MenuSettings['menu'][number], row: RecordRow): OwnAction | undefined {
    if (typeof entry === 'function') return entry(row)
    switch (entry) {
      case 'edit':
        return { text: '编辑', run: edit }
      case 'rename':
        return { text: '重命名', run: edit }
      case 'pin':
        return pinning!.isPinned(row)
          ? { text: '取消置顶', run: unpin }
          : { text: '置顶', run: pin }
      case 'star':
        return { text: row.numberExt2 === 1 ? '取消星标' : '添加到星标', run: star }
      case 'delete':
        return { text: '删除', run: recycle }
      default:
        return entry
    }
  }

  /** Offers the actions at the touched point and runs the chosen one. */
  return async function openMenu(row: RecordRow, point: { x: number; y: number }) {
    const actions = menu.flatMap((entry) => actionOf(entry, row) ?? [])
    const texts = actions.map(({ text }) => text)
    const chosen = await popupMenu(point, texts).catch(() => -1)
    await actions[chosen]?.run(row)
  }
}
