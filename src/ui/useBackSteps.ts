import { onBeforeUnmount, watch, type Ref } from 'vue'
import { holdBack, onPageShow, usePageVisible } from '@/platform/pages'

/**
 * The phone's back takes that many steps inside the page before it leaves it. `back` takes one, or
 * refuses by leaving the number as it is. Pages that open above come back to the same place.
 */
export function useBackSteps(steps: Readonly<Ref<number>>, back: () => unknown) {
  const held: (() => void)[] = []
  const isFront = usePageVisible()

  function hold() {
    const release = holdBack(async () => {
      held.splice(held.indexOf(release), 1)
      // A page that opens above closes all that lies over this one; it is in front right afterwards.
      await Promise.resolve()
      if (!isFront()) return
      await back()
      follow()
    })
    held.push(release)
  }
  function follow() {
    if (!isFront()) return
    while (held.length > steps.value) held.pop()!()
    while (held.length < steps.value) hold()
  }

  watch(steps, follow, { immediate: true })
  onPageShow(follow)
  onBeforeUnmount(() => {
    for (const release of held.splice(0)) release()
  })
}
