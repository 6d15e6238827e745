/*
 * Checks how holds falls back on its stored answer when orderList brings no usable one.
 */
import { expect, test, vi } from 'vitest'
import { silence } from '@/backend/answers'
import { orderList } from '@/backend/operations'
import { store } from '@/session/store'
import { holds } from './holds'

vi.mock('@/backend/operations', () => ({ orderList: vi.fn() }))

test('a silent line says what the phone knows, and never "not bought" of its own', async () => {
  store.token = 'buyer'
  const answers = vi.mocked(orderList)
  // This has to come first: once an answer is stored for goods 7, silence no longer throws.
  answers.mockResolvedValueOnce(silence)
  await expect(holds(7)).rejects.toThrow(silence.msg)
  answers.mockResolvedValueOnce({ ...silence, code: 700 })
  expect(await holds(7)).toBe(false)
  answers.mockResolvedValueOnce({ ...silence, code: 0 })
  expect(await holds(7)).toBe(true)
  // The true stored by the call before now stands in for the answer.
  answers.mockResolvedValueOnce(silence)
  expect(await holds(7)).toBe(true)
})
