import { computed, ref, shallowRef, triggerRef, watch } from 'vue'
import { toast } from '@/platform/dialogs'
import { allCells } from '@/sheets/core/cells'
import type { CellChange, CellChanges, SheetEdit } from '@/sheets/core/model'
import { setCells, swapCells } from '@/sheets/core/ops'
import { createHistory } from '@/sheets/core/history'
import { fillingOf } from '@/sheets/fill/useFill'
import { DELETE, mayTake, mayWrite, takingTexts, tell, type ShownSheet } from './sheetEditor'

/** Changes of a sheet, and the way back from those that replace texts. */
export function useSheetEdits(editor: ShownSheet) {
  const history = shallowRef(createHistory())
  /** Counts what can be taken back. */
  const changes = ref(0)
  /** The sheet with the very last change, also before it shows. */
  const current = () => editor.store().sheet(editor.sheet().title.key) ?? editor.sheet()

  // An answer of the AI is one step back, also when its own sign is gone.
  watch(
    () => {
      const filling = fillingOf(editor.store(), editor.sheet().title.key)
      return filling?.phase === 'over' ? filling.fill : undefined
    },
    (fill) => {
      if (!fill) return
      history.value.note(fill.before, current(), fill.changed)
      triggerRef(history)
    },
  )

  /** Changes rows, columns or the whole order; says how it went. `said` was told before. */
  async function change(edit: SheetEdit, done = '', said = ''): Promise<boolean> {
    const outcome = await editor.store().change(editor.sheet().title.key, edit)
    // A dead line may answer before anybody has read that.
    if (said && outcome.isKept) toast(`${said}。${outcome.msg}`)
    else tell(outcome, done)
    return outcome.ok
  }

  /** Takes something out of the sheet; an empty `question` is asked only where others would lose text. */
  async function remove(edit: SheetEdit, question = DELETE) {
    const sheet = editor.sheet()
    const left = new Set(allCells(edit(sheet)).map(({ key }) => key))
    const gone = allCells(sheet).filter(({ key }) => !left.has(key))
    const keys = gone.map(({ key }) => key)
    if (await mayTake(editor, question, keys)) await change(edit, '已删除')
  }

  /** Notes what `act` makes of these cells, so that it can be taken back. */
  function noted<T>(keys: Iterable<string>, act: () => T, isPaste = false): T {
    const before = current()
    const result = act()
    history.value.note(before, current(), keys, isPaste)
    triggerRef(history)
    return result
  }

  /** Gives cells other colours; the selection stays for the next colour. */
  async function restyle(looks: CellChanges, done = '', isPaste = false): Promise<boolean> {
    if (!looks.size || !mayWrite(editor, looks.keys())) return false
    const edit = setCells(looks)
    const act = () => (isPaste ? change(edit, '', done) : change(edit, done))
    const changing = noted(looks.keys(), act, isPaste)
    // A paste shows at once. What it left out is told then too: on a bad line no answer may come.
    if (isPaste && done) toast(done)
    return changing
  }

  async function exchange(one: string, other: string) {
    if (await noted([one, other], () => change(swapCells(one, other)))) changes.value++
  }

  /** Gives cells other texts. */
  async function write(looks: CellChanges, done: string, isPaste = false): Promise<boolean> {
    const { take, told } = takingTexts(editor)
    const taken = [...looks].map(([key, look]): [string, CellChange] => [
      key,
      look.html && isPaste ? { ...look, html: take(look.html) } : look,
    ])
    const isWritten = await restyle(new Map(taken), told(done), isPaste)
    if (isWritten) changes.value++
    return isWritten
  }

  async function turn(way: 'undo' | 'redo') {
    const name = way === 'undo' ? '撤销' : '恢复'
    const looks = history.value[way](current())
    triggerRef(history)
    if (!looks) return toast(`没有可${name}的`)
    const { ok, msg } = await editor.store().change(editor.sheet().title.key, setCells(looks))
    // Cells that look like that already need no change.
    if (ok || !msg) toast(`${name}成功`, { icon: 'success' })
    else toast(msg)
  }

  return {
    change,
    remove,
    changes,
    write,
    restyle,
    exchange,
    canUndo: computed(() => history.value.canUndo),
    canRedo: computed(() => history.value.canRedo),
    handleUndo: () => turn('undo'),
    handleRedo: () => turn('redo'),
  }
}
