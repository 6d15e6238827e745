import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import type { Clock, Keeper } from '@/sheets/store/cellWriter'

// What documents need of the phone: their logic gets it handed in.

export const clock: Clock = {
  now: () => Date.now(),
  after(milliseconds, run) {
    const timer = setTimeout(run, milliseconds)
    return () => clearTimeout(timer)
  },
}

export const keeper: Keeper = {
  get: getStorage,
  set: setStorage,
  remove: removeStorage,
  keys: storageKeys,
}
