import type { Ref } from 'vue'
import { onPageShow, openPage } from '@/platform/pages'

/** Opens pages to read from a panel, which waits with what was typed until its reader is back. */
export function useReadAside(show: Ref<boolean>): typeof openPage {
  let isReading = false
  onPageShow(() => {
    if (isReading) show.value = true
    isReading = false
  })
  return (...page) => {
    isReading = true
    openPage(...page)
  }
}
