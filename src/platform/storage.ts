import { createStore, entries, promisifyRequest, type UseStore } from 'idb-keyval'

// The cell cache of documents outgrows localStorage. Its keys begin so, and lie in IndexedDB behind
// a copy in memory, so that reading stays synchronous. So does whatever has no room in localStorage: what
// was typed without a network on a full phone is there after a reload.
const BIG = 'data-'
/** What is shorter belongs into localStorage. */
const SHORT = 10_000
const isBig = (key: string) => key.startsWith(BIG)

type Small = Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'key' | 'length'>

/** Where the big values stay between two starts. */
export interface BigStore {
  read(): Promise<[string, string][]>
  write(changed: [string, string][], removed: string[]): Promise<void>
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text) as unknown
  } catch {
    return text // written by something else: the text itself
  }
}

/** Synchronous storage whose values keep their type. On a full phone it takes them all the same. */
export function createStorage(small: Small, big: BigStore) {
  const copy = new Map<string, string>()
  const pending = new Set<string>()
  /** Keys set or removed before the big values were read: what those hold under the same name is older. */
  let early: Set<string> | undefined = new Set()
  /** What is read before the big values are, as a login is: the next start looks for it in the small store, too. */
  const readFirst = new Set<string>()
  let writing: Promise<boolean> | undefined
  let making: Promise<void> | undefined

  const write = (keys: string[]) =>
    big.write(
      keys.filter((key) => copy.has(key)).map((key) => [key, copy.get(key)!]),
      keys.filter((key) => !copy.has(key)),
    )

  /** What was typed comes first: on a phone without any room the copies of documents go for it. */
  async function writeWords(keys: string[]) {
    try {
      await write(keys)
    } catch (error) {
      if ((error as Error | null)?.name !== 'QuotaExceededError') throw error
      const copies = [...copy.keys()].filter(isBig)
      for (const key of copies) copy.delete(key)
      await write(copies)
      await write(keys)
    }
  }

  /** False when some values stay in memory only; they are tried again with the next ones. */
  async function writeBig() {
    let keys: string[] = []
    try {
      while (pending.size) {
        await Promise.resolve() // changes made together are written together
        keys = [...pending]
        pending.clear()
        const words = keys.filter((key) => !isBig(key))
        if (words.length) await writeWords(words)
        if (words.length < keys.length) await write(keys.filter(isBig))
      }
      return true
    } catch (error) {
      console.error('big values were not stored', error)
      for (const key of keys) pending.add(key)
      return false
    } finally {
      writing = undefined // in the same moment: what changes next begins anew
    }
  }

  function changed(key: string) {
    pending.add(key)
    writing ??= writeBig()
  }

  /**
   * The longest value of a full small store moves to the big ones, and leaves once it is safe there: as many of them
   * as a login needs. Then short ones return.
   */
  async function makeRoom() {
    const keys = Array.from({ length: small.length }, (_, index) => small.key(index) ?? '')
    const [longest] = keys
      .filter((key) => !copy.has(key) && !readFirst.has(key))
      .map((key) => ({ key, text: small.getItem(key) ?? '' }))
      .sort((one, other) => other.text.length - one.text.length)
    if (!longest) return
    const { key, text } = longest
    copy.set(key, text)
    changed(key)
    if (!(await writing) || copy.get(key) !== text) return
    small.removeItem(key)
    const waiting = [...copy].filter(([name]) => !isBig(name) && name !== key)
    const isIn = ([name, value]: [string, string]) => !readFirst.has(name) || putSmall(name, value)
    if (!waiting.every(isIn)) return makeRoom()
    for (const [name, value] of waiting) if (value.length < SHORT) putSmall(name, value)
  }

  /** False when it has no room there. */
  function putSmall(key: string, text: string) {
    try {
      small.setItem(key, text)
    } catch {
      return false
    }
    early?.add(key)
    if (copy.delete(key)) changed(key)
    return true
  }

  return {
    /** Reads the big values; resolves when `getStorage` knows them. */
    async start() {
      const stored = await big.read().catch((error: unknown) => {
        console.error('big values were not read', error)
        return []
      })
      for (const [key, value] of stored) {
        if (early?.has(key)) changed(key)
        else if (!copy.has(key)) copy.set(key, value)
      }
      early = undefined
    },
    /** Resolves when the big values lie where the next start finds them; false when they don't. */
    settled: () => writing ?? Promise.resolve(!pending.size),

    getStorage<T = unknown>(key: string): T | '' {
      if (early) readFirst.add(key)
      const text = copy.get(key) ?? (isBig(key) ? undefined : small.getItem(key))
      return typeof text === 'string' ? (parse(text) as T) : ''
    },

    setStorage(key: string, value: unknown) {
      const text = JSON.stringify(value) as string | undefined
      if (text === undefined) return this.removeStorage(key)
      if (!isBig(key) && putSmall(key, text)) return
      if (copy.get(key) === text) return
      copy.set(key, text)
      changed(key)
      if (!isBig(key)) making ??= makeRoom().finally(() => (making = undefined))
    },

    removeStorage(key: string) {
      if (!isBig(key)) {
        small.removeItem(key)
        early?.add(key)
      }
      if (copy.delete(key)) changed(key)
    },

    storageKeys(): string[] {
      const keys = Array.from({ length: small.length }, (_, index) => small.key(index) ?? '')
      return [...new Set([...keys, ...copy.keys()])]
    },

    storageSize(): number {
      const texts = this.storageKeys().map((key) => copy.get(key) ?? small.getItem(key) ?? '')
      return Math.ceil(texts.reduce((sum, text) => sum + text.length, 0) / 1024)
    },
  }
}

function browserStore(name: 'localStorage' | 'sessionStorage'): Small {
  try {
    return globalThis[name] ?? memoryStore()
  } catch {
    return memoryStore() // private windows of some phones refuse: the app works until it is closed
  }
}

/** A stand-in for localStorage that forgets. */
export function memoryStore(): Small {
  const values = new Map<string, string>()
  return {
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
    key: (index) => [...values.keys()][index] ?? null,
    get length() {
      return values.size
    },
  }
}

let database: UseStore | undefined
/**
 * Nothing may stay open behind a page that closes: Safari would never end it, and the app would wait for it, white,
 * at every start.
 */
const inDatabase: UseStore = (mode, run) => {
  database ??= createStore('moravel', 'big')
  return database(mode, (store) => {
    const done = run(store)
    store.transaction.commit()
    return done
  })
}

const storage = createStorage(browserStore('localStorage'), {
  read: () => entries<string, string>(inDatabase),
  write: (changed, removed) =>
    inDatabase('readwrite', (store) => {
      for (const [key, value] of changed) store.put(value, key)
      for (const key of removed) store.delete(key)
      return promisifyRequest(store.transaction)
    }),
})

/** What a window keeps over a reload, and no other window sees. */
export const windowStore = browserStore('sessionStorage')

export const startStorage = () => storage.start()

/** The stored value with its type, or "" when there is none. */
export const getStorage = <T = unknown>(key: string): T | '' => storage.getStorage<T>(key)
export const setStorage = (key: string, value: unknown): void => storage.setStorage(key, value)
export const removeStorage = (key: string): void => storage.removeStorage(key)
export const storageKeys = (): string[] => storage.storageKeys()
/** Whether everything set before survives a restart; small values do at once. */
export const storageSettled = (): Promise<boolean> => storage.settled()
/** How much is stored, in KB. */
export const storageSize = (): number => storage.storageSize()
