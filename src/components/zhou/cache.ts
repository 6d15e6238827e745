import { getStorage, setStorage } from '@/platform/storage'
import type { OwnRecords } from './menu'

const KEY = 'dataCache'

interface Cached {
  uid: string
  own: OwnRecords
}

/** What this user's series was made of the last time; nothing for anybody else. */
export function readCache(uid: string): OwnRecords | undefined {
  const cached = getStorage<Partial<Cached>>(KEY) || {}
  return uid && cached.uid === uid ? cached.own : undefined
}

export const writeCache = (uid: string, own: OwnRecords) =>
  setStorage(KEY, { uid, own } satisfies Cached)
