/*
 * Runs the radar on fake timers with a seeded random source, so that words and places are
 * repeatable. A helper starts it inside an effect scope, and the tests then move the clock by hand
 * and read the markers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { seededRandom } from '@/sheets/core/seededRandom.fixture'
import { useMarkers } from './useMarkers'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const start = (count: number, width = 500) => {
  const words = Array.from({ length: count }, (_, at) => `人${at}`)
  const radar = effectScope().run(() =>
    useMarkers(
      () => words,
      () => width,
      seededRandom(3),
    ),
  )!
  radar.startRadar()
  return radar
}

it('words come one after the other, apart from each other, and again once all have come', () => {
  const { visiblePeople } = start(12)
  vi.advanceTimersByTime(0)
  expect(visiblePeople.value).toHaveLength(1)
  const seen = new Set<number>()
  const titles: string[] = []
  for (let time = 0; time < 60_000; time += 100) {
    vi.advanceTimersByTime(100)
    const shown = visiblePeople.value
    // A marker stays 4000 ms plus 500 ms of fading, so steps of 100 ms miss none.
    for (const { id, title } of shown) if (!seen.has(id)) titles.push(title)
    shown.forEach(({ id }) => seen.add(id))
    expect(new Set(shown.map(({ title }) => title)).size).toBe(shown.length)
    for (const one of shown)
      for (const other of shown)
        if (one !== other) expect(Math.hypot(one.x - other.x, one.y - other.y)).toBeGreaterThan(79)
  }
  expect(new Set(titles.slice(0, 12)).size).toBe(12)
  expect(titles.length).toBeGreaterThan(24)
})

it('nothing moves any more once a word was chosen', () => {
  const { visiblePeople, stop } = start(40)
  vi.advanceTimersByTime(700)
  stop()
  const left = visiblePeople.value
  // Words were due at 0, 300 and 600 ms; stopping cancels those at 900 and 1200.
  expect(left).toHaveLength(3)
  vi.advanceTimersByTime(20_000)
  // Each change would make a new array, so the same one proves that nothing changed.
  expect(visiblePeople.value).toBe(left)
})
