import type { CellChange, Sheet, SheetEdit, SheetKind } from '../core/model'

export interface Outcome {
  readonly ok: boolean
  /** Why it was refused, in words for the user; empty when there is nothing to tell. */
  readonly msg: string
  /** It shows and waits on the phone for the network. */
  readonly isKept?: boolean
}

export type SheetNews =
  /** These cells look different now, whoever changed them; everything else is as it was. */
  | { readonly type: 'cells'; readonly keys: ReadonlySet<string> }
  /** Sheets, rows or columns came, went or moved. */
  | { readonly type: 'shape' }
  | { readonly type: 'saved'; readonly key: string }
  /** The text stays in the cell and is sent again with the next edit. */
  | { readonly type: 'refused'; readonly key: string; readonly answer: unknown }
  /** Somebody else wrote here meanwhile, or took the cell away: `mine` waits for `settle`. */
  | {
      readonly type: 'conflict'
      readonly key: string
      readonly mine: string
      readonly theirs: string
      /** The text that `mine` grew from. */
      readonly from?: string
      /** Theirs stays, whatever the person decides: `mine` can only be copied. */
      readonly isOver?: boolean
    }

/**
 * Where the sheets of an editor live: inside the article's content or as one record for each cell.
 * Sheets are named by the key of their title cell, cells by their own. A sheet is never changed in
 * place: compare by identity to see what is new.
 */
export interface SheetStore {
  /** Whether sheets of this kind can be kept here: whoever pastes or converts one asks first. */
  holds(kind: SheetKind): boolean
  sheet(title: string): Sheet | undefined
  /** What is typed into a cell shows at once and is saved when the typing pauses. */
  edit(key: string, change: CellChange): void
  /** Changes rows, columns or many cells (`core/ops`); ok once everything is accepted. */
  change(title: string, edit: SheetEdit): Promise<Outcome>
  /** Puts another sheet in the place of this one (paste, conversion, import), or none. */
  replace(title: string, sheet: Sheet | null): Promise<Outcome>
  /**
   * Asks for what others changed; false when nobody answered. Whoever copies texts from cell to cell
   * does so first, or else puts old ones in the place of theirs.
   */
  refresh?(): Promise<boolean>
  /** Somebody else's text stands in this cell, and nobody but them changes it. */
  isTaken?(key: string): boolean
  listen(listener: (news: SheetNews) => void): () => void
}

/** A store of all sheets of a document. */
export interface DocumentStore extends SheetStore {
  /** The sheets as they show now, group by group. */
  readonly groups: readonly (readonly Sheet[])[]
  /** Puts a new sheet into a group, at this place among its sheets. */
  add(group: number, at: number, sheet: Sheet): Promise<Outcome>
  /** Moves a sheet one place up (-1) or down (1) in its group. */
  move(title: string, step: -1 | 1): Promise<Outcome>
}
