import {
  computed,
  inject,
  onBeforeUnmount,
  provide,
  shallowRef,
  type ComputedRef,
  type InjectionKey,
  type ShallowRef,
} from 'vue'
import { toast } from '@/platform/dialogs'
import { holdKeyboard } from './keyboard'
import type RichCell from './RichCell.vue'
import type { Formats, Past, Typed } from './RichCell.vue'
import type { CellTap, TapPoint } from './tap'

export interface OpenCell {
  /** The key of the open cell; "" while none is. */
  readonly key: ComputedRef<string>
  /** Where the caret goes: where the finger came down, later the place in the text that it had. */
  caret: TapPoint | number | undefined
  /** The formats at the caret. */
  readonly formats: ShallowRef<Formats>
  /** The editor of the open cell, for formats and insertions. */
  readonly editor: ShallowRef<InstanceType<typeof RichCell> | null>
  /** Formats that new text in a cell begins with. */
  readonly begin: (key: string) => Formats | undefined
  /** What can be undone in a cell that is opened again. */
  readonly past: (key: string) => Past
  readonly typed: (key: string, typed: Typed) => void
  readonly files: (files: File[]) => void
  readonly takesPicture?: (address: string) => boolean
  readonly hasMenu: (key: string) => boolean
  open(tap: CellTap): void
  close(): void
}

export interface OpenCellUses {
  typed: (key: string, typed: Typed) => void
  files?: (files: File[]) => void
  /** Says whether a pasted text may bring a picture from this address along. */
  takesPicture?: (address: string) => boolean
  begin?: (key: string) => Formats | undefined
  /**
   * The cell has a menu. In the open one a long press selects text, so a button stands in for it: a tap
   * on it counts as a press on the cell.
   */
  hasMenu?: (key: string) => boolean
}

const openCellKey: InjectionKey<OpenCell> = Symbol('open cell')

// One cell is open at a time, whatever sheet it is in.
const current = shallowRef<{ owner: symbol; tap: CellTap }>()
/** The key of the cell in which somebody is writing, whatever sheet it is in. */
export const cellInHand = computed(() => current.value?.tap.key ?? '')
export const isCellOpen = computed(() => !!current.value)
export const closeOpenCell = () => void (current.value = undefined)

/** Whoever goes on to write in another field is done with the cell. */
function leave({ target }: FocusEvent) {
  if (!(target instanceof Element) || target.closest('.cell.open')) return
  if (target.matches('input, textarea, [contenteditable]')) current.value = undefined
}

let pressed: EventTarget | null = null
const press = ({ target }: Event) => void (pressed = target)
/** A mouse that selects text may leave the cell with it: that is no tap on what lies there. */
function selected(event: MouseEvent) {
  const open = pressed instanceof Element && pressed.closest('.cell.open')
  if (event.detail && open && !open.contains(event.target as Node)) event.stopPropagation()
}

/**
 * Lets an editor open one cell of the sheets that it draws. The cell is held by its key, so it stays
 * open where others add or move rows around it.
 */
export function useOpenCell({
  typed,
  files = () => void toast('这里还不能放图片'),
  takesPicture,
  begin = () => undefined,
  hasMenu = () => false,
}: OpenCellUses) {
  const owner = Symbol('editor')
  const pasts = new Map<string, Past>()
  const at = computed(() => (current.value?.owner === owner ? current.value.tap : undefined))
  const cell: OpenCell = {
    key: computed(() => at.value?.key ?? ''),
    caret: undefined,
    formats: shallowRef({}),
    editor: shallowRef(null),
    begin,
    past(key) {
      const past = pasts.get(key) ?? {}
      pasts.set(key, past)
      return past
    },
    typed,
    files,
    takesPicture,
    hasMenu,
    open(tap) {
      if (tap.key === at.value?.key) return cell.editor.value?.focus()
      // Once, however often they are added.
      document.addEventListener('focusin', leave)
      document.addEventListener('pointerdown', press, true)
      document.addEventListener('click', selected, true)
      holdKeyboard(tap)
      cell.caret = tap
      current.value = { owner, tap }
    },
    close() {
      if (at.value) current.value = undefined
    },
  }
  provide(openCellKey, cell)
  onBeforeUnmount(cell.close)
  return cell
}

/** For the parts that draw cells; a sheet that nobody edits has none. */
export const useDrawnCell = () => inject(openCellKey, undefined)
