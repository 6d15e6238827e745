import { getStorage, storageKeys } from '@/platform/storage'
import { store } from '@/session/store'
import { linesOf } from '@/text/html'
import { unsentKey } from '@/text/ids'

interface Kept {
  change?: { data?: string }
}

/** What this person typed in a document and nobody has stored yet. */
export function unsentTexts(id: string | number): string[] {
  const start = unsentKey(store.uid, id, '')
  return storageKeys()
    .filter((key) => key.startsWith(start))
    .flatMap((key) => getStorage<Kept | Kept[]>(key))
    .map((draft) => linesOf((draft && draft.change?.data) || ''))
    .filter(Boolean)
}
