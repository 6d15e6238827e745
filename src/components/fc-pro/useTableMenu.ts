/*
 * Builds the menu of a whole grid and carries out its switch of kind, its import and its deletion.
 * These three meet in `replace`, which puts a new sheet, or null, in the store under the current
 * title's key, and `tell` reports the outcome. The returned function reads the sheet and the props
 * at each call, so a menu built before a change still shows the old state.
 */
import type { MenuItem } from '@/components/contextmenu/menuItem'
import { mayDelete, menuItem, tell, type Act } from '@/components/sheet-editing/sheetEditor'
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { chooseFiles } from '@/platform/media'
import { convertSheet } from '@/sheets/core/convert'
import type { GridKind } from '@/sheets/core/model'
import { importSheet, type Worksheet } from '@/sheets/core/sheetImport'
import type { SheetParam } from '@/sheets/ui/sheetParam'
import type { useSheetPicture } from '@/sheets/ui/useSheetPicture'
import { luoxuanSetCircleSize } from './circleSize'
import type { useGridClipboard } from './useGridClipboard'
import type { GridEditor } from './gridEditor'

interface Surroundings {
  props: { readonly param: SheetParam; readonly isShuangYun?: boolean; readonly fromGame?: boolean }
  color: () => string
  picture: ReturnType<typeof useSheetPicture>
  readSheet: Act
  move: (way: 'up' | 'down') => void
}

const kinds: readonly [GridKind, string][] = [
  ['dan', '单层单列'],
  ['shuang', '双层表'],
  ['dan2', '双列表'],
]

async function readWorksheet(file: File): Promise<Worksheet> {
  // The library is loaded only when a file is imported. Just the first worksheet is read, as an
  // array of rows, and empty cells become '' so that the later ones keep their columns.
  const { read, utils } = await import('@e965/xlsx')
  const book = read(await file.arrayBuffer())
  return utils.sheet_to_json(book.Sheets[book.SheetNames[0]], { header: 1, defval: '' })
}

/** What can be done with a whole grid or spiral. */
export function useTableMenu(
  editor: GridEditor,
  clipboard: ReturnType<typeof useGridClipboard>,
  { props, color, picture, readSheet, move }: Surroundings,
) {
  // The title's key is read when this is called, not when the menu is built.
  const replace = (sheet: Parameters<ReturnType<GridEditor['store']>['replace']>[1]) =>
    editor.store().replace(editor.sheet().title.key, sheet)

  async function switchTableType(kind: GridKind) {
    if (kind === editor.sheet().kind) return
    if (props.isShuangYun) return toast('双运线不支持切换')
    showLoading('')
    const outcome = await replace(convertSheet(editor.sheet(), kind, color()))
    hideLoading()
    tell(outcome, '')
  }

  async function importFile() {
    const [file] = await chooseFiles('.xls,.xlsx')
    if (!file) return
    showLoading('')
    // A file that can't be read goes on as an empty worksheet, so the error doesn't skip
    // `hideLoading` below.
    const worksheet = await readWorksheet(file).catch(() => [])
    const sheet = importSheet(worksheet, color())
    const outcome = sheet ? await replace(sheet) : { ok: false, msg: '导入失败' }
    hideLoading()
    tell(outcome, '已导入')
  }

  async function delBiao() {
    // Null in place of a sheet takes it out of the store.
    if (await mayDelete()) tell(await replace(null), '已删除')
  }

  function tableMenu(): MenuItem<Act>[] {
    const { kind, title } = editor.sheet()
    const { thinkId, thinkTitle, audio, editEnable } = props.param
    // Only "保存图片" passes this record: with thinkId 12 and the title's key "a", its id is
    // "12-sp-a".
    const record = { thinkId: `${thinkId}-sp-${title.key}`, thinkTitle, audio }
    const isSpiral = kind === 'luoxuan'
    const types = kinds.map(([type, name]) =>
      menuItem(`${type === kind ? '★' : '☆'} ${name}`, '', () => switchTableType(type)),
    )
    const reading = [
      menuItem('导出为图片', 's-tupian', () => picture.make()),
      menuItem('保存图片', 's-tupian', () => picture.make(record)),
      menuItem('朗读', 'audiostart', readSheet),
    ]
    const size = isSpiral ? [menuItem('设置圈大小', 'rename1', luoxuanSetCircleSize)] : []
    // This comes before the look at `editEnable`, so a spiral in a game isn't offered copying even
    // where editing is on. Elsewhere, without `editEnable`, the list ends at copying.
    if (isSpiral && props.fromGame) return [...size, ...reading]
    const copying = menuItem('复制', 'copy1', clipboard.copyBiao)
    if (!editEnable) return [...size, ...reading, copying]
    return [
      ...size,
      ...(isSpiral ? [] : [{ ...menuItem('切换表格样式', 'exchange', () => {}), children: types }]),
      ...reading,
      copying,
      menuItem('粘贴', 'paste', clipboard.pasteBiao),
      ...(isSpiral ? [] : [menuItem('导入', 'add1', importFile)]),
      menuItem('上移', 'up1', () => move('up')),
      menuItem('下移', 'down1', () => move('down')),
      menuItem('删除', 'del1', delBiao),
    ]
  }

  return tableMenu
}
