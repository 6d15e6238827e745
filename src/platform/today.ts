import { readonly, shallowRef } from 'vue'
import { localDate } from '@/text/dates'

const date = shallowRef(localDate(new Date()))
/** The date as "2027-01-05"; it follows the phone's clock, on pages that stay open overnight too. */
export const today = readonly(date)

if (typeof document !== 'undefined') {
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    const now = new Date()
    date.value = localDate(now)
    const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1)
    clearTimeout(timer)
    timer = setTimeout(look, midnight.getTime() - now.getTime())
  }
  look()
  // A phone that slept through midnight missed the timer.
  document.addEventListener('visibilitychange', look)
}
