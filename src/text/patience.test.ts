/*
 * Sets the clock apart from the fake timers, so that timers can fire late.
 */
import { expect, test, vi } from 'vitest'
import { patience } from './patience'

test('a page that was frozen hears what came meanwhile before it gives up', () => {
  vi.useFakeTimers()
  const now = vi.spyOn(performance, 'now').mockReturnValue(0)
  const giveUp = vi.fn()
  const heard = patience(60_000, giveUp)
  patience(60_000, giveUp)
  now.mockReturnValue(3_600_000)
  vi.advanceTimersByTime(60_000)
  expect(giveUp).not.toHaveBeenCalled()
  heard()
  vi.advanceTimersByTime(10_000)
  // `heard` cleared the first call's grace timer; only the second's 5000 ms run out.
  expect(giveUp).toHaveBeenCalledOnce()
})
