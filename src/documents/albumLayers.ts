import type { Change } from '@/records/rewrite'
import { isGrid } from '@/sheets/core/cells'
import type { Sheet } from '@/sheets/core/model'
import { bodyRows } from '@/sheets/core/ops'
import { withoutPrivate } from '@/text/privateText'

const PIECE = 195

const nameOf = (html: string) =>
  withoutPrivate(html)
    .replace(/<[^>]*>|&nbsp;|↵|\s/g, '')
    // Readers take the names apart by commas.
    .replaceAll(',', '，')

/** The names of an album's layers lie in three fields of its record, so that lists know them. */
export function albumLayers(sheet: Sheet | undefined): Change {
  const rows = sheet && isGrid(sheet) ? bodyRows(sheet) : []
  const names = rows.map(([first]) => nameOf(first?.html ?? '')).join()
  const piece = (at: number) => names.slice(at * PIECE, (at + 1) * PIECE)
  return { tags: piece(0), income: piece(1), descript: piece(2) || ' ' }
}
