import type { SheetDefinition, SheetGroup } from '@/records/modeTemplate'
import type { Sheet } from '@/sheets/core/model'
import type { Addition } from './addRow'
import { contentSheet } from './contentSheets'
import { entriesOf, isMatrix } from './projectTemplate'

// A panorama holds two groups: tables and chains to decide with, and classifications in layers.

/** What a page of its template says about both; one that goes without decisions has no heads for them. */
export function panoramaEntries(page: SheetGroup, lsKey: string | undefined): SheetDefinition[] {
  const [decisions, layers] = page.jipo ? [page.juece || undefined, page.jipo] : entriesOf(page)
  const plain = { title1: '', bttitle: '' }
  return [
    {
      ...decisions,
      ...plain,
      sheettype: decisions?.lefttext === 'lian' ? 'lian' : 'liushui',
    },
    { lsKey, ...layers, ...plain, sheettype: 'quanjing' },
  ]
}

export const hasDecisions = ([decisions]: readonly SheetDefinition[]) =>
  decisions?.biaoti !== undefined

type Offers = Partial<Record<Addition, string>>

/** What can be added to a group, by the names of the buttons. */
export function panoramaOffers(entry: SheetDefinition): Offers {
  if (entry.sheettype === 'quanjing') return { same: '增加分层分类表' }
  if (entry.sheettype === 'lian') return { same: '增加思考链' }
  return { same: '增加表格', ...(!isMatrix(entry) && { lian: '插入思考链' }) }
}

export function panoramaSheet(
  kind: Addition,
  entry: SheetDefinition,
  heading: string,
): Sheet | undefined {
  if (kind !== 'lian') return contentSheet(entry, heading)
  return contentSheet({ ...entry, sheettype: 'lian', lefttext: 'lian', biaoti: '' }, heading)
}
