import { getCurrentScope, onScopeDispose } from 'vue'
import { usePage } from './pages'
import { windowStore } from './storage'

/** What a page shows, for the case that the phone loads it anew; it goes with the page. Call it in setup. */
export function overReload<T>(name: string, page = usePage()?.id) {
  const key = `${name}-${page}`
  const forget = () => windowStore.removeItem(key)
  if (getCurrentScope()) onScopeDispose(forget)
  return {
    read: () => JSON.parse(windowStore.getItem(key) ?? 'null') as T | null,
    keep: (value: T) => windowStore.setItem(key, JSON.stringify(value)),
    forget,
  }
}
