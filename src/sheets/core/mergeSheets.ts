// What two phones made of the same sheets, joined: their sheets, rows and columns, and the words in them.
import { decodeReferences, escapeHtml, isBlankHtml } from '@/text/html'
import { mergeLists } from '@/text/mergeLists'
import { plainBlanks } from './cellHtml'
import { allCells, isGrid, mapCells, newCell } from './cells'
import { isSheet, mapSheets, sheetsOf, type Entry, type Groups } from './contentGroups'
import { keyOf, sheetOf } from './contentLayout'
import { holdsAdded, keepBoth, mergeTexts, sourceOf } from './mergeTexts'
import { isSame, mergeValues } from './mergeValues'
import type { Cell, Column, ColumnSheet, GridSheet, Layer, Row, Sheet } from './model'
import { nameCells } from './nameCells'
import { repairColumns } from './repair'

/** The different texts of each cell that went out without an answer: any of them may have arrived. */
export type SentTexts = ReadonlyMap<string, readonly string[]>

/** What people write on a sheet beside its cells: the idea that it grows from, and how they see its theme. */
const NOTES = ['milestone', 'data'] as const
const noteKey = ({ title }: Sheet, name: string) => keyOf(sheetOf(title.key), name)

/** The cells of a sheet, and behind them its notes as if they were cells. */
export const textsOf = (sheet: Sheet): Cell[] => [
  ...allCells(sheet),
  ...[sheet, ...(sheet.circles ?? [])].flatMap((one) =>
    NOTES.flatMap((name) => {
      const html = one.rest?.[name]
      return typeof html === 'string' ? [newCell({ key: noteKey(one, name), html })] : []
    }),
  ),
]

export const cellsOf = (groups: Groups): ReadonlyMap<string, Cell> =>
  new Map(
    sheetsOf(groups)
      .flat()
      .flatMap(textsOf)
      .map((cell) => [cell.key, cell]),
  )

/** One text with the changes of both; `sent` as above. */
export function joinWords(
  before: string,
  theirs: string,
  mine: string,
  sent: readonly string[] = [],
): string {
  const [other, own] = [plainBlanks(theirs), plainBlanks(mine)]
  const [was, gone] = [plainBlanks(before), sent.map(plainBlanks)]
  if ([own, was, ...gone].includes(other)) return mine
  // Theirs grew from what arrived last: its words are still there, whatever stands beside them.
  const grown = gone.filter((text) => !isBlankHtml(text) && holdsAdded(other, was, text))
  const source = sourceOf(other, grown.length ? grown : [was])
  if (own === source) return theirs
  // Who was writing there goes on where the other phone saw the beginning of it.
  const both = gone.includes(source) ? ([own, other] as const) : ([other, own] as const)
  return mergeTexts([source], ...both) ?? keepBoth(other, own, source)
}

/** Plain words as an editor has them, each line a paragraph, and the way back. */
const asHtml = (text: string) => text && `<p>${escapeHtml(text).replaceAll('\n', '</p><p>')}</p>`
const asText = (html: string) =>
  decodeReferences(html.replaceAll('</p><p>', '\n').replace(/<[^>]*>/g, ''))

/** `joinWords` for those of a composition. */
export const joinPlain: typeof joinWords = (before, theirs, mine, sent = []) =>
  asText(joinWords(asHtml(before), asHtml(theirs), asHtml(mine), sent.map(asHtml)))

/** The same thing as it was, here and there. */
interface Sides<T> {
  readonly was?: T
  readonly mine?: T
  readonly theirs?: T
}
type Lists<T> = readonly [was: readonly T[], mine: readonly T[], theirs: readonly T[]]

const LOOKS = ['link', 'bg', 'color', 'weight'] as const
const FRAME = /_(biaoti|zong|jinju)$/

const columnCells = ({ head, flow, summary }: Column) => [head, flow, summary]
const layerCells = ({ head, rows }: Layer) => [...(head ? [head] : []), ...rows.flat()]
const nameOfLayer = ({ head }: Layer) => head?.key ?? ''
const nameOfRow = ([label]: Row) => label?.key ?? ''

/** What stands above each cell of a row, its label included. */
const headsOf = ({ kind, heads, layers }: GridSheet) =>
  kind === 'shuang' ? heads.slice(1) : (layers[0]?.rows[0] ?? [])

const isAlike = (one: Sheet, other: Sheet) => {
  if (isGrid(one) !== isGrid(other) || (isGrid(one) && one.kind !== other.kind)) return false
  const keys = new Set(allCells(one).map(({ key }) => key))
  return allCells(other).some(({ key }) => keys.has(key) && !FRAME.test(key))
}

/** The same cells in the same places, whatever stands in them. */
const hasSameCells = (one: Sheet, other: Sheet) => {
  const [cells, others] = [allCells(one), allCells(other)]
  return cells.length === others.length && cells.every(({ key }, at) => key === others[at]!.key)
}

/**
 * The groups with the changes of both since `was`. Words that this phone never showed stay, whatever it
 * took away; its own go with their cells when the other took those. `name` names new cells.
 */
export function mergeGroups(
  was: Groups,
  mine: Groups,
  theirs: Groups,
  sent: SentTexts,
  name: () => string,
): Groups {
  const [old, own, other] = [was, mine, theirs].map(cellsOf) as [
    ReadonlyMap<string, Cell>,
    ReadonlyMap<string, Cell>,
    ReadonlyMap<string, Cell>,
  ]
  const isUnseen = ({ key, html }: Cell) =>
    !isBlankHtml(html) && html !== old.get(key)?.html && !sent.get(key)?.includes(html)

  /** The items of a list that stay, in their order. Their names are keys of cells. */
  function merge<T>(
    lists: Lists<T>,
    nameOf: (item: T) => string,
    cellsIn: (item: T) => readonly Cell[],
  ): Sides<T>[] {
    const [before, here, there] = lists.map(
      (list) => new Map(list.map((item) => [nameOf(item), item])),
    ) as [Map<string, T>, Map<string, T>, Map<string, T>]
    // It went here, and isn't elsewhere in the sheet.
    const isGone = (name: string) => !here.has(name) && !own.has(name)
    const isKept = (name: string) => isGone(name) && cellsIn(there.get(name)!).some(isUnseen)
    const kept = new Set([...there.keys()].filter(isKept))
    // What was added here arrived without an answer, and went here since.
    const late = [...there.keys()].filter(
      (name) => isGone(name) && !before.has(name) && sent.has(name) && !kept.has(name),
    )
    const known = [...late, ...before.keys()].filter((name) => !kept.has(name))
    return mergeLists(known, [...here.keys()], [...there.keys()], (name) => name).map((name) => ({
      was: before.get(name),
      mine: here.get(name),
      theirs: there.get(name),
    }))
  }

  function mergeColumns(was: ColumnSheet | undefined, mine: ColumnSheet, theirs: ColumnSheet) {
    const lists = [was?.columns ?? [], mine.columns, theirs.columns] as const
    const columns = merge(lists, ({ head }) => head.key, columnCells)
    const { kind } = was && mine.kind !== was.kind ? mine : theirs
    return { ...theirs, kind, columns: columns.map((column) => (column.theirs ?? column.mine)!) }
  }

  function mergeGrid(was: GridSheet | undefined, mine: GridSheet, theirs: GridSheet): Sheet {
    const sides = [was, mine, theirs]
    const lists = sides.map((sheet) => (sheet ? headsOf(sheet) : [])) as unknown as Lists<Cell>
    const places = lists.map((heads) => new Map(heads.map(({ key }, at) => [key, at])))
    const total = (side: number, { key }: Cell) =>
      sides[side]?.totals[(places[side]!.get(key) ?? 0) - 1]
    const column = (head: Cell) => {
      const at = places[2]!.get(head.key) ?? -1
      const rows = theirs.layers.flatMap((layer) => layer.rows)
      return [head, total(2, head), ...rows.map((row) => row[at])].filter((cell) => !!cell)
    }
    const heads = merge(lists, ({ key }) => key, column).map((head) => (head.theirs ?? head.mine)!)

    const rows = sides.map((sheet) => {
      const all = sheet?.layers.flatMap((layer) => layer.rows) ?? []
      return new Map(all.map((row) => [nameOfRow(row), row]))
    })
    const inRow = (side: number, name: string, { key }: Cell) =>
      rows[side]!.get(name)?.[places[side]!.get(key) ?? -1]
    /** A cell was put into this row or taken out of it, so that others moved on. */
    const isShifted = (side: number, name: string) =>
      rows[0]!.has(name) &&
      heads.some((head) => {
        const [before, now] = [inRow(0, name, head), inRow(side, name, head)]
        return before && now && before.key !== now.key
      })

    function mergeRow(name: string): Row {
      const [before = [], here = [], there = []] = rows.map((side) => side.get(name))
      if (mine.kind === 'luoxuan') {
        const cells = merge(
          [before, here, there],
          ({ key }) => key,
          (cell) => [cell],
        )
        return cells.map((cell) => (cell.theirs ?? cell.mine)!)
      }
      const isOwn =
        isShifted(1, name) && !there.some((cell) => !own.has(cell.key) && isUnseen(cell))
      const [first, second] = isOwn ? [1, 2] : [2, 1]
      const cells = heads.map((head) => inRow(first, name, head))
      // In a column of the other phone may stand a cell that has its place already.
      const placed = new Set(cells.map((cell) => cell?.key))
      const added = (head: Cell) => {
        const cell = inRow(second, name, head)
        return cell && !placed.has(cell.key) ? cell : newCell()
      }
      return cells.map((cell, at) => cell ?? added(heads[at]!))
    }

    const taken = new Set<string>()
    const merged = merge(
      sides.map((sheet) => sheet?.layers ?? []) as unknown as Lists<Layer>,
      nameOfLayer,
      layerCells,
    ).map(({ was, mine, theirs }): Layer => {
      const lists = [was, mine, theirs].map((layer) => layer?.rows ?? []) as unknown as Lists<Row>
      const names = merge(lists, nameOfRow, (row) => row)
        .map((row) => nameOfRow((row.theirs ?? row.mine)!))
        // Both may have moved it, to different layers.
        .filter((name) => !taken.has(name) && taken.add(name))
      // Each may have taken the last row that the other left: an empty one stays to go on from.
      const rows = names.length ? names.map(mergeRow) : [heads.map(() => newCell())]
      return { head: (theirs ?? mine)!.head, rows }
    })
    // A row that one phone moved into a layer which the other took away stays where it is there.
    const left = new Map(
      theirs.layers.map(({ head, rows: all }) => {
        const names = all.map(nameOfRow).filter((name) => rows[1]!.has(name) && !taken.has(name))
        return [head?.key ?? '', { head, rows: names.map(mergeRow) }]
      }),
    )
    const layers = merged.map((layer): Layer => {
      const more = left.get(nameOfLayer(layer))?.rows ?? []
      left.delete(nameOfLayer(layer))
      return { ...layer, rows: [...layer.rows, ...more] }
    })
    layers.push(...[...left.values()].filter((layer) => layer.rows.length))
    if (!layers.length) layers.push(...theirs.layers)
    if (theirs.kind !== 'shuang') return repairColumns({ ...theirs, layers })
    return repairColumns({
      ...theirs,
      layers,
      heads: [theirs.heads[0]!, ...heads],
      totals: heads.slice(1).map((head) => total(2, head) ?? total(1, head) ?? newCell()),
    })
  }

  /** The sheet with what both noted on it. */
  function withNotes(sheet: Sheet, { was, mine, theirs }: Sides<Sheet>): Sheet {
    const gone = NOTES.flatMap((name) =>
      (sent.get(noteKey(sheet, name)) ?? []).map((text) => ({ [name]: text })),
    )
    const rest = mergeValues(was?.rest, mine?.rest, theirs?.rest, gone)
    return isSame(rest, sheet.rest) ? sheet : { ...sheet, rest }
  }

  function mergeSheet(sides: Sides<Sheet>): Sheet[] {
    const { was, mine, theirs } = sides
    if (!mine || !theirs || mine === was) return [(theirs ?? mine)!]
    if (!isAlike(mine, theirs)) {
      if (!was || !isAlike(was, theirs)) return [withNotes(theirs, sides)]
      // It was put anew here: words that nobody saw then stay beside it.
      const isLost = allCells(theirs).some((cell) => !own.has(cell.key) && isUnseen(cell))
      const anew = withNotes(mine, sides)
      return isLost ? [anew, mapCells(theirs, (cell) => ({ ...cell, key: '' }))] : [anew]
    }
    const before = was && isAlike(was, mine) ? was : undefined
    const merged = isGrid(theirs)
      ? mergeGrid(before as GridSheet | undefined, mine as GridSheet, theirs)
      : mergeColumns(before as ColumnSheet | undefined, mine as ColumnSheet, theirs)
    const circles =
      theirs.circles && mergeSheets([was?.circles ?? [], mine.circles ?? [], theirs.circles])
    const isKnown =
      merged.kind === theirs.kind &&
      hasSameCells({ ...merged, circles }, theirs) &&
      (circles ?? []).every((circle, at) => circle === theirs.circles![at])
    return [withNotes(isKnown ? theirs : { ...merged, ...(circles && { circles }) }, sides)]
  }

  const mergeSheets = (lists: Lists<Sheet>): Sheet[] =>
    merge(lists, ({ title }) => title.key, textsOf).flatMap(mergeSheet)

  function mergeEntries(lists: Lists<Entry>): Entry[] {
    const named = lists.map((list) => {
      let unread = 0
      return list.map((entry) => ({
        entry,
        name: isSheet(entry) ? entry.title.key : `${unread++}`,
      }))
    }) as unknown as Lists<{ entry: Entry; name: string }>
    const sheetIn = (side?: { entry: Entry }) =>
      side && isSheet(side.entry) ? side.entry : undefined
    return merge(
      named,
      ({ name }) => name,
      ({ entry }) => (isSheet(entry) ? textsOf(entry) : []),
    ).flatMap(({ was, mine, theirs }): Entry[] => {
      const { entry } = (theirs ?? mine)!
      if (!isSheet(entry)) return [entry]
      return mergeSheet({ was: sheetIn(was), mine: sheetIn(mine), theirs: sheetIn(theirs) })
    })
  }

  function joinCell(cell: Cell, join: typeof joinWords): Cell {
    const [before, here, there] = [old, own, other].map((cells) => cells.get(cell.key))
    if (!here || !there || here === before) return there ?? here ?? cell
    const joined = {
      ...there,
      html: join(before?.html ?? '', there.html, here.html, sent.get(cell.key)),
    }
    for (const name of LOOKS) if (here[name] !== before?.[name]) joined[name] = here[name]
    const isSame = joined.html === there.html && LOOKS.every((name) => joined[name] === there[name])
    return isSame ? there : joined
  }

  const groups = theirs.map((list, at) => mergeEntries([was[at] ?? [], mine[at] ?? [], list]))
  return mapSheets(groups, (sheet) => {
    const join = sheet.kind === 'write' ? joinPlain : joinWords
    return nameCells(
      mapCells(sheet, (cell) => joinCell(cell, join)),
      name,
    )
  })
}
