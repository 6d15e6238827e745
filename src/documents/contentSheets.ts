import { isEditedHtml } from '@/text/html'
import type { SheetDefinition } from '@/records/modeTemplate'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import type { Sheet } from '@/sheets/core/model'
import { newSheet, UNNAMED_SPIRAL } from '@/sheets/core/newSheet'
import type { Addition } from './addRow'
import { plainSheet } from './newSheets'
import { isMatrix } from './projectTemplate'
import type { Part } from './parts'

// Sheets that a document keeps in its text. They carry along how their template describes their group.

/** A hint of two lines: the blow, and the model or ruler that answers it. */
const MATRIX_TITLE = '填写冲击事项<br>填写模型名称或标尺名称'

function titleOf(entry: SheetDefinition, heading: string): string {
  if (entry.sheettype === 'write') return ''
  if (entry.bttitle && isEditedHtml(entry.bttitle)) return entry.bttitle
  if (isMatrix(entry)) return MATRIX_TITLE
  return entry.type === 'luoxuan' ? UNNAMED_SPIRAL : heading
}

function withEntry(sheet: Sheet | undefined, entry: SheetDefinition): Sheet | undefined {
  const { row: _, col: _c, biaoti: _b, type: _t, sheettype: _s, ...more } = entry
  const { milestones: _m, namesPetals: _n, ...rest } = more
  return sheet && { ...sheet, rest }
}

/**
 * Further circles for a chain that has `known` of them, each with what it stands for where the template
 * says that.
 */
export const circlesOf = (sheet: Sheet, milestones?: readonly string[], known = 0): Sheet[] =>
  milestones?.map((name, at) => {
    const milestone = name.replace('#', String(known + at + 1))
    return { ...sheet, rest: { ...sheet.rest, milestone } }
  }) ?? [sheet]

/** A sheet as a template's entry describes it; an energy chain begins with three circles, or with named ones. */
export function contentSheet(entry: SheetDefinition, heading = ''): Sheet | undefined {
  const template = entry as Parameters<typeof newSheet>[0]
  const sheet = withEntry(newSheet(template, entry.sheettype, titleOf(entry, heading)), entry)
  const circles =
    sheet && (entry.milestones ? circlesOf(sheet, entry.milestones) : [sheet, sheet, sheet])
  return sheet && entry.type1 === 'energy' ? { ...sheet, circles } : sheet
}

/** What a button below a group adds. */
export function addedSheet(kind: Addition, entry: SheetDefinition, colour?: string) {
  // A further chain starts as a flow.
  if (kind === 'same')
    return contentSheet(entry.sheettype === 'lian' ? { ...entry, sheettype: 'liushui' } : entry)
  const { type1: _, ...plain } = entry
  const title = isMatrix(entry) && kind === 'liushui' ? MATRIX_TITLE : ''
  return withEntry(plainSheet(kind, { title, color: colour }), plain)
}

const records = (entry: SheetDefinition, heading: string) => {
  const sheet = contentSheet(entry, heading)
  return sheet ? [writeContentSheet(sheet)] : []
}

/** The groups of a new document. `count`: other pages of its template may have more groups. */
export const firstGroups = (
  entries: readonly SheetDefinition[],
  heading: string,
  { isEmpty, count }: { isEmpty: boolean; count: number },
): StoredGroups =>
  Array.from({ length: Math.max(count, entries.length) }, (_, index) => {
    const entry = entries[index]
    return !entry || (isEmpty && index === 0) ? [] : records(entry, heading)
  })

/** Albums and panoramas have parts of their own around their groups. */
export function firstParts(groups: StoredGroups, kind: string): Part[] {
  const parts = groups.map((value) => ({ value }))
  if (kind === 'album') return [{ value: '' }, ...parts, { value: 567 }]
  return kind === 'quanjing' ? [...parts, { value: 567 }] : parts
}
