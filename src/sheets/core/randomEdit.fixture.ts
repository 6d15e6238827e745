/*
 * Draws one edit that really changes the given sheet. It builds all the operations with randomly
 * picked cells, then tries them from a random starting point until one gives back a different
 * sheet object.
 */
import { allCells } from './cells'
import type { Sheet, SheetEdit } from './model'
import * as ops from './ops'

/** An operation with cells drawn at random, whether or not it suits them. */
export function randomEdit(sheet: Sheet, random: () => number): [string, SheetEdit] {
  const cells = allCells(sheet)
  // The sheet needs at least one cell and random() must stay below 1, or there is no cell to take
  // the key from.
  const pick = () => cells[Math.floor(random() * cells.length)]!.key
  const step = random() < 0.5 ? -1 : 1
  const place = Math.floor(random() * 4)
  const edits = Object.entries({
    addRows: ops.addRows(pick(), 1 + place, '#eee'),
    removeRows: ops.removeRows(pick()),
    moveRow: ops.moveRow(pick(), step),
    moveRowTo: ops.moveRowTo(pick(), place),
    addLayer: ops.addLayer(pick(), '#eee'),
    removeLayer: ops.removeLayer(pick()),
    moveLayer: ops.moveLayer(pick(), step),
    moveRowToLayer: ops.moveRowToLayer(pick(), pick()),
    addColumn: ops.addColumn(pick(), '#eee'),
    removeColumn: ops.removeColumn(pick()),
    moveColumn: ops.moveColumn(pick(), step),
    moveColumnTo: ops.moveColumnTo(pick(), pick()),
    addGroup: ops.addGroup(pick(), '#eee'),
    removeGroup: ops.removeGroup(pick()),
    moveGroup: ops.moveGroup(pick(), step),
    moveGroupTo: ops.moveGroupTo(pick(), place),
    swapCells: ops.swapCells(pick(), pick()),
    removeCell: ops.removeCell(pick()),
    insertCell: ops.insertCell(pick(), { html: '<p>插</p>' }),
    appendColumn: ops.appendColumn,
  })
  const offset = Math.floor(random() * edits.length)
  const turned = [...edits.slice(offset), ...edits.slice(0, offset)]
  // Edits that don't apply return the sheet they were given, so identity is enough to pass over
  // them. The edit itself is returned, not its result.
  return turned.find(([, edit]) => edit(sheet) !== sheet) ?? ['appendColumn', ops.appendColumn]
}
