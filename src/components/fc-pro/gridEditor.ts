/*
 * Narrows the shared SheetEditor type to editors of a GridSheet.
 */
import type { SheetEditor } from '@/components/sheet-editing/sheetEditor'
import type { GridSheet } from '@/sheets/core/model'

export type GridEditor = SheetEditor<GridSheet>
