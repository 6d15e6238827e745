import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { unsentKey } from '@/text/ids'
import { store } from './store'

/** The key of today for a text that an earlier build kept; undefined for all else. */
function keyOfToday(key: string, owner: string): string | undefined {
  const [, uid, form = ''] = /^form-(\d*)-(.+)$/.exec(key) ?? []
  if (form)
    return form.startsWith('cases-') ? unsentKey(uid!, form) : unsentKey(uid!, 'draft', form)
  const [, name, place = ''] = /^(spark$|post|feedback|comment)(?:\|(.+))?$/.exec(key) ?? []
  return name && unsentKey(owner, name, place.replace('|', '-'))
}

/** What somebody typed before the app was updated is found again by `keptText` and `useDraft`. */
export function takeOverOlderTexts() {
  // Those without a name on them are of whoever signed in last.
  const owner = store.uid || getStorage<string>('lastUser')
  for (const key of storageKeys()) {
    const today = keyOfToday(key, owner)
    if (!today) continue
    if (!getStorage(today)) setStorage(today, getStorage(key))
    removeStorage(key)
  }
}
