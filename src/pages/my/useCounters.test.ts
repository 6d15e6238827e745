/*
 * Checks that the counters keep their dashes while offline, then follow the lists up to 1 and back
 * to 0.
 */
import { expect, it, vi } from 'vitest'
import { userAttentionAdd, userAttentionRemove } from '@/backend/operations'
import { signedIn } from '@/session/signedIn.fixture'
import { useCounters } from './useCounters'

it('the last person whom one no longer follows is gone from the number, too', async () => {
  const server = signedIn()
  const other = String(server.person('小红').uid)
  const { counters, refresh } = useCounters()
  // Only the first refresh meets a failing fetch; it must still resolve, with both counters
  // untouched.
  const line = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('offline'))
  await refresh()
  expect(counters).toEqual({ follows: '--', followers: '--' })
  line.mockRestore()

  await userAttentionAdd(server.token, other)
  await refresh()
  expect(counters).toEqual({ follows: 1, followers: 0 })
  await userAttentionRemove(server.token, other)
  await refresh()
  // An empty list has to count as an answer, or the 1 would stay.
  expect(counters).toEqual({ follows: 0, followers: 0 })
})
