/*
 * Runs an answer with an empty message through `answered`, then checks which text `showRefusal`
 * toasts.
 */
import { expect, test, vi } from 'vitest'
import { answered, showRefusal } from './answers'

const toast = vi.hoisted(() => vi.fn())
vi.mock('@/platform/dialogs', () => ({ toast, hideLoading: vi.fn() }))

test('a refusal without a reason is told in words all the same, in those of its place if it has some', async () => {
  const answer = await answered(Promise.resolve({ code: 99, msg: '', data: null }))
  expect(answer).toMatchObject({ code: 99, msg: '操作失败，请稍后再试' })
  showRefusal(answer)
  // The filled-in words equal `FAILED`, so the fallback replaces them; a real reason wins below.
  showRefusal(answer, '上传失败')
  showRefusal({ ...answer, msg: '不行' }, '上传失败')
  expect(toast.mock.calls).toEqual([['操作失败，请稍后再试'], ['上传失败'], ['不行']])
})
