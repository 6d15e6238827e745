import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'

/** Keeps a drawing on the phone; false when there is no room for it. */
export function saveDrawData(key: string, value: unknown): boolean {
  try {
    setStorage(key, value)
    return true
  } catch (error) {
    console.error('App/MP Save Error:', error)
    return false
  }
}

export const getDrawData = <T = unknown>(key: string): T | null => getStorage<T>(key) || null

/** Drops the drawings of all games: the keys "draw_" and a number. */
export function clearDrawData(): boolean {
  for (const key of storageKeys()) if (/^draw_\d+$/.test(key)) removeStorage(key)
  return true
}
