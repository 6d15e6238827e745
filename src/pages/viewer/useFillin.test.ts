/*
 * Plays out a submission that is stored although its response never arrives, then a reload, a
 * second submission and one more visit. The mocked `http` keeps sheets in a map under their
 * `once`, so sending again under the same name replaces a sheet instead of adding one.
 */
import { expect, test, vi } from 'vitest'
import { setStoreValue } from '@/session/store'
import { useFillin } from './useFillin'

const question = { id: 'q', type: 'text', title: '想说', required: true, options: [] }

/** The back end has one sheet of this person, whose arrival the phone never heard of. */
const sheets = vi.hoisted(() => new Map<string, string>())

vi.mock('@/platform/dialogs', () => ({
  $showModal: () => Promise.resolve(),
  toast() {},
  whileLoading: (work: Promise<unknown>) => work,
}))
vi.mock('@/platform/pages', () => ({ useWaysOn: () => ({ goBack() {} }) }))
vi.mock('@/platform/http', () => ({
  async http(url: string, { form = {} }: { form?: Record<string, string> }) {
    await Promise.resolve()
    if (url.endsWith('/yuyue/info')) {
      const content = JSON.stringify({ title: '问卷', questions: [question] })
      return { data: { code: 0, data: { info: { content } } } }
    }
    // Code 0 says that this person has a sheet already, 700 that there is none.
    if (url.endsWith('/yuyue/join/list')) return { data: { code: sheets.size ? 0 : 700 } }
    const isFirst = !sheets.size
    sheets.set(form.once!, form.extJsonStr!)
    if (isFirst) throw new Error('no answer')
    return { data: { code: 0 } }
  },
}))

test('answers whose arrival got lost can still grow, also after a reload', async () => {
  setStoreValue('token', 'token')
  setStoreValue('uid', '7')
  const first = useFillin()
  await first.open('5')
  first.answers.value = { q: '一句' }
  await first.submit()
  first.answers.value = { q: '一句，再一句' }
  // The watcher that keeps the answers runs in a microtask, so it needs this turn before another
  // `useFillin` reads them.
  await Promise.resolve()

  const again = useFillin()
  await again.open('5')
  expect([again.isDone.value, again.answers.value]).toEqual([false, { q: '一句，再一句' }])
  await again.submit()
  expect([...sheets.values()]).toEqual([JSON.stringify({ q: '一句，再一句' })])

  const last = useFillin()
  await last.open('5')
  expect(last.isDone.value).toBe(true)
})
