/*
 * Checks the storage that keeps short values in a small synchronous store and the rest in a big
 * asynchronous one behind a copy in memory. The tests run `createStorage` on stores made of Maps,
 * some of which refuse writes as a full phone does. A restart is played by building a second
 * storage over the same two stores and awaiting its `start`. Writes to the big store go on in the
 * background, so a test awaits `settled`, or polls, before it looks at what was stored.
 */
import { describe, expect, it, vi } from 'vitest'
import { createStorage, memoryStore, type BigStore } from './storage'

/**
 * `stored` is the live Map behind the store, so a test can see what a restart would find. `write`
 * is a mock so that its calls can be counted.
 */
function bigStore(start: [string, string][] = []) {
  const stored = new Map(start)
  const store: BigStore = {
    read: async () => [...stored],
    write: vi.fn(async (changed, removed) => {
      for (const [key, value] of changed) stored.set(key, value)
      for (const key of removed) stored.delete(key)
    }),
  }
  return { store, stored }
}

describe('storage', () => {
  it.each([
    ['text'],
    [''],
    [0],
    [false],
    [null],
    [[1, 'a']],
    [{ a: { b: 1 } }],
    ['{"a":1}'],
    ['12'],
  ])('gives back %j as it was', (value) => {
    const storage = createStorage(memoryStore(), bigStore().store)
    // The prefix "data-" alone sends the second key to the big store, however short its value is.
    for (const key of ['small', 'data-big']) {
      storage.setStorage(key, value)
      expect(storage.getStorage(key)).toEqual(value)
    }
    // Keys of the small store come first, then those of the copy in memory.
    expect(storage.storageKeys()).toEqual(['small', 'data-big'])
  })

  it('answers "" for what is missing, removed or set to nothing', () => {
    const storage = createStorage(memoryStore(), bigStore().store)
    for (const key of ['small', 'data-big']) {
      expect(storage.getStorage(key)).toBe('')
      storage.setStorage(key, 1)
      storage.removeStorage(key)
      expect(storage.getStorage(key)).toBe('')
      storage.setStorage(key, 1)
      // `JSON.stringify(undefined)` gives no text, so this set ends as a removal.
      storage.setStorage(key, undefined)
      expect(storage.getStorage(key)).toBe('')
    }
  })

  it('reads text that something else has written', () => {
    const small = memoryStore()
    small.setItem('plain', 'not {json')
    expect(createStorage(small, bigStore().store).getStorage('plain')).toBe('not {json')
  })

  it('keeps what the full small store has no room for, also over a restart', async () => {
    const [small, { store }] = [memoryStore(), bigStore()]
    const { setItem } = small
    const first = createStorage(small, store)
    await first.start()
    first.setStorage('typed', 'old')
    // From here the small store still holds "old" under `typed`, while "new" goes to the big one.
    // The copy in memory is asked first, so the newer value wins.
    small.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
    first.setStorage('typed', 'new')
    first.setStorage('more', 'words')
    expect(await first.settled()).toBe(true)

    const second = createStorage(small, store)
    small.setItem = setItem
    // This goes into the small store and marks the key as early, so `start` drops the older
    // "words" from the big store instead of loading it.
    second.setStorage('more', 'newest') // before the big values are read
    await second.start()
    expect([second.getStorage('typed'), second.getStorage('more')]).toEqual(['new', 'newest'])
    expect(second.storageKeys().toSorted()).toEqual(['more', 'typed'])
    // `typed` lies in both stores by now. A removal that missed one of them would bring it back in
    // `third`.
    for (const key of ['typed', 'more']) second.removeStorage(key)
    await second.settled()
    const third = createStorage(small, store)
    await third.start()
    expect(third.storageKeys()).toEqual([])
  })

  /** A small store for so many letters. */
  function tightStore(most: number) {
    const small = memoryStore()
    const { setItem } = small
    small.setItem = (key, value) => {
      const keys = Array.from({ length: small.length }, (_, at) => small.key(at)!)
      const others = keys.filter((name) => name !== key)
      // The old value of the key being set doesn't count, since it is replaced. Lengths include
      // the quotes that JSON adds.
      const used = others.reduce((sum, name) => sum + small.getItem(name)!.length, 0)
      if (used + value.length > most) throw new DOMException('full', 'QuotaExceededError')
      setItem(key, value)
    }
    return small
  }

  it('makes room for a login on a full phone, where the next start looks for it', async () => {
    const [small, { store, stored }] = [tightStore(100), bigStore()]
    const storage = createStorage(small, store)
    await storage.start()
    storage.setStorage('draft', 'x'.repeat(90))
    // The draft takes 92 of the 100 letters and the token needs 14, so it is refused at first. The
    // draft then moves to the big store, and the token returns to the small one.
    storage.setStorage('token', 'abcdefghijkl')
    // Making room takes several asynchronous steps that `setStorage` doesn't hand out a promise
    // for, hence the polling.
    await vi.waitFor(() => expect(small.getItem('token')).toBe('"abcdefghijkl"'))
    expect(storage.getStorage('draft')).toHaveLength(90)
    await storage.settled()
    expect([...stored.keys()]).toEqual(['draft'])
  })

  it.each([
    ['leaves', ['login', 'note', 'more']],
    ['brings', ['note', 'more', 'login']],
  ])(
    '%s a login where the next start looks for it, though all else is shorter',
    async (_, keys) => {
      const [small, { store }] = [tightStore(100), bigStore()]
      const storage = createStorage(small, store)
      // Reading a key before `start` marks it as one that the next start needs early, so it is
      // never picked to move out.
      storage.getStorage('login')
      await storage.start()
      const lengths: Record<string, number> = { login: 90, note: 40, more: 30 }
      // With quotes the texts take 92, 42 and 32 letters. When the login comes last, moving `note`
      // still leaves 32 + 92 = 124, over 100, so `more` has to move as well.
      for (const key of keys) storage.setStorage(key, 'x'.repeat(lengths[key]!))
      await vi.waitFor(() => expect(small.getItem('login')).toHaveLength(92))
      await storage.settled()
      const next = createStorage(small, store)
      // Read before `start`, so the value can come from the small store alone.
      expect(next.getStorage('login')).toHaveLength(90)
      await next.start()
      expect(keys.map((key) => next.getStorage<string>(key).length)).toEqual(
        keys.map((key) => lengths[key]),
      )
    },
  )

  it('lets go of copies where a phone has no room for words', async () => {
    const { store, stored } = bigStore()
    const { write } = store
    store.write = async (changed, removed) => {
      // Refuses new values while anything is stored, but lets pure removals through. The words
      // therefore fit once the copy of the document has been deleted.
      if (changed.length && stored.size) throw new DOMException('full', 'QuotaExceededError')
      return write(changed, removed)
    }
    const small = memoryStore()
    small.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
    const storage = createStorage(small, store)
    storage.setStorage('data-1', 'a document')
    await storage.settled()
    storage.setStorage('typed', 'words')
    expect(await storage.settled()).toBe(true)
    expect([...stored]).toEqual([['typed', '"words"']])
  })

  it('keeps big values between two starts, writing what changed together once', async () => {
    const { store, stored } = bigStore([
      ['data-1', '{"cells":1}'],
      ['data-2', '"gone soon"'],
    ])
    const storage = createStorage(memoryStore(), store)
    await storage.start()
    expect(storage.getStorage('data-1')).toEqual({ cells: 1 })
    storage.removeStorage('data-2')
    // The removal and these five sets happen without an await between them, so they share one
    // write, which takes the last count, 4.
    for (let count = 0; count < 5; count++) storage.setStorage('data-3', { count })
    await storage.settled()
    expect(store.write).toHaveBeenCalledTimes(1)
    expect(Object.fromEntries(stored)).toEqual({ 'data-1': '{"cells":1}', 'data-3': '{"count":4}' })
  })

  it('stores what changes in the very moment in which a write ends', async () => {
    // Each round lets the second set fall a few microtasks later, to hit the step in which the
    // first write finishes. A change there must start a new write, or it would stay in memory.
    for (let ticks = 1; ticks < 12; ticks++) {
      const { store, stored } = bigStore()
      const storage = createStorage(memoryStore(), store)
      storage.setStorage('data-1', 'old')
      for (let tick = 0; tick < ticks; tick++) await Promise.resolve()
      storage.setStorage('data-1', 'new')
      // A timer fires after all waiting microtasks, so both writes are through by then.
      await new Promise((done) => setTimeout(done))
      expect([ticks, stored.get('data-1')]).toEqual([ticks, '"new"'])
    }
  })

  it('tells how much it holds, in KB', () => {
    const storage = createStorage(memoryStore(), bigStore().store)
    // Two quotes make this 1024 letters and the next one 2048, together exactly 3 KB.
    storage.setStorage('small', 'x'.repeat(1022))
    storage.setStorage('data-big', 'x'.repeat(2046))
    expect(storage.storageSize()).toBe(3)
  })

  it('is not changed by what a reader does with a value', () => {
    const storage = createStorage(memoryStore(), bigStore().store)
    const value = { list: [1] }
    storage.setStorage('data-a', value)
    // The value was turned into text when it was set, and each read parses that text anew, so
    // neither push reaches the storage.
    value.list.push(2)
    const read = storage.getStorage<typeof value>('data-a')
    if (read) read.list.push(3)
    expect(storage.getStorage('data-a')).toEqual({ list: [1] })
  })
})

it('the app works in a window that refuses to store anything', async () => {
  const refuse = { get: () => fail(), configurable: true }
  const fail = () => {
    throw new DOMException('refused', 'SecurityError')
  }
  // With these getters the mere mention of either store throws, which is what the module has to
  // survive while it loads.
  Object.defineProperties(globalThis, { localStorage: refuse, sessionStorage: refuse })
  // The module chose its stores when it was first imported above, so it must be evaluated again to
  // meet the refusing getters.
  vi.resetModules()
  const { getStorage, setStorage, windowStore } = await import('./storage')
  setStorage('place', 7)
  windowStore.setItem('place', '8')
  // `getStorage` gives the number back with its type, while `windowStore` is a bare store of
  // strings.
  expect([getStorage('place'), windowStore.getItem('place')]).toEqual([7, '8'])
})
