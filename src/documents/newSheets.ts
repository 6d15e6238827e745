import type { SheetDefinition } from '@/records/modeTemplate'
import type { NewField } from '@/sheets/core/fields'
import { writeSheet } from '@/sheets/core/fieldLayout'
import { textCell } from '@/sheets/core/cellHtml'
import type { Sheet, SheetTemplate } from '@/sheets/core/model'
import { firstSheets, newSheet, UNNAMED_SPIRAL } from '@/sheets/core/newSheet'
import { STEP } from '@/sheets/core/orderKeys'
import { localDate } from '@/text/dates'

/** The title that somebody gave a document is its sheets' too; the one it got by itself is a hint. */
export const headingOf = (title: string, modeName: string) =>
  title === `新的${modeName}` ? title : textCell(title)

/** Cells of a new document: the sheets with which the groups of its template begin. */
export function firstFields(
  entries: readonly SheetDefinition[],
  title: string,
  modeName: string,
): NewField[] {
  const heading = headingOf(title, modeName)
  return entries.flatMap((entry, group) =>
    firstSheets(entry as SheetTemplate, entry.sheettype, heading).flatMap((sheet, at) =>
      writeSheet(sheet, { tabid: STEP * (at + 1), group }),
    ),
  )
}

const numbered = (name: string, count: number) =>
  Array.from({ length: count }, (_, at) => `${name}${at + 1}`)

/** The sheets that can be added to any document. */
const plain = {
  lian: { sheettype: 'lian' },
  liushui: { sheettype: 'liushui', biaoti: numbered('标题', 9).join(',') },
  fenceng: {
    sheettype: 'quanjing',
    type: 'dan',
    color: '#e2f2fd',
    row: ['分层分类', ...numbered('分类', 9)],
    col: [...numbered('分层', 9), '单列总结'],
  },
  luoxuan: {
    sheettype: 'quanjing',
    type: 'luoxuan',
    title: UNNAMED_SPIRAL,
    color: '#e2f2fd',
    row: ['分层分类', ...numbered('分类', 3)],
    col: ['主题', '主题', '主题', '单列总结'],
  },
} satisfies Record<string, SheetTemplate & { title?: string }>

export function plainSheet(
  kind: keyof typeof plain,
  { title, biaoti, color }: { title?: string; biaoti?: string; color?: string } = {},
): Sheet | undefined {
  const template: SheetTemplate & { title?: string } = {
    ...plain[kind],
    ...(biaoti && { biaoti }),
    ...(color && { color }),
  }
  return newSheet(template, template.sheettype!, title || template.title)
}

/** A sheet as a template's entry describes it; sheets of a day are named after it. */
export function sheetFrom(entry: SheetDefinition, now = new Date()): Sheet | undefined {
  const { title = '' } = entry
  const dated = title.includes('我的一天') ? `${title} ${localDate(now).slice(2)}` : title
  // A further chain starts as a flow.
  const kind = entry.sheettype === 'quanjing' ? 'quanjing' : 'liushui'
  return newSheet(entry as SheetTemplate, kind, dated)
}
