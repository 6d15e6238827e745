/*
 * Hands document logic the phone's timers, network state and storage through two small objects, so
 * that it needs no platform calls itself.
 */
import { watch } from 'vue'
import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { network } from '@/platform/system'
import type { Clock, Keeper } from '@/sheets/store/cellWriter'

// What documents need of the phone: their logic gets it handed in.

export const clock: Clock = {
  now: () => Date.now(),
  after(milliseconds, run) {
    const timer = setTimeout(run, milliseconds)
    return () => clearTimeout(timer)
  },
  retry(milliseconds, run) {
    const stop = () => {
      clearTimeout(timer)
      forget()
    }
    const again = () => {
      stop()
      run()
    }
    const timer = setTimeout(again, milliseconds)
    // Coming online runs the retry early; `again` stops timer and watcher first, so whichever
    // comes first, it runs once.
    const forget = watch(network, (isOnline) => isOnline && again())
    return stop
  },
}

export const keeper: Keeper = {
  get: getStorage,
  set: setStorage,
  remove: removeStorage,
  keys: storageKeys,
}
