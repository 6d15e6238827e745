export type GridKind = 'dan' | 'luoxuan' | 'dan2' | 'shuang'
/** A composition ("write") has one column, whose flow cell is its text. */
export type ColumnKind = 'liushui' | 'lian' | 'write'
export type SheetKind = GridKind | ColumnKind

export interface Look {
  readonly html: string
  readonly link: string
  readonly bg: string
  readonly color: string
  readonly weight: string
}

export interface Cell extends Look {
  readonly key: string
  readonly rest?: Rest
}

export type CellChange = Partial<Look>
export type CellChanges = ReadonlyMap<string, CellChange>
export type Rest = Readonly<Record<string, unknown>>

export type Row = readonly Cell[]

export interface Layer {
  readonly head: Cell | null
  readonly rows: readonly Row[]
}

export interface ColumnGroup {
  readonly head: Cell
  readonly columns: readonly Cell[]
}

export interface Column {
  readonly head: Cell
  readonly flow: Cell
  readonly summary: Cell
}

interface SheetFrame {
  readonly title: Cell
  readonly summary: Cell
  readonly golden: Cell
  /** The sheets that an energy chain is made of. */
  readonly circles?: readonly Sheet[]
  readonly rest?: Rest
}

export interface GridSheet extends SheetFrame {
  readonly kind: GridKind
  readonly layers: readonly Layer[]
  readonly groups: readonly ColumnGroup[]
  readonly heads: readonly Cell[]
  readonly totals: readonly Cell[]
}

export interface ColumnSheet extends SheetFrame {
  readonly kind: ColumnKind
  readonly columns: readonly Column[]
}

export type Sheet = GridSheet | ColumnSheet

export interface Place {
  readonly layer: number
  readonly row: number
  readonly col: number
}

export type SheetEdit = (sheet: Sheet) => Sheet

export interface SheetTemplate {
  readonly sheettype?: string
  readonly type?: string
  readonly biaoti?: string
  readonly row?: readonly string[]
  readonly col?: readonly string[]
  readonly color?: string
  /** "energy": its sheets lie in circles. */
  readonly type1?: string
  /** The petals of a spiral begin with what its columns are called. */
  readonly namesPetals?: boolean
  /** How many sheets its group begins with; one if nothing is said. */
  readonly begins?: number
}
