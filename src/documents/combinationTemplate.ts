import type { CategoryDetail } from '@/backend/operations'
import {
  templateOf,
  type ModeTemplate,
  type SheetDefinition,
  type SheetGroup,
} from '@/records/modeTemplate'
import { parseAudio } from '@/records/audioLink'
import { kindOf } from '@/records/documentKinds'
import { modeIds } from '@/settings/catalogue'
import { flowLabels } from '@/sheets/core/cells'
import type { OpenedDocument } from './openDocument'
import { panoramaEntries } from './panorama'
import { entriesOf, isMatrix, sheetsTemplate, type ProjectTemplate } from './projectTemplate'
import { writingEntries } from './writing'

/** The kind as which a document of several sheets opens. */
export const kindIn = ({ article, keepsMode, mode }: OpenedDocument) => {
  const { kind = mode.info.type, modeId } = article.audio ? parseAudio(article.audio) : {}
  return !keepsMode && Number(modeId) === modeIds.combined ? 'zuhe' : kind.replace(/\d/g, '')
}

const pages = new Set(['zuhe', 'quanjing', 'sanliang'].map((name) => `pages/think/${name}`))
/** Documents of another kind keep their words elsewhere. Chains of games are of none. */
export const isCombination = (found: OpenedDocument) => {
  const own = kindOf(kindIn(found))
  return !own || pages.has(own.page)
}

/** What a mode says about its combination documents, with one of its switch pages in use. */
export interface CombinationTemplate extends ProjectTemplate {
  /** The entries of each switch page, by its name. */
  readonly pages: readonly { readonly name: string; readonly entries: SheetDefinition[] }[]
  readonly switchButton: string
  /** Groups fold, and with the title of a chapter all groups below it. */
  readonly folds: boolean
  /** The groups up to this one can be hidden. */
  readonly foldPlace?: number
  readonly hasWriting: boolean
  /** A button opens the area for writing. */
  readonly hasHelper: boolean
  readonly goesTo?: { readonly text: string; readonly url: string }
}

/** A mode that was written as a list of flows: each becomes a group. */
function fromFlows({ biao, ...template }: ModeTemplate): ModeTemplate {
  if (!Array.isArray(biao)) return template
  const entries = biao.map(({ tip, title, biaoti, color, btncolor }, at) => {
    const names = Array.from({ length: 9 }, (_, name) => (biaoti ? `${biaoti}${name + 1}` : ''))
    const look = { title: tip, bttitle: title, lefttext: flowLabels.join(), color, btncolor }
    return [at + 1, { sheettype: 'liushui', ...look, biaoti: names.join() }]
  })
  return { ...template, switch: [Object.fromEntries(entries) as SheetGroup] }
}

/** Documents of these kinds know tables and flows only, without chapters. */
const plainKinds = new Set(['album', 'liushui', 'lian'])

const plainEntry = (entry: SheetDefinition): SheetDefinition => ({
  ...entry,
  sheettype: entry.row ? 'quanjing' : 'liushui',
  title1: '',
  bttitle: '',
})

/** What the circles of a game stand for when its mode says nothing. */
const sides = ['流水', '首模型']

export function combinationTemplate(
  mode: CategoryDetail,
  kind: string,
  page = 0,
  isGame = false,
): CombinationTemplate {
  const template = fromFlows(templateOf(mode, kind) ?? {})
  const isPanorama = kind === 'quanjing'
  const readEntries = isPanorama
    ? (group: SheetGroup) => panoramaEntries(group, mode.info.key)
    : kind === 'sanliang'
      ? writingEntries
      : entriesOf
  const pages = (template.switch ?? []).map((group, at) => {
    const all = readEntries(group)
    const named = (entry: SheetDefinition) => {
      if (isGame && entry.type === 'luoxuan') return { ...entry, namesPetals: true }
      const numbered = isGame && entry.milestone ? [`${entry.milestone}#`] : undefined
      const milestones = numbered ?? template.milestones ?? (isGame ? sides : undefined)
      return entry.type1 === 'energy' && milestones ? { ...entry, milestones } : entry
    }
    const entries = plainKinds.has(kind) ? all.map(plainEntry) : all.map(named)
    const isShort = Number(mode.info.id) === modeIds.shortened && at === 0
    return {
      name: group.switchText ?? '',
      entries: isShort ? entries.filter((_, index) => index !== 0 && index !== 2) : entries,
    }
  })
  const { entries } = pages[page] ?? pages[0] ?? { entries: [] }
  const foldPlace = isPanorama ? 2 : Number(template.foldPlace)
  return {
    ...sheetsTemplate(mode, template, entries),
    hasStudy: entries.some((entry) => 'addstudy' in entry),
    pages,
    switchButton: template.switchButtonText ?? '切换模式',
    folds: 'foldTitle1' in template,
    foldPlace: foldPlace >= 2 ? foldPlace - 2 : undefined,
    hasWriting: 'writetitle' in template,
    hasHelper: 'showAiHelper' in template,
    goesTo: template.gototext
      ? { text: template.gototext, url: template.gotourl ?? '' }
      : undefined,
  }
}

/** The groups of each chapter, by the group that heads it. Groups before the first one have none. */
export function chaptersOf(entries: readonly SheetDefinition[]): ReadonlyMap<number, number[]> {
  const chapters = new Map<number, number[]>()
  let open: number[] | undefined
  for (const [index, entry] of entries.entries()) {
    if (entry.title1) chapters.set(index, (open = [index]))
    else if (!isMatrix(entry)) open?.push(index)
  }
  return chapters
}
