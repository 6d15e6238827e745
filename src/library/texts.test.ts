import { beforeEach, expect, test, vi } from 'vitest'
import type { ApiResponse } from '@/backend/answers'

const answers = new Map<number, ApiResponse<unknown>>()
const taken: number[] = []
let isOnline = true
vi.mock('@/backend/operations', async (load) => ({
  ...(await load<object>()),
  virtualTraderDetail: (_: string, id: number) =>
    isOnline ? Promise.resolve(answers.get(id)) : Promise.reject(new Error('offline')),
  // Buying puts the text where the refusal was, so the second request that takeFree makes through
  // readAhead succeeds.
  virtualTraderBuy: (_: string, id: number) => {
    taken.push(id)
    answers.set(id, text(id))
    return Promise.resolve({ code: 0, msg: '', data: null })
  },
}))

/** What the phone keeps between two starts. */
const phone = vi.hoisted(() => new Map<string, unknown>())
vi.mock('@/platform/cache', () => ({
  saveTempStorageData: (key: string, value: unknown) => phone.set(key, value),
  getTempStorageData: (key: string) => phone.get(key) ?? null,
}))

const text = (id: number) => ({ code: 0, msg: '', data: { content: `正文${id}` } })
const refusal = (price: number) => ({ code: 20030, msg: '需要购买', data: price })
/**
 * The timer fires after the pending promise callbacks, so keepTexts, which openText doesn't wait
 * for, has saved by then.
 */
const settled = () => new Promise((done) => setTimeout(done))

/** The app as it starts again: what was read ahead is gone, the phone's copies are not. */
async function start() {
  // The texts read ahead live in a map of the module itself, so only a fresh import empties it.
  vi.resetModules()
  const { openText } = await import('./texts')
  return openText
}

beforeEach(() => {
  isOnline = true
  taken.length = 0
  answers.clear()
  phone.clear()
})

test('the open chapter and the next are there without a network, and no others', async () => {
  for (const id of [1, 2, 3]) answers.set(id, text(id))
  await (
    await start()
  )('book', 1, 2)
  await settled()
  isOnline = false
  const openText = await start()
  expect(await openText('book', 1)).toEqual({ html: '正文1' })
  await settled()
  // Chapter 3 was neither opened nor named as next, so no copy of it was kept and the failed
  // request shows.
  expect(await openText('book', 3)).toMatchObject({ refusal: { code: -1 } })
})

test('a free chapter is taken when it is opened, not when it is read ahead', async () => {
  for (const id of [1, 2]) answers.set(id, refusal(0))
  answers.set(3, refusal(18))
  const openText = await start()
  expect(await openText('book', 1, 2)).toEqual({ html: '正文1' })
  await settled()
  // Chapter 2 was read ahead at price 0 too, but only takeFree buys, and openText calls it just
  // for the chapter being opened.
  expect(taken).toEqual([1])
  expect(await openText('book', 3)).toMatchObject({ refusal: { data: 18 } })
  expect(taken).toEqual([1])
})

test('the line of a lesson is found among all that are sold', async () => {
  // The ids 70 and 17 both contain a 7, so a match on part of an id would pick the wrong line.
  const lines = [70, 7, 17].map((id) => ({ id, name: `课${id}`, goodsId: id * 10, isFree: false }))
  const answer = { code: 0, msg: '', data: { result: lines } }
  const asked: string[] = []
  vi.stubGlobal('fetch', (url: string, { body }: RequestInit) => {
    asked.push(`${url.split('/').slice(-2).join('/')}?${String(body as URLSearchParams)}`)
    return Promise.resolve(Response.json(answer))
  })
  const { soldAs } = await import('./texts')
  expect(await soldAs('7')).toMatchObject({ id: 7, goodsId: 70 })
  expect(await soldAs(1)).toBeUndefined()
  // The lookahead fails if the query has a parameter `id`: the whole list must be asked for, and
  // the line found here.
  expect(asked[0]).toMatch(/^virtualTrader\/list\?(?!.*\bid=)/)
})
