/*
 * Checks when a player is sent back to a conversation and what is left in storage; the page change
 * itself is a mock.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { backToFlow, FROM, PICTURE } from './flowVisit'

/**
 * Mock factories run before the imports, so the spy they use has to be hoisted too.
 */
const relaunch = vi.hoisted(() => vi.fn())
vi.mock('@/platform/pages', () => ({ relaunch }))
beforeEach(() => {
  relaunch.mockReset()
  removeStorage(PICTURE)
})

// The limit itself is already too late: one millisecond less still goes back.
test.each([
  ['within four hours', 4 * 3600_000 - 1, true],
  ['later', 4 * 3600_000, false],
])('a player who came from a conversation goes back %s', (_, later, isBack) => {
  setStorage(FROM, { fromFlow: true, cateId: 5, id: 7, timestamp: 1000 })
  expect(backToFlow('/card.svg', 1000 + later)).toBe(isBack)
  expect(relaunch.mock.calls).toEqual(isBack ? [['/pages/flow/flow', { cateId: 5, id: 7 }]] : [])
  expect([getStorage(PICTURE), !!getStorage(FROM)]).toEqual(
    isBack ? ['/card.svg', false] : ['', true],
  )
})
