import type { SheetDefinition, SheetGroup } from '@/records/modeTemplate'
import type { Addition } from './addRow'
import { contentSheet } from './contentSheets'
import { entriesOf, isMatrix } from './projectTemplate'

// A panorama holds two groups: tables and chains to decide with, and classifications in layers.

const plain = { title1: '', bttitle: '' }

/** What a page of its template says about both; it may go without decisions. */
export function panoramaEntries(page: SheetGroup, lsKey: string | undefined): SheetDefinition[] {
  const [decisions, layers] = page.jipo ? [page.juece, page.jipo] : entriesOf(page)
  const kind = decisions && (decisions.lefttext === 'lian' ? 'lian' : 'liushui')
  return [
    { ...(decisions || undefined), ...plain, sheettype: kind || 'none' },
    { lsKey, ...(layers || undefined), ...plain, sheettype: 'quanjing' },
  ]
}

/** What can be added to a group, by the names of the buttons. */
export function panoramaOffers(entry: SheetDefinition): Partial<Record<Addition, string>> {
  if (entry.sheettype === 'none') return {}
  if (entry.sheettype === 'quanjing') return { same: '增加分层分类表' }
  if (entry.sheettype === 'lian') return { same: '增加思考链' }
  return { same: '增加表格', ...(!isMatrix(entry) && { lian: '插入思考链' }) }
}

export const panoramaSheet = (kind: Addition, entry: SheetDefinition, heading: string) =>
  kind === 'lian'
    ? contentSheet({ ...entry, sheettype: 'lian', lefttext: 'lian', biaoti: '' }, heading)
    : contentSheet(entry, heading)
