import { nextTick, watch, type Ref } from 'vue'
import { usePageScroller } from '@/platform/pages'

/** Where something short stands in place of the page for a while, one finds the page where one left it. */
export function keepPlace(isCovered: Ref<boolean>) {
  const scrollerOf = usePageScroller()
  let place = 0
  watch(isCovered, async (isNow) => {
    if (isNow) place = scrollerOf()?.scrollTop ?? 0
    await nextTick()
    scrollerOf()?.scrollTo(0, isNow ? 0 : place)
  })
}
