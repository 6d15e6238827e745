import type { CategoryDetail, ExtJson } from '@/backend/operations'
import { parseStored } from '@/text/storedText'

/** One sheet of a template; which fields count depends on `sheettype`. */
export interface SheetDefinition {
  /** "none": its group begins without a sheet. */
  sheettype: 'liushui' | 'lian' | 'quanjing' | 'write' | 'none'
  title?: string
  title1?: string
  bttitle?: string
  intro?: string
  lefttext?: string
  color?: string
  btncolor?: string
  showkaiwei?: unknown
  button?: string
  buttonBefore?: string
  type1?: string
  /** How many sheets its group begins with; one if nothing is said. */
  begins?: number
  /** The petals of a spiral begin with what its columns are called. */
  namesPetals?: boolean
  /** What the circles stand for with which an energy chain begins; "#" is the place of a circle. */
  milestones?: readonly string[]
  /** What they stand for when they are numbered. */
  milestone?: string
  answer?: string
  addstudy?: unknown
  aitip?: string
  unfold?: unknown
  /** Of a flow sheet: nine heads, by commas. */
  biaoti?: string
  biaotiColor?: { bg?: string; color?: string }[]
  /** Of an overall sheet: the kind of table, its heads and first cells. */
  type?: string
  row?: unknown
  col?: unknown
  lsid?: number | string
  /** Below 1000 the page with the tools that its cells link to, else the category of their flows. */
  lsKey?: number | string
  lsType?: string
  btntext?: string
  /** The sheet's summaries become title and heads of the next group's first sheet. */
  'zong-zhuti'?: unknown
  'dan-biaoti'?: unknown
}

/** The groups of a writing, in the order in which they are stored. */
export const sectionNames = [
  'jipo',
  'juece',
  'wulian',
  'luodi',
  'five',
  'six',
  'seven',
  'eight',
  'nine',
  'ten',
  'eleven',
  'twelve',
  'thirteen',
  'fourteen',
  'fifteen',
] as const
type SectionName = (typeof sectionNames)[number]

/** The sheets of one switch page under the keys "1", "2", ... */
export type SheetGroup = {
  switchText?: string
} & {
  [place: `${number}`]: SheetDefinition | undefined
} & {
  /** Panoramas and writings have names for their groups; "" stands for none. */
  [name in SectionName]?: SheetDefinition | ''
}

/** A step of the flow workspace. */
export interface StepTask {
  type: string
  title: string
  cateId?: number | string
  subDomain?: string
  children?: StepTask[]
}

export interface ModeTemplate {
  /** Of documents without sheets: what their page shows. */
  type?: string
  /** The pictures of its energy levels, from the highest down. */
  picture?: { url: string }[]
  switch?: SheetGroup[]
  steps?: StepTask[]
  aiconfig?: Record<string, unknown>
  foldPlace?: number
  milestones?: string[]
  /** Of one that was written as a list of flows. */
  biao?: { tip?: string; title?: string; biaoti?: string; color?: string; btncolor?: string }[]
  /** What the button says that changes between the switch pages. */
  switchButtonText?: string
  /** A button below the document, and where it leads. */
  gototext?: string
  gotourl?: string
  /** Presence flags: being there is what counts. */
  empty?: unknown
  showAiHelper?: unknown
  writetitle?: unknown
  foldTitle1?: unknown
  isShuangYun?: unknown
  biaotiSuoDing?: unknown
  addsheetbefore?: unknown
  issecret?: unknown
  collabtype?: unknown
}

/** Templates were written by hand with single quotes; newer ones are proper JSON and may hold apostrophes. */
export function parseTemplate(text: unknown): ModeTemplate | undefined {
  const template =
    parseStored<ModeTemplate>(text) ??
    (typeof text === 'string'
      ? (parseStored<ModeTemplate>(text.replace(/'(?!\\)/g, '"')) ??
        parseStored<ModeTemplate>(text.replaceAll("'", '"')))
      : undefined)
  return template && typeof template === 'object' ? template : undefined
}

/** The template of a mode; one written for this kind of document comes before the general one. */
export const templateOf = (mode: CategoryDetail, kind = ''): ModeTemplate | undefined =>
  parseTemplate((kind && mode.extJson?.[kind]) || mode.extJson?.data)

/** A mode as documents keep it: the whole answer, as other clients look for it. */
export const keptMode = (data: CategoryDetail): string =>
  JSON.stringify({ code: 0, msg: 'success', data })

/** The mode as it was when a document was made, if the document keeps it. */
export function storedMode(extJson: ExtJson | undefined): CategoryDetail | undefined {
  const stored = parseStored<Partial<CategoryDetail> & { data?: CategoryDetail }>(extJson?.modeData)
  const mode = stored?.info ? stored : stored?.data
  return mode?.info ? { info: mode.info, extJson: mode.extJson } : undefined
}
