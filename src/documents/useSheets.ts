/*
 * Adds sheets to the open document's store and moves them among their neighbours, telling the
 * person in toasts how it went. A new sheet is built from the document's own template, from the
 * template of another mode that is fetched first, or from a plain kind. Whatever its source, it
 * passes through `add`, which hands sheets to the store one at a time, so their order in the list
 * decides where they end up.
 */
import type { Ref } from 'vue'
import { confirmed, hideLoading, showLoading, toast, whileLoading } from '@/platform/dialogs'
import { getModeInfo } from '@/records/modes'
import { templateOf, type SheetDefinition } from '@/records/modeTemplate'
import { modeIds } from '@/settings/catalogue'
import { modeTenant } from '@/settings/settings'
import type { Sheet } from '@/sheets/core/model'
import type { DocumentStore } from '@/sheets/store/sheetStore'
import { DAYS_MODE, type Addition } from './addRow'
import { plainSheet, sheetFrom } from './newSheets'

type Position = 'before' | 'after'
interface ModeRef {
  modeId: number | string
  subMain: string
}

const today = { modeId: modeIds.day, subMain: modeTenant }
const future = { modeId: modeIds.futureDay, subMain: modeTenant }

/** The first sheet that a mode's template describes. */
async function entryOfMode(mode: ModeRef): Promise<SheetDefinition | undefined> {
  const found = await getModeInfo(mode)
  // Undefined when the mode can't be read or its template has no groups; `addSheetByParam` turns
  // that into a toast.
  const group = found && templateOf(found.modeData)?.switch?.[0]
  // A group may hold its sheet under `jipo` or under '1'; `jipo` wins where both exist.
  return group ? ((group as { jipo?: SheetDefinition }).jipo ?? group['1']) : undefined
}

/** Moves a sheet one place among its like: those of a group, or the circles of a chain. */
export async function moveSheet(
  store: DocumentStore,
  among: readonly Sheet[],
  sheet: Sheet,
  direction: 'up' | 'down',
) {
  const isUp = direction === 'up'
  // Compared by identity, so `sheet` must be the very object in `among`. Of [a, b, c], moving a up
  // or c down ends here and the store isn't asked.
  if (sheet === (isUp ? among[0] : among.at(-1)))
    return toast(isUp ? '已经是第一张了' : '已经是最后一张了')
  const outcome = await store.move(sheet.title.key, isUp ? -1 : 1)
  toast(outcome.ok ? (isUp ? '上移成功' : '下移成功') : outcome.msg)
}

/** Adding and moving the sheets of the open document. */
export function useSheets(
  cells: Readonly<Ref<DocumentStore | undefined>>,
  template: { entries: () => SheetDefinition[]; modeId: () => string },
) {
  async function put(position: Position, group: number, sheet: Sheet | undefined) {
    const store = cells.value
    if (!store || !sheet) return false
    // Worked out anew for each sheet. With 'after' and two sheets in the group, the next goes in
    // at 2. With 'before' each goes in at 0, so the one handed over last stands first: that is why
    // `addJCEESheet` passes the future day ahead of today there.
    const at = position === 'before' ? 0 : store.groups[group]!.length
    const outcome = await store.add(group, at, sheet)
    if (!outcome.ok) toast(outcome.msg, { duration: 2000 })
    return outcome.ok
  }

  /** Adds sheets one after the other; true when all are there. */
  async function add(position: Position, group: number, sheets: (Sheet | undefined)[]) {
    showLoading('')
    // Each sheet waits for the one before it, and the first failure ends the loop. Sheets that
    // went in before it stay.
    for (const sheet of sheets) {
      if (!(await put(position, group, sheet))) {
        hideLoading()
        return false
      }
    }
    toast('已添加')
    return true
  }

  async function addSheetByParam(position: Position, group: number, ...modes: ModeRef[]) {
    // All templates are read before the first sheet is added, so one unreadable mode leaves the
    // document as it was.
    const entries = await whileLoading(Promise.all(modes.map(entryOfMode)))
    if (!entries.every((entry) => !!entry)) {
      toast('暂时读不到这种表格，请稍后再试')
      return false
    }
    return add(
      position,
      group,
      entries.map((entry) => sheetFrom(entry)),
    )
  }

  /** A day and the one that is wished for, in this order. */
  const addJCEESheet = (position: Position) =>
    position === 'before'
      ? addSheetByParam('before', 0, future, today)
      : addSheetByParam('after', Math.max(0, template.entries().length - 1), today, future)

  async function toAddsht(position: Position, group: number) {
    if (!(await confirmed({ title: '提示', content: '是否增加表格', confirmText: '确认' }))) return
    // A document of days doesn't use `group`: 'before' means group 0, and 'after' the last
    // template entry, so index 2 of three.
    if (template.modeId() === DAYS_MODE) await addJCEESheet(position)
    else await add(position, group, [sheetFrom(template.entries()[group]!)])
  }

  /** What a button below or above a group does. */
  async function addTo(group: number, kind: Addition, position: Position, isEmptyStart: boolean) {
    if (kind === 'same') return toAddsht(position, group)
    // `position` counts only for 'same'; the other kinds go to the end of the group. A 'fenceng'
    // on an empty start takes the grid of the group's own template instead of a plain one.
    const ownGrid = kind === 'fenceng' && isEmptyStart
    const sheet = ownGrid ? sheetFrom(template.entries()[group]!) : plainSheet(kind)
    await add('after', group, [sheet])
  }

  async function tableMove(sheet: Sheet, direction: 'up' | 'down') {
    const store = cells.value
    // The group is found by the sheet object itself; one that is in no group is left alone without
    // a message.
    const group = store?.groups.find((sheets) => sheets.includes(sheet))
    if (store && group) await moveSheet(store, group, sheet, direction)
  }

  return { add, addSheetByParam, addJCEESheet, addTo, tableMove }
}
