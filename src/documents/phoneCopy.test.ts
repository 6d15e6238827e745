import { expect, it, vi } from 'vitest'
import type { ApiResponse } from '@/backend/answers'
import { heardOrKept } from './phoneCopy'

// Node has no IndexedDB; the copy in memory is enough here.
vi.spyOn(console, 'error').mockReturnValue()

const ok = (data: string): ApiResponse<string> => ({ code: 0, msg: 'success', data })
const silence = () => Promise.reject<ApiResponse<string>>(new Error('no answer'))
const never = () => new Promise<ApiResponse<string>>(() => {})
const portal = () => Promise.resolve('<html>' as unknown as ApiResponse<string>)

it('shows the last good answer while nobody answers, and never after a refusal', async () => {
  const first = await heardOrKept('doc', silence())
  expect([first.isKept, first.answer.code]).toEqual([false, -1])

  await heardOrKept('doc', Promise.resolve(ok('old')))
  for (const call of [silence, never, portal]) {
    const { answer, isKept } = await heardOrKept('doc', call(), 5)
    expect([answer, isKept]).toEqual([ok('old'), true])
  }
  const closed = { code: 50000, msg: '无权限', data: '' }
  expect((await heardOrKept('doc', Promise.resolve(closed))).answer).toBe(closed)
  expect((await heardOrKept('doc', silence())).isKept).toBe(false)
})
