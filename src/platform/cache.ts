import { getStorage, removeStorage, setStorage, storageKeys, storageSize } from './storage'

// What the phone keeps of answers so that it has something to show on a bad line. Any of it may go.

interface Entry {
  value?: unknown
  timestamp?: number
}

const PREFIX = 'data-'
/** Begins the keys of what is too new for a copy, and goes with it. */
export const RECENT = 'recent-'
const BUDGET = 20_480
const ROOM = 512
const WEEK = 604_800_000

const kept = () =>
  storageKeys()
    .filter((key) => key.startsWith(PREFIX))
    .map((key) => ({ key, timestamp: (getStorage<Entry>(key) || {}).timestamp }))

let isSwept = false

/** Drops entries of more than a week once each start, and the oldest whenever all grow too big. */
export function clearStorageCache(now = Date.now()) {
  const isFull = storageSize() > BUDGET
  if (isSwept && !isFull) return
  isSwept = true
  const entries = kept().sort((one, other) => (one.timestamp ?? 0) - (other.timestamp ?? 0))
  for (const { key, timestamp } of entries) {
    const isOld = !timestamp || now - timestamp > WEEK
    if (isOld || (isFull && storageSize() >= BUDGET - ROOM)) removeStorage(key)
  }
}

/** What `stays` has no age: it goes with the login, or when the phone is full of such. */
export function saveTempStorageData(key: string, value: unknown, { stays = false } = {}) {
  clearStorageCache()
  const timestamp = stays ? Number.MAX_SAFE_INTEGER : Date.now()
  setStorage(PREFIX + key, { value, timestamp })
}

export const getTempStorageData = <T = unknown>(key: string): T | null =>
  ((getStorage<Entry>(PREFIX + key) || {}).value as T | undefined) ?? null

export const removeTempStorageData = (key: string) => removeStorage(PREFIX + key)

export function clearTempStorage() {
  for (const key of storageKeys()) {
    if (key.startsWith(PREFIX) || key.startsWith(RECENT)) removeStorage(key)
  }
}
