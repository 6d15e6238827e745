import { onScopeDispose, ref, shallowRef } from 'vue'
import { drawOne } from '@/text/draw'

/** A word on the radar: where it stands, in px, and whether it is about to go. */
export interface Marker {
  readonly id: number
  readonly x: number
  readonly y: number
  readonly title: string
  readonly isFading: boolean
}

const SHOWN = 5
const LIFE = 4000
const FADE = 500
/** Markers are never closer than this, in px. */
const minDistance = 80

/** Lets about five words at a time come and go in a circle: all of them, then from the beginning. */
export function useMarkers(
  words: () => readonly string[],
  width: () => number,
  random: () => number = Math.random,
) {
  const visiblePeople = shallowRef<readonly Marker[]>([])
  const isRunning = ref(false)
  const used = new Set<string>()
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let ticking: ReturnType<typeof setInterval> | undefined
  let nextId = 0

  function after(time: number, run: () => void) {
    const timer = setTimeout(() => {
      timers.delete(timer)
      run()
    }, time)
    timers.add(timer)
  }

  function generatePosition() {
    const middle = width() / 2
    for (let tries = 0; tries < 100; tries++) {
      const angle = random() * 2 * Math.PI
      const radius = random() * 0.7 * middle
      const x = middle + radius * Math.cos(angle) - 20
      const y = middle + radius * Math.sin(angle) - 20
      const isFree = visiblePeople.value.every(
        (one) => Math.hypot(one.x - x, one.y - y) >= minDistance,
      )
      if (isFree) return { x, y }
    }
    return undefined
  }

  /** The words whose turn it is. */
  const unused = () => words().filter((word) => !used.has(word))

  function addPerson() {
    if (!unused().length) {
      used.clear()
      for (const { title } of visiblePeople.value) used.add(title)
    }
    const title = drawOne(unused(), random)
    const place = title && generatePosition()
    if (!place) return
    used.add(title)
    const id = nextId++
    visiblePeople.value = [...visiblePeople.value, { id, ...place, title, isFading: false }]
    after(LIFE, () => removePerson(id))
  }

  function removePerson(id: number) {
    visiblePeople.value = visiblePeople.value.map((one) =>
      one.id === id ? { ...one, isFading: true } : one,
    )
    after(FADE, () => {
      visiblePeople.value = visiblePeople.value.filter((one) => one.id !== id)
      topUp()
    })
  }

  function topUp() {
    const missing = SHOWN - visiblePeople.value.length
    for (let at = 0; at < missing; at++) after(300 * at, addPerson)
  }

  /** The words that show stay as they are. */
  function stop() {
    clearInterval(ticking)
    timers.forEach(clearTimeout)
    timers.clear()
  }

  function startRadar() {
    stop()
    visiblePeople.value = []
    isRunning.value = true
    topUp()
    ticking = setInterval(topUp, 1000)
  }

  onScopeDispose(stop)
  return { visiblePeople, isRunning, startRadar, stop }
}
