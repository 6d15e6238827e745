import type { Ref } from 'vue'
import type { SheetDefinition } from '@/records/modeTemplate'
import type { Sheet } from '@/sheets/core/model'
import type { DocumentStore } from '@/sheets/store/sheetStore'
import type { SheetParam } from '@/sheets/ui/sheetParam'
import { globalData } from '@/settings/globalData'
import type { Addition } from './addRow'
import { hostOf, type OpenedDocument } from './openDocument'
import type { ProjectTemplate } from './projectTemplate'
import type { useRecord } from './useRecord'
import type { useSheets } from './useSheets'

/** "unheard": nobody answered. "lapsed": it was shared for a day, and opens for nobody any more. */
export type DocumentState = 'opening' | 'shown' | 'failed' | 'unheard' | 'lapsed'

/** The topology that a document stands in, and the category of that: it may tell the AI more. */
export interface InTopology {
  readonly tuopuID?: string
  readonly parentCateId?: string
}

/** An open document of groups of sheets, whether it keeps them cell by cell or as a whole. */
export interface SheetDocument {
  readonly opened: Ref<OpenedDocument | undefined>
  readonly state: Readonly<Ref<DocumentState>>
  readonly template: Readonly<Ref<ProjectTemplate | undefined>>
  readonly param: Readonly<Ref<SheetParam | undefined>>
  readonly record: ReturnType<typeof useRecord>
  readonly cells: {
    readonly store: Readonly<Ref<DocumentStore | undefined>>
    readonly groups: Readonly<Ref<readonly (readonly Sheet[])[]>>
  }
  readonly sheets: ReturnType<typeof useSheets>
  readonly place?: () => InTopology
  /** It brings together what other documents came to: people go through it step by step. */
  readonly isHeyi?: Readonly<Ref<boolean>>
}

/** A group of sheets as a page shows it. */
export interface ShownGroup {
  readonly entry: SheetDefinition
  readonly index: number
  readonly sheets: readonly Sheet[]
  /** What can be added below it. */
  readonly additions: Addition[]
  /** What the buttons for it say, where that isn't the usual. */
  readonly names?: Partial<Record<Addition, string>>
  readonly addsBefore?: boolean
  /** Its buttons stand above its sheets. */
  readonly addsAbove?: boolean
  /** Whether its sheets are folded away, where groups fold. */
  readonly isFolded?: boolean
  /** The same for the chapter that it begins. */
  readonly isChapterFolded?: boolean
}

/** How messages about a document name it. */
const kinds: Readonly<Record<string, string>> = {
  [globalData.customerCategoryID]: '客户管理',
  [globalData.thinkCategoryId]: '沟通',
}

/** What the editors of its sheets know of a document. */
export function sheetParam(
  opened: OpenedDocument,
  thinkTitle: string,
  editEnable: boolean,
): SheetParam {
  const { article, mode, modeId } = opened
  return {
    thinkId: article.id,
    thinkTitle,
    modeId,
    modeName: mode.info.name,
    audio: article.audio,
    editEnable,
    owner: String(article.uid),
    descript: article.descript,
    host: hostOf(opened),
    income: `${thinkTitle}-${kinds[modeId] ?? '其他'}`,
  }
}
