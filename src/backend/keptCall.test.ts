/*
 * Runs the queue of kept changes against a map in place of the phone's storage and a `send` whose
 * outcome `code` sets: undefined rejects, a number answers. `start` loads the module anew while
 * the map stays, which plays a restart of the app. The tests then compare `arrived`, what got
 * through and in which order, with what the map still holds.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { ApiResponse } from './answers'

const phone = vi.hoisted(() => ({ storage: new Map<string, unknown>() }))
vi.mock('@/platform/storage', () => ({
  getStorage: (key: string) => phone.storage.get(key) ?? '',
  setStorage(key: string, value: unknown) {
    phone.storage.set(key, structuredClone(value))
  },
  removeStorage: (key: string) => phone.storage.delete(key),
  storageKeys: () => [...phone.storage.keys()],
}))
const toast = vi.hoisted(() => vi.fn())
vi.mock('@/platform/dialogs', () => ({ toast, $showModal: vi.fn() }))

let arrived: unknown[]
let code: number | undefined
const send = async (id: unknown, data: unknown): Promise<ApiResponse> => {
  // A plain Error is no fault of the app to `answered`, which turns it into code -1.
  if (code === undefined) throw new Error('offline')
  arrived.push([id, data])
  return { code, msg: '不行', data: null }
}
/** The app as it starts: nothing in memory, the phone's storage as it was. */
async function start() {
  vi.resetModules()
  return import('./keptCall')
}

beforeEach(() => {
  vi.useFakeTimers()
  phone.storage.clear()
  // Without a `uid` a call is sent directly and nothing is kept.
  phone.storage.set('uid', '7')
  arrived = []
  code = 0
  toast.mockClear()
})

test('what nobody answered is sent again at the next start, in order, and for its author only', async () => {
  const { keptCall } = await start()
  const comment = keptCall('comment', send)
  const title = keptCall('title', send, { isWhole: true })
  code = undefined
  // The second title removes the first from storage and takes over its caller, so all four calls
  // still get their -1.
  const answers = [comment(1, '甲'), title(1, '旧'), comment(1, '乙'), title(1, '新')]
  expect((await Promise.all(answers)).map((answer) => answer.code)).toEqual([-1, -1, -1, -1])
  expect([title.waiting(1), title.waiting(2)]).toEqual(['新', undefined])

  code = 0
  phone.storage.set('uid', '8')
  const next = await start()
  // Runs only when a kept change has no sender yet, so not while user 8 is signed in.
  next.loadKeptCalls(async () => {
    next.keptCall('comment', send)
    next.keptCall('title', send)
  })
  await next.sendKept()
  expect(arrived).toEqual([])
  phone.storage.set('uid', '7')
  await next.sendKept()
  expect(arrived).toEqual([
    [1, '甲'],
    [1, '乙'],
    [1, '新'],
  ])
  expect([...phone.storage.keys()]).toEqual(['uid'])
})

test('what waits keeps its order when the clock of the phone is set back', async () => {
  code = undefined
  const before = await start()
  await before.keptCall('comment', send)(1, '旧')
  // If the first change was stamped T, the clock now says T - 3,600,000; `keep` takes last + 1
  // instead, so the second gets T + 1 and sorts behind.
  vi.setSystemTime(Date.now() - 3_600_000)
  const after = await start()
  await after.keptCall('comment', send)(1, '新')
  code = 0
  const next = await start()
  next.keptCall('comment', send)
  await next.sendKept()
  expect(arrived).toEqual([
    [1, '旧'],
    [1, '新'],
  ])
})

test('a change that a busy server puts off still goes before the later ones', async () => {
  const { keptCall } = await start()
  let isBusy = true
  const comment = keptCall('comment', async (id, data) => {
    // A 429 ends the run: going on would let '新' arrive before '旧'.
    const answer = isBusy ? { code: 429, msg: '', data: null } : await send(id, data)
    isBusy = false
    return answer
  })
  await Promise.all([comment(1, '旧'), comment(1, '新')])
  await vi.advanceTimersByTimeAsync(15_000)
  expect(arrived).toEqual([
    [1, '旧'],
    [1, '新'],
  ])
})

test('a server that is away is asked again; what it refuses is told once and not kept', async () => {
  const { keptCall } = await start()
  const call = keptCall('comment', send)
  code = undefined
  await call(1, '甲')
  code = 400
  // The caller already had its -1, so nobody awaits the 400 that this retry brings, and it is
  // toasted.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(arrived).toEqual([[1, '甲']])
  expect(toast).toHaveBeenCalledWith('不行')
  expect(phone.storage.size).toBe(1)
  // One change that the server falls over, or has no time for, is kept and doesn't hold up the next.
  for (const busy of [500, 429]) {
    code = busy
    expect((await call(1, '乙')).code).toBe(busy)
    expect(call.waiting(1)).toBe('乙')
    code = 0
    // This run sends the waiting '乙' before '丙', which leaves only `uid` in storage.
    expect((await call(2, '丙')).code).toBe(0)
    expect(phone.storage.size).toBe(1)
  }
})

test('a change that the app itself falls over holds up no other', async () => {
  const { keptCall } = await start()
  const said = vi.spyOn(console, 'warn').mockReturnValue()
  // A TypeError becomes 500, which keeps the change but lets the run go on; a -1 would have
  // stopped it before the comment.
  const broken = keptCall('broken', () => Promise.reject(new TypeError('not a function')))
  const comment = keptCall('comment', send)
  const answers = await Promise.all([broken(1, '甲'), comment(1, '乙')])
  expect(answers.map((answer) => answer.code)).toEqual([500, 0])
  expect(broken.waiting(1)).toBe('甲')
  said.mockRestore()
})
