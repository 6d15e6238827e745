import { watch } from 'vue'
import { isPlaceholder } from '@/sheets/core/cellHtml'
import { findCell, placeOf } from '@/sheets/core/cells'
import { withNumber } from '@/sheets/core/petalNumbers'
import type { OpenCell } from '@/sheets/ui/useOpenCell'
import type { GridEditor } from './sheetEditor'

/** A petal that was written gets its number when it closes: while one types, nothing moves. */
export function usePetalNumbers({ sheet, store, ways }: GridEditor, cell: OpenCell) {
  if (!ways.petals.numbered) return
  watch(cell.key, (_, closed) => {
    const col = placeOf(sheet(), closed)?.col
    const html = findCell(sheet(), closed)?.html
    if (sheet().kind !== 'luoxuan' || !col || !html || isPlaceholder(html)) return
    const numbered = withNumber(html, col)
    if (numbered !== html) store().edit(closed, { html: numbered })
  })
}
