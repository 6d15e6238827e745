/*
 * Checks when the phone's copy stands in for the back end. The first case follows one name through
 * silence, a good answer, failures and a refusal, so its steps depend on their order. The second
 * lets several pages share one stored copy of the cells while each remembers its own reading.
 */
import { expect, it, vi } from 'vitest'
import type { ApiResponse } from '@/backend/answers'
import type { FieldBackend } from '@/sheets/store/fieldBackend'
import { heardOrKept, keptFields } from './phoneCopy'

// Node has no IndexedDB; the copy in memory is enough here.
vi.spyOn(console, 'error').mockReturnValue()

const ok = (data: string): ApiResponse<string> => ({ code: 0, msg: 'success', data })
const silence = () => Promise.reject<ApiResponse<string>>(new Error('no answer'))
/**
 * Only the patience of 5 ms ends the wait for this one, and only because a copy is already stored.
 */
const never = () => new Promise<ApiResponse<string>>(() => {})
const portal = () => Promise.resolve('<html>' as unknown as ApiResponse<string>)
const fallen = async () => ({ code: 500, msg: '服务器出错，请稍后再试', data: '' })

it('shows the last good answer while nobody answers, and never after a refusal', async () => {
  const first = await heardOrKept('doc', silence())
  expect([first.isKept, first.answer.code]).toEqual([false, -1])

  await heardOrKept('doc', Promise.resolve(ok('old')))
  for (const call of [silence, never, portal, fallen]) {
    const { answer, isKept } = await heardOrKept('doc', call(), 5)
    expect([answer, isKept]).toEqual([ok('old'), true])
  }
  const closed = { code: 50000, msg: '无权限', data: '' }
  // The refusal also removes the copy, so the silence that follows finds nothing to show.
  expect((await heardOrKept('doc', Promise.resolve(closed))).answer).toBe(closed)
  expect((await heardOrKept('doc', silence())).isKept).toBe(false)
})

it('the copy of the cells goes on only with what a page has taken in', async () => {
  vi.useFakeTimers()
  /** A page that hears of this version of a cell after so many ms. */
  const page = (version: number, delay = 0) => {
    const answer = { code: 0, msg: '', data: { extFields: [{ k: 'a', version }] } }
    const all = () => new Promise<ApiResponse>((done) => setTimeout(() => done(answer), delay))
    const copy = keptFields({ all } as FieldBackend, 'cells')
    return async () => {
      const reading = copy.backend.all()
      // Exactly the default patience: an answer due at 0 ms wins, one due at 2000 ms loses to the
      // copy.
      await vi.advanceTimersByTimeAsync(1500)
      const { data } = (await reading) as ApiResponse<{ before: unknown; extFields: unknown }>
      return { ...data, isKept: copy.isKept }
    }
  }
  const [old, fresh] = [1, 2].map((version) => [{ k: 'a', version }])
  await page(1)()
  const slow = page(2, 2000)
  expect(await slow()).toMatchObject({ before: old, extFields: [], isKept: true })
  // The late answer arrives now and is held for this page's next reading, while the stored copy
  // stays at version 1. That next reading times out again and takes version 2 from what was held.
  await vi.advanceTimersByTimeAsync(2000)
  // Whoever opens the document now still learns what became of the old text.
  expect(await page(2)()).toMatchObject({ before: old, extFields: fresh, isKept: false })
  // What came too late is for the next reading.
  expect(await slow()).toMatchObject({ extFields: fresh, isKept: false })
  vi.useRealTimers()
})
