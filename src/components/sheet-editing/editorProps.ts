import { windowSize } from '@/platform/system'
import type { SheetDefinition } from '@/records/modeTemplate'
import type { ColumnSheet, GridSheet } from '@/sheets/core/model'
import type { SheetStore } from '@/sheets/store/sheetStore'
import type { SheetParam } from '@/sheets/ui/sheetParam'
import type { CellTap } from '@/sheets/ui/tap'

interface SharedProps {
  store: SheetStore
  param: SheetParam
  /** The sheet's place in the document: its number and its group's, with a comma between them. */
  bname?: string
  /** The same, with a "_" between them. */
  biaoId?: string
  /** Width of a column, in px. */
  tdWidth?: number
  /** The sheet belongs to a game, where its cells and menus lead on in other ways. */
  fromGame?: boolean
  /** The editor's kind, "fc" or "ls", and the key of a cell to show at first. */
  loc?: string
  /** Where the heads stop while the page scrolls, in px. */
  top?: number
}

export interface GridProps extends SharedProps {
  sheet: GridSheet
  /** How the template of the document wants the sheet to look. */
  pallSwitch?: Pick<SheetDefinition, 'color' | 'type1' | 'lsKey' | 'lsType' | 'namesPetals'>
  /** The first two columns can't be changed. */
  biaotiSuoDing?: boolean
  /** The document runs on two lines: its sheets keep their kind. */
  isShuangYun?: boolean
  /** Width of a column in a double-layer sheet, in px. */
  tdWidth1?: number
  /** The sheet is the energy line of a game: its title is told. */
  fromEnergyLine?: boolean
}

export interface FlowProps extends SharedProps {
  sheet: ColumnSheet
  /** How the template of the document wants the sheet to look. */
  pallSwitch?: {
    readonly color?: string
    readonly lefttext?: readonly string[] | string
    readonly biaotiColor?: readonly { readonly bg?: string; readonly color?: string }[]
  }
}

export interface EditorEvents {
  /** A cell opens, and with it the editing toolbar. */
  showTool: [event: { bname: string; from: string; data: CellTap }]
  'call-back': [event: { data: { type: 'ShowMenu'; bname: string; comp: string } }]
}

/**
 * What keys and menus of an editor ask of its host. Each editor says in its ways which of them it tells,
 * and a host that doesn't listen to those doesn't compile. Where a host has no answer it says null, and
 * the editor doesn't offer it.
 */
export interface Told {
  /** The AI shall write in the cell with this key, or talk about it. */
  onAskAi: (key: string) => unknown
  /** Something to read is wanted, or to lay into the column of the cell with this key. */
  onOpenRuler: (key: string) => unknown
  /** The head with this key stands for something to read. */
  onTapKeywordMap: (key: string) => unknown
  /** The sheet shall change places with its neighbour. */
  onTableMove: ((event: { name: string; data: Way }) => unknown) | null
}
export type Way = 'up' | 'down'

/** The names of the sheet at a place of the document. */
export const sheetPlace = (at: number, group: number) => ({
  id: `sheet-${group}-${at}`,
  bname: `${at},${group}`,
  biaoId: `${at}_${group}`,
})

/** What a page leaves free beside its sheets, on both sides together. */
const EDGES = 20

/** On wide windows nine columns fill the line, beside labels of this width. */
export const nineColumns = (labels: number) =>
  windowSize.width > 1200 ? Math.trunc((windowSize.width - EDGES - labels) / 9) : 180

/** What the host hears when a menu opens. */
export const menuShown = (bname: string, { tag }: { tag: string }) => ({
  data: { type: 'ShowMenu' as const, bname, comp: tag.replace('-', '') },
})
