/*
 * Describes the entries of cells, rows and columns as tables of data and builds a menu from them
 * for the pressed key. The editor's `ways` list which entries are offered, and `offered` joins
 * that list, the table and a `Pressed` object that holds all an entry needs to act. Big layers,
 * big columns and spirals have menus built directly. Edits run through `change` or `remove`, cell
 * contents through the clipboard.
 */
import { findCell, placeOf } from '@/sheets/core/cells'
import { lineOf } from '@/sheets/core/clipText'
import type { Cell, CellChanges, GridSheet, SheetEdit } from '@/sheets/core/model'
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
import type { GridWays } from './editorWays'
import {
  among,
  menuGroup,
  menuItem,
  moveItems,
  offered,
  type Entries,
  type Entry,
  type Item,
  type Offers,
} from './menus'
import type { SheetEditor } from './sheetEditor'
import type { CellLinks } from './useCellLinks'
import { useCircleMenu } from './useCircleMenu'
import { useExchange } from './useExchange'
import type { useGridClipboard } from './useGridClipboard'
import type { useSheetEdits } from './useSheetEdits'
import type { SheetMenu } from './useSheetMenu'

/**
 * What the caller supplies once for all menus; `Pressed` adds what belongs to a single press.
 */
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

/** The cell or label that was pressed, and what can be done there. */
interface Pressed extends Parts {
  key: string
  /** Others may change it while the menu is open. */
  sheet: () => GridSheet
  /**
   * All menus of an editor share this one function, because it remembers the cell chosen for an
   * exchange from one press to the next.
   */
  exchangeItems: (key: string) => Item[]
}
/** The label of a row. */
interface PressedRow extends Pressed {
  /** Its cells behind the label. */
  cells: readonly Cell[]
  /**
   * Counted among the rows that can move, not among all rows of the layer.
   */
  isFirst: boolean
  isLast: boolean
}

const copying = {
  name: '复制',
  icon: 'copy1',
  act: ({ clipboard, key }: Pressed) => clipboard.copyCell(key),
}
const pasting = {
  name: '粘贴',
  icon: 'paste',
  act: ({ clipboard, key }: Pressed) => clipboard.pasteCell(key),
}
const clearing = (
  name: string,
  changes: (sheet: GridSheet, keys: Iterable<string>) => CellChanges,
): Entry<Pressed> => ({
  name,
  // The changes are worked out in a callback that runs after the user has confirmed, so they fit
  // the sheet and the selection of that moment.
  act: ({ clipboard, meant, sheet, key }) =>
    clipboard.clearCustomContent(name, () => changes(sheet(), meant(key))),
})

/**
 * An entry is either an object that describes one item or a function that gives finished items, as
 * for links, exchange and selection, whose number varies.
 */
const cellEntries = {
  link: ({ links, key }) => links.linkItems(key),
  copy: copying,
  paste: pasting,
  cut: { name: '剪切', icon: 'cut1', act: ({ clipboard, key }) => clipboard.cutCell(key) },
  delete: { name: '删除', icon: 'del1', act: ({ clipboard, key }) => clipboard.delCell(key) },
  insert: {
    name: '插入',
    icon: 'add1',
    // Holds from copying or cutting a cell until the kept cell is cleared.
    when: ({ clipboard }) => clipboard.holdsCell(),
    act: ({ clipboard, key }) => clipboard.insert(key),
  },
  exchange: ({ exchangeItems, key }) => exchangeItems(key),
  clear: {
    name: '清除',
    icon: 'clean1',
    when: ({ sheet }) => sheet().kind === 'dan',
    more: [
      clearing('清除格式', withoutFormats),
      clearing('清除关联思考', (_, keys) => new Map([...keys].map((key) => [key, { link: '' }]))),
    ],
  },
  select: ({ select, key }) => select(key),
} satisfies Entries<Pressed>

const adding = (name: string, count: number): Entry<Pressed> => ({
  name,
  act: ({ edits, key, color }) => edits.change(addRows(key, count, color()), '已添加'),
})
/**
 * With `withRest` the rows behind the pressed one go too.
 */
const deleting = (name: string, withRest = false): Entry<Pressed> => ({
  name,
  act: ({ edits, key }) => edits.remove(removeRows(key, withRest)),
})
/**
 * `add` and `addSome` are alternatives, as are `delete` and `deleteSome`: one acts at once, the
 * other opens a submenu. The editor's list picks by key.
 */
const rowEntries = {
  add: { ...adding('增加行', 1), icon: 'add1' },
  addSome: {
    name: '增加行',
    icon: 'add1',
    more: [1, 3, 5].map((count) => adding(`增加${count}行`, count)),
  },
  delete: { ...deleting('删除行'), icon: 'del1' },
  deleteSome: {
    name: '删除行',
    icon: 'del1',
    more: [deleting('删除当前行'), deleting('删除当前及之后所有行', true)],
  },
  move: (at) =>
    moveItems(['上移', '下移'], at, (step) => () => at.edits.change(moveRow(at.key, step))),
  // Layers without a head are left out, as the head's key names the target. A head whose html has
  // no text is listed as '未命名', so its item isn't blank.
  moveTo({ edits, sheet, key }) {
    const layers = sheet().layers.flatMap(({ head }) => (head ? [head] : []))
    const targets = layers.map((head) =>
      menuItem(extractTextFromHTML(head.html) || '未命名', '', () =>
        edits.change(moveRowToLayer(key, head.key)),
      ),
    )
    return [menuGroup('移至', 'right1', targets)]
  },
  copy: {
    name: '复制行',
    icon: 'copy1',
    act: ({ clipboard, cells }) => clipboard.copyOneRow(cells),
  },
  paste: {
    name: '粘贴行',
    icon: 'paste',
    act: ({ clipboard, cells }) => clipboard.pasteOneRow(cells),
  },
} satisfies Entries<PressedRow>
type RowEntry = keyof typeof rowEntries

/**
 * In a 'dan2' sheet columns stand under big columns, hence the different word.
 */
const columnName = ({ sheet }: Pressed) => (sheet().kind === 'dan2' ? '小列' : '列')
/** Elsewhere heads are no cells of the table. */
const isCell = ({ sheet }: Pressed) => sheet().kind === 'dan'
const columnEntries = {
  add: {
    name: (at) => `增加${columnName(at)}`,
    icon: 'add1',
    act: ({ edits, key, color }) => edits.change(addColumn(key, color()), '已添加'),
  },
  delete: {
    name: (at) => `删除${columnName(at)}`,
    icon: 'del1',
    act: ({ edits, key }) => edits.remove(removeColumn(key)),
  },
  // The position comes from the heads that columnHeads gives for this key, so the ends are those
  // of that list.
  move: ({ edits, sheet, key }) =>
    moveItems(
      ['前移', '后移'],
      among(columnHeads(sheet(), key), key),
      (step) => () => edits.change(moveColumn(key, step)),
    ),
  copy: { ...copying, when: isCell },
  paste: { ...pasting, when: isCell },
} satisfies Entries<Pressed>

/**
 * Worked out afresh for each press and handed to the editor's `cellMenu`, which chooses the
 * entries by it.
 */
export interface CellState {
  readonly isEmpty: boolean
  /** A cell was copied or cut and waits for its new place. */
  readonly holdsCell: boolean
  /** That happened in another document. */
  readonly isForeign: boolean
  /** It sums up a column of a single-layer table. */
  readonly isSummary: boolean
}

/** What the menus of one editor offer. */
export interface GridMenus extends SheetMenu {
  /**
   * A function, unlike the two lists below, because the offer depends on the state of the pressed
   * cell.
   */
  readonly cellMenu: (state: CellState) => Offers<keyof typeof cellEntries>
  /** The menu of a row without a big layer. */
  readonly rowMenu: Offers<RowEntry>
  readonly columnMenu: Offers<keyof typeof columnEntries>
}

/** Gives the menu of the pressed cell or label; title and summaries have none. */
export function useGridMenus(editor: SheetEditor<GridSheet, GridWays & GridMenus>, parts: Parts) {
  const { edits, links, color } = parts
  const { ways } = editor
  const { change, remove } = edits
  // Made once per editor, not per press: a new one for each menu would forget the cell that was
  // chosen.
  const exchangeItems = useExchange(editor, edits)
  const circleMenu = useCircleMenu(editor, edits, links, color)
  const pressed = (key: string): Pressed => ({
    ...parts,
    key,
    sheet: editor.sheet,
    exchangeItems,
  })

  // The edit is built together with the menu, but the returned handler applies it when the entry
  // is pressed.
  const edit =
    (how: SheetEdit, done = '') =>
    () =>
      change(how, done)
  // Keeps the plain keys 'copy' and 'paste'; an offer written as a pair with its own name doesn't
  // pass.
  const clips = ways.rowMenu.filter((offer) => offer === 'copy' || offer === 'paste')
  // For rows that can't be moved, removed or added to. Both flags are true since there is nowhere
  // to move.
  const rowClips = (key: string, cells: readonly Cell[]) =>
    offered(rowEntries, clips, { ...pressed(key), cells, isFirst: true, isLast: true })

  const headClips = (key: string, cells: readonly Cell[]) =>
    ways.copiesHeads ? rowClips(key, cells) : []

  // If rows 1 to 3 of a layer can move, row 0 gets the entries for heads, row 4 just copying and
  // pasting, and row 1 the full menu without a way up. The label, cell 0, is not among the copied
  // cells.
  function rowMenu(key: string): Item[] {
    const sheet = editor.sheet()
    const { layer, row } = placeOf(sheet, key)!
    const cells = sheet.layers[layer]!.rows[row]!.slice(1)
    const { first, last } = movableRows(sheet, layer)
    if (row < first) return headClips(key, cells)
    if (row > last) return rowClips(key, cells)
    const at = { ...pressed(key), cells, isFirst: row === first, isLast: row === last }
    // Rows of this kind are small layers inside big ones, so the names differ and a row can also
    // move to another big layer.
    const small: Offers<RowEntry> = [
      ['add', '增加小层'],
      ['delete', '删除小层'],
      'move',
      'moveTo',
      ...clips,
    ]
    return offered(rowEntries, sheet.kind === 'shuang' ? small : ways.rowMenu, at)
  }

  function layerMenu(key: string): Item[] {
    const heads = editor.sheet().layers.map((layer) => layer.head)
    return [
      menuItem('增加大层', 'add1', edit(addLayer(key, color(), ways.smallLayers), '已添加')),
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

  const columnMenu = (key: string) => offered(columnEntries, ways.columnMenu, pressed(key))

  function cellMenu(key: string): Item[] {
    const sheet = editor.sheet()
    // Only html of no length counts as empty; a cell with bare markup doesn't.
    const isEmpty = !findCell(sheet, key)!.html
    // Summaries are the rows behind the last movable one.
    const isSummary = sheet.kind === 'dan' && placeOf(sheet, key)!.row > movableRows(sheet, 0).last
    const { holdsCell, isForeign } = parts.clipboard
    const offers = ways.cellMenu({
      isEmpty,
      holdsCell: holdsCell(),
      isForeign: isForeign(),
      isSummary,
    })
    return offered(cellEntries, offers, pressed(key))
  }

  // Keys with a place in the table come first. Spirals are split off before column 0 is tested,
  // since there it holds circles and not row labels. In a 'dan' sheet the column heads are row 0
  // of the table; in other kinds they have no place and are found by the last line. Between these
  // come big layers, big columns, totals and heads, and an unknown key gives an empty menu.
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
    // The row's label has a fixed key and no cell in `totals`, so it is tested by name; the same
    // goes for the label of the heads.
    if (key === 'danzong' || sheet.totals.some(is)) return rowClips(key, lineOf(sheet, 'totals'))
    if (key === 'cateInfo0' || sheet.heads.slice(0, 2).some(is)) {
      return headClips(key, lineOf(sheet, 'heads'))
    }
    return columnHeads(sheet, key).some(is) ? columnMenu(key) : []
  }
}
