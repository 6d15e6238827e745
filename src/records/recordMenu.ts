import { isOk, showRefusal } from '@/backend/answers'
import { confirmed, confirmedLoss, popupMenu, toast, whileLoading } from '@/platform/dialogs'
import { setStoreValue, store } from '@/session/store'
import type { CommonList } from './commonList'
import { delMyFavorite } from './favourites'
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
  /** The short list, which a record leaves before it is thrown away. */
  common?: CommonList
  /** Whether a record has a star, where more than its own mark says so. */
  isStarred?: (row: RecordRow) => boolean
  /** Stars are given and taken only after a question. */
  asksForStar?: boolean
  /** A record thrown away loses its star, and the lists of stars reload. */
  deletesStar?: boolean
  /** Where records are thrown that don't go into the common recycle bin. */
  bin?: number
  /** What is asked before a record is thrown away. */
  deleteQuestion?: (row: RecordRow) => string
}

export const hasStar = ({ numberExt2 }: Pick<RecordRow, 'numberExt2'>) => numberExt2 === 1

/** What the menu of a record does: first on the screen, and undone there when it is refused. */
export function recordMenu(
  list: RecordList,
  settings: MenuSettings,
  edit: (row: RecordRow) => void,
) {
  const { menu, pinning, common, deletesStar, deleteQuestion, bin } = settings
  const { isStarred = hasStar } = settings

  /** True when the record isn't in the short list any more; what hinders that is told. */
  async function leavesCommon(row: RecordRow): Promise<boolean> {
    const answer = common?.has(row) ? await common.remove(row) : undefined
    if (answer && !isOk(answer)) showRefusal(answer)
    return !answer || isOk(answer)
  }

  async function pin(row: RecordRow) {
    const fields = pinning!.fields(true)
    const undo = list.raise(row.id, fields)
    const answer = await rewrite(row.id, fields)
    if (isOk(answer)) return
    undo()
    showRefusal(answer)
  }

  async function unpin(row: RecordRow) {
    const answer = await whileLoading(rewrite(row.id, pinning!.fields(false)))
    if (isOk(answer)) await list.reload({ quiet: true })
    else showRefusal(answer)
  }

  async function star(row: RecordRow) {
    const gets = !isStarred(row)
    const content = gets ? '添加到星标？' : '取消星标？'
    if (settings.asksForStar && !(await confirmed({ content, confirmText: '确认' }))) return
    if (!gets && !(await leavesCommon(row))) return
    const answer = await starRecord(row.id, gets)
    if (!isOk(answer)) return showRefusal(answer)
    list.patch(row.id, { numberExt2: gets ? 1 : 0 })
    toast(gets ? '已添加到星标' : '已取消星标')
  }

  async function recycle(row: RecordRow) {
    if (!(await confirmedLoss(deleteQuestion?.(row)))) return
    if (!(await leavesCommon(row))) return
    const answer = await recycleRecord(row.id, deletesStar ? { numberExt2: 0 } : {}, bin)
    if (!isOk(answer)) return showRefusal(answer)
    list.remove(row.id)
    // In lists that don't show the short list, too, no dead entry stays in it.
    if (!common) await delMyFavorite(store.token, row.id)
    toast('已删除')
    if (deletesStar && hasStar(row)) setStoreValue('favChange', true)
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
        return { text: isStarred(row) ? '取消星标' : '添加到星标', run: star }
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
