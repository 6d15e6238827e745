import { onBeforeUnmount, watch, type Ref } from 'vue'
import { holdBack } from '@/platform/pages'

/**
 * The phone's back button closes what this shows, before it leaves the page. `close` answers "stays" where
 * the person decided against it.
 */
export function closeOnBack(
  show: Ref<boolean | undefined>,
  close: () => unknown = () => (show.value = false),
) {
  let release = () => {}
  function hold() {
    release()
    release = holdBack(async () => (await close()) === 'stays' && hold())
  }
  watch(show, (isOpen) => (isOpen ? hold() : release()), { immediate: true })
  onBeforeUnmount(() => release())
}
