/*
 * Checks what the store carries over a restart, with a map in place of the phone's storage. A test
 * fills the map through one instance of the store or directly, then loads a fresh instance, which
 * reads the map while its module loads.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { getStorage, setStorage } from '@/platform/storage'

/** The store as a new start of the app makes it. */
async function restart() {
  vi.resetModules()
  return import('./store')
}

const storage = vi.hoisted(() => new Map<string, string>())
vi.mock('@/platform/storage', () => ({
  getStorage: (key: string) => JSON.parse(storage.get(key) ?? '""') as unknown,
  setStorage: (key: string, value: unknown) => storage.set(key, JSON.stringify(value)),
}))

beforeEach(() => storage.clear())

test('what persists comes back after a restart, the rest with its defaults', async () => {
  const first = await restart()
  first.setStoreValue('token', 'abc')
  first.setStoreValue('groupId', 0)
  first.setStoreValue('cartNumber', 5)
  first.setStoreValue('msgArticleId', 9)
  expect(getStorage('lifeData')).toEqual({ token: 'abc', groupId: 0, cartNumber: 5 })
  expect(getStorage('token')).toBe('abc')
  const { store } = await restart()
  // The 0 was saved but counts as empty, 5 is skipped by name, and 9 never reached storage.
  expect(store).toMatchObject({ token: 'abc', groupId: '', cartNumber: 0, msgArticleId: '' })
  expect(store.user.needLogin).toBe(false)
})

test('a person has their name from the start, also without a network, and a guest has none', async () => {
  const first = await restart()
  first.setStoreValue('token', 'abc')
  first.saveusername({
    base: { id: 7, nick: '小满', avatarUrl: '/a.png', grade: 2, mobile: '136' },
  })
  const second = await restart()
  expect(second.store.user.username.base).toEqual({
    id: 0,
    nick: '小满',
    avatarUrl: '/a.png',
    grade: 2,
  })
  // The saved name stays in storage; without a token the next start ignores it.
  second.setStoreValue('token', '')
  expect((await restart()).store.user.username.base.nick).toBe('')
})

test('a damaged record gives the defaults', async () => {
  // A string's entries are its characters under '0', '1' and so on, names that the defaults lack,
  // so all are dropped.
  setStorage('lifeData', 'broken')
  const { store } = await restart()
  expect(store).toMatchObject({ token: '', sysconfigMap: { mallName: '' } })
})
