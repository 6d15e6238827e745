import { onBeforeUnmount, watch, type Ref } from 'vue'
import { holdBack } from '@/platform/pages'

/** The phone's back button closes what this shows, before it leaves the page. */
export function closeOnBack(
  show: Ref<boolean | undefined>,
  close: () => void = () => (show.value = false),
) {
  let release = () => {}
  watch(
    show,
    (isOpen) => {
      release()
      release = isOpen ? holdBack(close) : () => {}
    },
    { immediate: true },
  )
  onBeforeUnmount(() => release())
}
