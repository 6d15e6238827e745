import { readonly, shallowReactive, shallowRef } from 'vue'
import { getStorage, setStorage } from './storage'

const size = shallowReactive({ width: 375, height: 812 })
const online = shallowRef(true)
const keyboard = shallowRef(0)
const typing = shallowRef(false)

/** The window's size in px; it follows the window. */
export const windowSize = readonly(size)
/** Whether there is a network; it follows the phone's reports. */
export const network = readonly(online)
/** How much of the window the soft keyboard covers, in px. */
export const keyboardHeight = readonly(keyboard)
/** Whether the soft keyboard is up: it covers the window, or the window shrank for it. */
export const isKeyboardUp = readonly(typing)

/** Whether somebody's caret stands in a text. */
export const isCaretSet = () =>
  !!globalThis.document?.activeElement?.matches('input, textarea, [contenteditable="true"]')

if (typeof window !== 'undefined') {
  let tallest = 0
  const measure = () => {
    const isSame = window.innerWidth === size.width
    // A phone that was turned is about as high as it was wide.
    const isTurned = Math.abs(window.innerWidth - tallest) < 120
    const before = isSame ? tallest : isTurned ? size.width : 0
    // Without a caret a window is shorter because somebody made it so.
    tallest = Math.max(isCaretSet() ? before : 0, window.innerHeight)
    size.width = window.innerWidth
    size.height = window.innerHeight
    const view = window.visualViewport
    // Less than that is a browser bar that moves, not a keyboard.
    const covered = view && view.scale === 1 ? window.innerHeight - view.height : 0
    keyboard.value = covered > 120 ? Math.round(covered) : 0
    typing.value = covered > 120 || tallest - window.innerHeight > 120
  }
  const report = () => (online.value = navigator.onLine)
  measure()
  report()
  window.addEventListener('resize', measure)
  window.visualViewport?.addEventListener('resize', measure)
  window.addEventListener('online', report)
  window.addEventListener('offline', report)
}

export function orientation(): 'portrait' | 'landscape' {
  return size.width > size.height ? 'landscape' : 'portrait'
}

/** The nearest place where a floating box of this size is on the screen, also when that gets smaller. */
export function onScreen(place: { x: number; y: number }, width: number, height: number) {
  const keep = (at: number, room: number) => Math.max(0, Math.min(at, room))
  return { x: keep(place.x, size.width - width), y: keep(place.y, size.height - height) }
}

/** Keeps the screen on until the result is called, where the phone allows it. */
export function keepAwake(): () => void {
  const lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  return () => void lock?.then((one) => one?.release())
}

/** Turns the screen where the phone allows it, which most do only in full screen. */
export async function lockOrientation(to: 'portrait' | 'landscape' | 'any'): Promise<boolean> {
  const screenOrientation = screen.orientation as ScreenOrientation & {
    lock?: (to: string) => Promise<void>
  }
  try {
    if (to === 'any') screenOrientation.unlock()
    else if (screenOrientation.lock) await screenOrientation.lock(to)
    else return false
    return true
  } catch {
    return false
  }
}

/** Enters or leaves full screen; false when the phone refused. */
export async function fullScreen(on: boolean): Promise<boolean> {
  try {
    if (on) await document.documentElement.requestFullscreen()
    else if (document.fullscreenElement) await document.exitFullscreen()
    return true
  } catch {
    return false
  }
}

/** A word that stays with this browser, so that the same account on two devices can be told apart. */
export function deviceId(): string {
  const known = getStorage<string>('deviceId')
  if (known) return known
  const words = crypto.getRandomValues(new Uint32Array(4))
  const made = Array.from(words, (word) => word.toString(16).padStart(8, '0')).join('')
  setStorage('deviceId', made)
  return made
}

/** Which kind of phone speaks, as the back end names them. */
export function deviceName(): 'ios' | 'android' {
  return /iPhone|iPad|iPod|Macintosh/.test(navigator.userAgent) ? 'ios' : 'android'
}

/** Shows a notice of the phone; false when that isn't allowed. A tap on it calls `tapped`. */
export async function notifyPhone(title: string, body: string, tapped?: () => void) {
  try {
    if (Notification.permission === 'default') await Notification.requestPermission()
    if (Notification.permission !== 'granted') return false
    const notice = new Notification(title, { body, icon: '/icons/icon-192.png' })
    notice.addEventListener('click', () => {
      window.focus()
      notice.close()
      tapped?.()
    })
    return true
  } catch {
    return false
  }
}
