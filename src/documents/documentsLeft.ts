import { storageKeys } from '@/platform/storage'
import { store } from '@/session/store'
import { unsentKey } from '@/text/ids'

/** How words wait for a document: with all of it, cell by cell, or without a place there any more. */
export type Left = 'whole' | 'cells' | 'lost'

/** The documents for which words of this person wait on this phone. */
export function documentsLeft(): Map<string, Left> {
  const start = unsentKey(store.uid, '')
  const left = new Map<string, Left>()
  for (const key of storageKeys()) {
    if (!key.startsWith(start)) continue
    const place = /^(?:(whole|lost)-(\d+)|(\d+)-.*[^~])$/.exec(key.slice(start.length))
    const [, how = 'cells', named, id = named] = place ?? []
    if (id && (how !== 'lost' || !left.has(id))) left.set(id, how as Left)
  }
  return left
}

/** What to know before signing out here: whoever changes phones would look for such words in vain. */
export const leftNotice = () =>
  documentsLeft().size ? '有些文字还没有发送，要在这部手机上重新登录才会发送。' : ''
