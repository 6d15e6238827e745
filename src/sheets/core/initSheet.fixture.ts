import { getProBiaodata, writeSheet } from './fieldLayout'
import type { NewField } from './fields'
import type { Sheet, SheetTemplate } from './model'
import { newSheet } from './newSheet'

/** A new sheet from a mode's template, and the records to store for it. */
export function initSheet(
  group: number,
  template: SheetTemplate,
  sheettype: string,
  tabid: number,
  title = '',
): [Sheet, NewField[]] | undefined {
  const sheet = newSheet(template, sheettype, title)
  if (!sheet) return undefined
  const fields = writeSheet(sheet, { tabid, group })
  const stored = fields.map((field) => ({ ...field, version: 1, uidLast: '' }))
  return [getProBiaodata(stored, group + 1)[group]![0]!, fields]
}
