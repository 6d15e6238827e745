import { onBeforeUnmount, onMounted, type Ref } from 'vue'

const keys = new Set(['PageDown', 'PageUp', 'Home', 'End', 'ArrowDown', 'ArrowUp', ' '])

/** Browsers scroll a part of the window by keys only once somebody has clicked into it. */
export function useScrollKeys(scroller: Readonly<Ref<HTMLElement | null>>, isShown: () => boolean) {
  function lead({ key }: KeyboardEvent) {
    if (!keys.has(key) || !isShown() || document.activeElement !== document.body) return
    const inner = scroller.value!.querySelector<HTMLElement>('.fill > .body')
    const box = [scroller.value!, inner].find((one) => one && one.scrollHeight > one.clientHeight)
    if (!box) return
    // For this key alone: other keys and clicks mean the page, as before.
    box.tabIndex = -1
    box.focus({ preventScroll: true })
    const leave = () => {
      box.blur()
      box.removeAttribute('tabindex')
    }
    addEventListener('keyup', leave, { once: true })
  }
  onMounted(() => addEventListener('keydown', lead))
  onBeforeUnmount(() => removeEventListener('keydown', lead))
}
