import { onBeforeUnmount } from 'vue'
import { later, type Later } from '@/text/later'
import { onPageHide } from './pages'

/** A deferred job of a component, such as a save: it runs at once when the page hides or closes. */
export function useLater(pause: number): Later {
  const job = later(pause)
  onPageHide(job.flush)
  onBeforeUnmount(job.flush)
  return job
}
