// In what the editors of sheets differ, menus aside. Each is a record of this; the rest is the same for all.
import type { Component } from 'vue'
import type { ToolOptions } from '@/records/chooseTool'
import type { ClipForm, Line, SheetForm } from '@/sheets/core/clipText'
import type { SheetKind } from '@/sheets/core/model'
import type { Told } from './editorProps'

export interface EditorWays {
  /** Events tell which editor they come from. */
  readonly tag: string
  /** What a tap of somebody who may not write does: it says so, or follows the cell's link. */
  readonly readerTap: 'told' | 'follows'
  /** In which words it says so, where that isn't the usual. */
  readonly refusal?: string
  /** What it needs an answer to from its host. */
  readonly tells: readonly (keyof Told)[]
  /** Typing the name of a member offers to tell them. */
  readonly mentions: boolean
  /** The kinds of sheets whose cells have their menu at the bottom instead of under the finger. */
  readonly lowMenus: readonly SheetKind[]
  /** How copied sheets and rows are written, and whether those who only read may take links along. */
  readonly clips: {
    readonly sheet: SheetForm
    readonly row: ClipForm
    readonly readersLinks: boolean
  }
  readonly rowQuestion?: string
  /** Pictures that cost nothing, and how high they stand in the text. */
  readonly pictures?: { readonly isFree: true; readonly height: number }
  /** On windows that are wide for their height too, rows and heads of every kind can be dragged. */
  readonly dragsAll?: boolean
  /** Its texts hold no private words and no pictures. */
  readonly isPlain?: boolean
  /** What is asked before a sheet goes, where that isn't the usual. */
  readonly deleteQuestion?: string
  /** Only the document's owner deletes columns and sheets. */
  readonly ownerDeletes?: boolean
}

export interface GridWays extends EditorWays {
  /**
   * How a cell is linked with something new: the name of the entry, whether those who read the document may
   * read it, too, what one chooses from.
   */
  readonly links: {
    readonly label: string
    readonly isAsOpen: boolean
    readonly choice: ToolOptions
    /** A tool can also be left to chance. */
    readonly recommends?: boolean
    /** Circles lead to what their parts have in common, or only do so in games. */
    readonly union: 'always' | 'games'
  }
  readonly clips: EditorWays['clips'] & { readonly sheet: ClipForm }
  /** The row of heads can be copied by its corner, like any other row. */
  readonly copiesHeads: boolean
  readonly hasVideos: boolean
  /** Several cells can be chosen at once. */
  readonly selects: boolean
  /** A cell that is cut leaves its place empty, or those behind it close up. */
  readonly cut: 'leaves' | 'closes'
  /** A cell that is inserted into a full row is refused, or the sheet gets a column more. */
  readonly fullRow: 'refuses' | 'widens'
  /** How many petals a circle may have, and whether they are numbered. */
  readonly petals: { readonly least: number; readonly most: number; readonly numbered: boolean }
  /** How many small layers a new big layer begins with. */
  readonly smallLayers: number
  /** Heads stay in view until somebody unlocks them, or only once somebody locks them. */
  readonly headsStay: boolean
  /** The ground of labels in a table that comes from a file; by default that of the sheet's own. */
  readonly importColour?: string
  /** The grounds that its cells can get, where those aren't the usual ones. */
  readonly colours?: readonly string[]
}

export interface FlowWays extends EditorWays {
  /** Only the flow cells show. */
  readonly bare: boolean
  /** Chains are always small rings that lap over each other. */
  readonly rings?: boolean
  /** They hold long texts, with formats, links and videos of their own. */
  readonly writes?: boolean
  /** Flow cells and summaries can be copied and change places. */
  readonly cellMenu: boolean
  /** The rows that can be copied by their labels. */
  readonly rows: readonly Line[]
  /**
   * Of a pasted sheet only the words come, or only the texts and into a sheet as wide as it; by default
   * it takes the place of this one.
   */
  readonly paste?: 'words' | 'texts'
}

/**
 * An editor of its own: the shared one that knows these ways. A copy with another default spares each
 * of them to hand on all properties, events and calls.
 */
export function withWays<E extends Component, W extends EditorWays, T extends keyof Told>(
  editor: E & (new () => { $props: { ways?: W } }),
  ways: W & { readonly tells: readonly T[] },
) {
  const { props } = editor as { props?: object }
  const own = { ...editor, name: ways.tag, props: { ...props, ways: { default: () => ways } } }
  return own as E & (new () => { $props: Pick<Told, T> })
}
