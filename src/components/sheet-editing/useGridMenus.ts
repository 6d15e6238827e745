import { findCell, placeOf } from '@/sheets/core/cells'
import { lineOf } from '@/sheets/core/clipText'
import type { Cell, CellChanges, SheetEdit } from '@/sheets/core/model'
import {
  addColumn,
  addGroup,
  addLayer,
  addRows,
  columnHeads,
  movableRows,
  moveColumn,
  moveGroup,
  moveLayer,
  moveRow,
  moveRowToLayer,
  removeColumn,
  removeGroup,
  removeLayer,
  removeRows,
  withoutFormats,
} from '@/sheets/core/ops'
import { extractTextFromHTML } from '@/text/html'
import { among, menuGroup, menuItem, moveItems, offered, type Item } from './menus'
import type { GridEditor } from './sheetEditor'
import type { CellLinks } from './useCellLinks'
import { useCircleMenu } from './useCircleMenu'
import { useExchange } from './useExchange'
import type { useGridClipboard } from './useGridClipboard'
import type { useSheetEdits } from './useSheetEdits'

interface Parts {
  edits: ReturnType<typeof useSheetEdits>
  clipboard: ReturnType<typeof useGridClipboard>
  links: CellLinks
  /** The colour of the sheet's labels. */
  color: () => string
  /** The cells that a change of this one is meant for: it may be one of several that are selected. */
  meant: (key: string) => Iterable<string>
  /** The entry that begins a selection. */
  select: (key: string) => Item[]
}

/** Gives the menu of the pressed cell or label; title and summaries have none. */
export function useGridMenus(editor: GridEditor, parts: Parts) {
  const { edits, clipboard, links, color, meant, select } = parts
  const { ways } = editor
  const { change, remove } = edits
  const exchangeItems = useExchange(editor, change)
  const circleMenu = useCircleMenu(editor, edits, links, color)

  const edit =
    (how: SheetEdit, done = '') =>
    () =>
      change(how, done)
  const rowClips = (cells: readonly Cell[]) =>
    ways.rowMenu.includes('clips')
      ? [
          menuItem('复制行', 'copy1', () => clipboard.copyOneRow(cells)),
          menuItem('粘贴行', 'paste', () => clipboard.pasteOneRow(cells)),
        ]
      : []

  // ---- rows, layers, columns ----

  function rowMenu(key: string): Item[] {
    const sheet = editor.sheet()
    const { layer, row } = placeOf(sheet, key)!
    const cells = sheet.layers[layer]!.rows[row]!
    const { first, last } = movableRows(sheet, layer)
    const clips = rowClips(cells.slice(1))
    if (row < first || row > last) return clips
    const move = moveItems(
      ['上移', '下移'],
      { isFirst: row === first, isLast: row === last },
      (step) => edit(moveRow(key, step)),
    )
    if (sheet.kind === 'shuang') {
      const layers = sheet.layers.flatMap(({ head }) => (head ? [head] : []))
      const targets = layers.map((head) =>
        menuItem(
          extractTextFromHTML(head.html) || '未命名',
          '',
          edit(moveRowToLayer(key, head.key)),
        ),
      )
      return [
        menuItem('增加小层', 'add1', edit(addRows(key, 1, color()), '已添加')),
        menuItem('删除小层', 'del1', () => remove(removeRows(key))),
        ...move,
        menuGroup('移至', 'right1', targets),
        ...clips,
      ]
    }
    const additions = [1, 3, 5].map((count) =>
      menuItem(`增加${count}行`, '', edit(addRows(key, count, color()), '已添加')),
    )
    const entries = {
      add: menuItem('增加行', 'add1', edit(addRows(key, 1, color()), '已添加')),
      addSome: menuGroup('增加行', 'add1', additions),
      delete: menuItem('删除行', 'del1', () => remove(removeRows(key))),
      deleteSome: menuGroup('删除行', 'del1', [
        menuItem('删除当前行', '', () => remove(removeRows(key))),
        menuItem('删除当前及之后所有行', '', () => remove(removeRows(key, true))),
      ]),
      move,
      clips,
    }
    return offered(entries, ways.rowMenu)
  }

  function layerMenu(key: string): Item[] {
    const heads = editor.sheet().layers.map((layer) => layer.head)
    return [
      menuItem('增加大层', 'add1', edit(addLayer(key, color()), '已添加')),
      menuItem('删除大层', 'del1', () => remove(removeLayer(key))),
      ...moveItems(['上移', '下移'], among(heads, key), (step) => edit(moveLayer(key, step))),
    ]
  }

  function groupMenu(key: string): Item[] {
    const heads = editor.sheet().groups.map(({ head }) => head)
    return [
      menuItem('增加大列', 'add1', edit(addGroup(key, color()), '已添加')),
      menuItem('删除大列', 'del1', () => remove(removeGroup(key))),
      ...moveItems(['前移', '后移'], among(heads, key), (step) => edit(moveGroup(key, step))),
    ]
  }

  function columnMenu(key: string): Item[] {
    const sheet = editor.sheet()
    const name = sheet.kind === 'dan2' ? '小列' : '列'
    const copying = [
      menuItem('复制', 'copy1', () => clipboard.copyCell(key)),
      menuItem('粘贴', 'paste', () => clipboard.pasteCell(key)),
    ]
    const entries = {
      add: menuItem(`增加${name}`, 'add1', edit(addColumn(key, color()), '已添加')),
      delete: menuItem(`删除${name}`, 'del1', () => remove(removeColumn(key))),
      move: moveItems(['前移', '后移'], among(columnHeads(sheet, key), key), (step) =>
        edit(moveColumn(key, step)),
      ),
      // Elsewhere heads are no cells of the table.
      clips: sheet.kind === 'dan' ? copying : [],
    }
    return offered(entries, ways.columnMenu)
  }

  // ---- cells ----

  const clearing = (name: string, cells: () => CellChanges) =>
    menuItem(name, '', () => clipboard.clearCustomContent(name, cells))

  function cellMenu(key: string): Item[] {
    const sheet = editor.sheet()
    const clearings = [
      clearing('清除格式', () => withoutFormats(editor.sheet(), meant(key))),
      clearing('清除关联思考', () => new Map([...meant(key)].map((one) => [one, { link: '' }]))),
    ]
    const entries = {
      link: links.linkItems(key),
      copy: menuItem('复制', 'copy1', () => clipboard.copyCell(key)),
      paste: menuItem('粘贴', 'paste', () => clipboard.pasteCell(key)),
      cut: menuItem('剪切', 'cut1', () => clipboard.cutCell(key)),
      delete: menuItem('删除', 'del1', () => clipboard.delCell(key)),
      insert: menuItem('插入', 'add1', () => clipboard.insert(key)),
      exchange: exchangeItems(key),
      clear: sheet.kind === 'dan' ? menuGroup('清除', 'clean1', clearings) : [],
      select: select(key),
    }
    const isEmpty = !findCell(sheet, key)!.html
    return offered(entries, ways.cellMenu({ isEmpty, holdsCell: clipboard.holdsCell() }))
  }

  return (key: string): Item[] => {
    const sheet = editor.sheet()
    const place = placeOf(sheet, key)
    if (place) {
      if (sheet.kind === 'luoxuan') return circleMenu(key)
      if (place.col === 0) return rowMenu(key)
      return sheet.kind === 'dan' && place.row === 0 ? columnMenu(key) : cellMenu(key)
    }
    const is = (cell: Cell | null) => cell?.key === key
    if (sheet.layers.some(({ head }) => is(head))) return layerMenu(key)
    if (sheet.groups.some(({ head }) => is(head))) return groupMenu(key)
    if (key === 'danzong' || sheet.totals.some(is)) return rowClips(lineOf(sheet, 'totals'))
    if (key === 'cateInfo0' || sheet.heads.slice(0, 2).some(is)) {
      return rowClips(lineOf(sheet, 'heads'))
    }
    return columnHeads(sheet, key).some(is) ? columnMenu(key) : []
  }
}
