import { sectionNames, type SheetDefinition, type SheetGroup } from '@/records/modeTemplate'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import { newSheet } from '@/sheets/core/newSheet'
import { isGrid } from '@/sheets/core/cells'

// A writing in three quantities: fifteen groups, of which people write in the first.

/** What one without a title is called. */
export const UNTITLED = '新的创作'

export const writingEntries = (page: SheetGroup): SheetDefinition[] =>
  sectionNames.map((name) => {
    const entry = page[name] ?? (name === 'jipo' ? page['1'] : undefined)
    return entry ? { ...entry, sheettype: entry.sheettype || 'liushui' } : { sheettype: 'none' }
  })

/** What its sheets are about at first: what is already known. */
const STOCK = 'type1'

/** A new writing has one column in each sheet; its text is the column's flow cell. */
export const writingGroups = (entries: readonly SheetDefinition[]): StoredGroups =>
  entries.map(({ row: _r, col: _c, biaoti, type: _t, ...rest }, at) => {
    const sheet = newSheet({ biaoti }, rest.sheettype)
    if (!sheet || isGrid(sheet)) return []
    const columns = sheet.columns.slice(0, 1)
    const own = { ...rest, ...(at === 0 && { type: STOCK }) }
    return [writeContentSheet({ ...sheet, columns, rest: own })]
  })
