import type { CategoryDetail } from '@/backend/operations'
import { modeIds } from '@/settings/catalogue'
import {
  templateOf,
  type ModeTemplate,
  type SheetDefinition,
  type SheetGroup,
} from '@/records/modeTemplate'

/** What a mode's template says about its documents: an entry for each group of sheets, and switches. */
export interface ProjectTemplate {
  entries: SheetDefinition[]
  /** Starts without sheets. */
  isEmpty: boolean
  /** Runs on two lines: its sheets keep their kind, and with it the names of their series. */
  isShuangYun: boolean
  /** The heads of its grids can't be edited. */
  biaotiSuoDing: boolean
  addsBefore: boolean
  /** The first group asks for study content. */
  hasStudy: boolean
  /** Some groups live in a panel of their own. */
  hasBrain: boolean
}

const has = (template: object, name: string) => name in template

export function entriesOf(page: SheetGroup | undefined): SheetDefinition[] {
  const { switchText: _, ...entries } = page ?? {}
  return Object.values(entries)
    .filter((entry) => !!entry && typeof entry === 'object')
    .map((entry) => ({ ...entry, sheettype: entry.sheettype || 'liushui' }))
}

export const isBrain = (entry: SheetDefinition | undefined) => !!entry?.title?.includes('人脑思考')
export const isMatrix = (entry: SheetDefinition | undefined) => !!entry?.title?.includes('应变矩阵')
export const isEchoWall = (entry: SheetDefinition | undefined) => !!entry?.title?.includes('回音壁')

export function projectTemplate(mode: CategoryDetail): ProjectTemplate {
  const template = templateOf(mode, mode.extJson?.project ? 'project' : mode.info.type) ?? {}
  return sheetsTemplate(mode, template, entriesOf(template.switch?.[0]))
}

export function sheetsTemplate(
  mode: CategoryDetail,
  template: ModeTemplate,
  entries: SheetDefinition[],
): ProjectTemplate {
  return {
    entries,
    isEmpty: has(template, 'empty') || mode.info.name === 'zevo',
    isShuangYun: has(template, 'isShuangYun') || mode.info.id === modeIds.bothLines,
    biaotiSuoDing: has(template, 'biaotiSuoDing'),
    addsBefore: has(template, 'addsheetbefore'),
    hasStudy: !!entries[0] && has(entries[0], 'addstudy'),
    hasBrain: entries.some(isBrain) && entries.some((entry) => entry.biaotiColor !== undefined),
  }
}
