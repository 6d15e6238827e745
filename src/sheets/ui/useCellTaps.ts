import { inject, onMounted, type InjectionKey, type Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { openTarget } from '@/platform/pages'
import { openById } from '@/records/openRecord'
import { onLongPress } from '@/ui/longPress'
import type { Cell } from '../core/model'
import type { SheetParam } from './sheetParam'
import { cellKeyAt, type CellTap } from './tap'

interface TellTap {
  (name: 'tap', tap: CellTap): void
  /** Half a second on a cell, with a finger or the mouse. */
  (name: 'press', tap: CellTap): void
}

export function openLink(address: string) {
  // Old sheets name a record by its id.
  if (/^\d+$/.test(address)) void openById(address)
  else if (!openTarget(address)) toast('打不开这个关联')
}

/** What the editor around a sheet knows of its document. */
export const sheetParamKey: InjectionKey<() => SheetParam> = Symbol('sheet')

/** Opens what a cell leads to; in a course that may be a lesson. */
export function openCellLink(
  { openLesson }: Pick<SheetParam, 'openLesson'>,
  { link = '', html }: Pick<Cell, 'link' | 'html'>,
) {
  if (openLesson && /^\d+$/.test(link)) openLesson(link, html)
  else openLink(link)
}

/** Tells apart what a finger on a sheet means. Gives the listener for its clicks. */
export function useCellTaps(sheet: Readonly<Ref<HTMLElement | null | undefined>>, tell: TellTap) {
  // The open cell keeps the focus until the next one takes it: in between a phone would close its keyboard.
  const keepFocus = (event: MouseEvent) => {
    const target = event.target as Element
    const isWriting = document.activeElement?.closest('.cell.open')
    if (isWriting && cellKeyAt(target) && !target.closest('[contenteditable]')) {
      event.preventDefault()
    }
  }
  const param = inject(sheetParamKey, undefined)
  onMounted(() => {
    sheet.value!.addEventListener('mousedown', keepFocus)
    const press = ({ x, y, target }: { x: number; y: number; target: Element }) => {
      const key = cellKeyAt(target)
      if (key) tell('press', { key, x, y })
    }
    onLongPress(sheet.value!, press, { mouse: true, drift: true })
  })
  return (event: MouseEvent) => {
    const target = event.target as Element
    const key = cellKeyAt(target)
    if (!key || target.closest('[contenteditable]')) return
    const { top } = target.closest('[data-k]')!.getBoundingClientRect()
    const place = { key, x: event.clientX, y: event.clientY, top }
    const anchor = target.closest('a')
    if (target.closest('.cell-menu')) tell('press', place)
    else if (anchor) {
      event.preventDefault()
      const link = anchor.getAttribute('href') ?? ''
      // The mark of the whole cell, or a link in its text.
      if (!anchor.classList.contains('opens')) openLink(link)
      else openCellLink(param?.() ?? {}, { link, html: anchor.parentElement!.textContent })
    } else tell('tap', place)
  }
}
