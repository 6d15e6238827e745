/*
 * Drives `whileHere` with promises settled by hand, so that taps overlap in a fixed order across
 * two pages.
 */
import { expect, it } from 'vitest'
import { Cancelled, dialogState, whileHere } from '.'
import { openPage } from '../pages'

it('what a tap waits for is done once, and leads on only from the page that was tapped', async () => {
  const made: ((id: number) => void)[] = []
  const make = () => new Promise<number>((done) => made.push(done))
  openPage('/pages/a')
  const first = whileHere(make)
  await expect(whileHere(make)).rejects.toBeInstanceOf(Cancelled)
  expect(dialogState.notice?.icon).toBe('loading')
  made[0]!(1)
  expect(await first).toBe(1)

  const late = whileHere(make)
  openPage('/pages/b')
  const next = whileHere(make) // another page has taps of its own
  // The work succeeds, yet its value is dropped because another page is in front by now.
  made[1]!(2)
  await expect(late).rejects.toBeInstanceOf(Cancelled)
  made[2]!(3)
  expect(await next).toBe(3)
  // Three for four calls: the refused tap never started its work.
  expect(made).toHaveLength(3)
})
