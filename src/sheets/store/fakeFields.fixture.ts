/*
 * Plays a clock, a keeper and a back end for fields in memory. A request waits on the clock for
 * its way there, works on the shared `cells`, and waits again for the way back, so it moves on
 * while a test runs `pass`. The `journey` asked at each request decides the delays, losses,
 * repeats and refusals.
 */
import type { ApiResponse } from '@/backend/answers'
import type { Clock, Keeper } from './cellWriter'
import type { BatchField, FieldBackend } from './fieldBackend'

/** Time that passes only when a test says so. */
export function fakeClock() {
  let now = 0
  let timers: { at: number; run: () => void }[] = []
  const after: Clock['after'] = (milliseconds, run) => {
    const timer = { at: now + milliseconds, run }
    timers.push(timer)
    return () => void (timers = timers.filter((other) => other !== timer))
  }
  const clock: Clock = { now: () => now, after, retry: after }
  const settle = () => new Promise<void>((done) => setImmediate(done))
  return {
    ...clock,
    // Runs the timers due by the end in order of time, with those that they set themselves if
    // still due. `pass(20)` thus sees a default request through, 10 there and 10 back. `settle`
    // after each run lets waiting promises go on and set timers before the next is picked.
    async pass(milliseconds: number) {
      const end = now + milliseconds
      await settle()
      for (;;) {
        // Of timers due at the same time, `<=` keeps the one set first.
        const next = timers.reduce<(typeof timers)[number] | undefined>(
          (first, timer) => (first && first.at <= timer.at ? first : timer),
          undefined,
        )
        if (!next || next.at > end) break
        now = next.at
        timers = timers.filter((timer) => timer !== next)
        next.run()
        await settle()
      }
      now = end
    },
  }
}

export type FakeClock = ReturnType<typeof fakeClock>

export function fakeKeeper(): Keeper & { values: Map<string, string> } {
  const values = new Map<string, string>()
  return {
    values,
    get: (key) => JSON.parse(values.get(key) ?? '""') as unknown,
    set: (key, value) => void values.set(key, JSON.stringify(value)),
    remove: (key) => void values.delete(key),
    keys: () => [...values.keys()],
  }
}

interface Stored {
  k: string
  content: string
  version: number
  uidLast: number
  dateUpdate: string
}

/** What happens to one request on its way: its delays, and whether it or its answer gets lost. */
export interface Journey {
  there: number
  back: number
  lost?: 'request' | 'answer'
  twice?: boolean
  /** With that code, or as something that may not be. */
  refused?: boolean | number
}

/** A back end as it is at its worst: slow, deaf, refusing, answering late. */
export function fakeFields(clock: FakeClock) {
  const cells = new Map<string, Stored>()
  const writes: { uid: string; k: string; text: string }[] = []
  const ok = (data: unknown): ApiResponse => ({ code: 0, msg: 'success', data })
  const copy = (stored: Stored) => ({ ...stored })

  function write(uid: string, k: string, content: string): Stored {
    const version = (cells.get(k)?.version ?? 0) + 1
    // Dates are compared as text in `changed`, so they are padded to equal length: 90 as
    // `000000090` sorts before 100.
    const at = String(Math.floor(clock.now())).padStart(9, '0')
    const stored = { k, content, version, uidLast: Number(uid), dateUpdate: at }
    cells.set(k, stored)
    return copy(stored)
  }

  /** The back end as one user reaches it. */
  function as(uid: string, journey: () => Journey = () => ({ there: 10, back: 10 })): FieldBackend {
    const call = (work: () => ApiResponse) =>
      new Promise<ApiResponse>((answer, fail) => {
        const { there, back, lost, twice, refused } = journey()
        clock.after(there, () => {
          // Refused before `work`, so nothing is stored; `true` becomes code 1.
          if (refused)
            return clock.after(back, () =>
              answer({ code: Number(refused), msg: '不可以', data: null }),
            )
          const result = lost === 'request' ? undefined : work()
          // The second run finds what the first one left: after a `set` that raised version 1 to
          // 2, the repeat with 1 is refused, yet the answer is the first run's.
          if (twice) work()
          clock.after(back, () => (lost ? fail(new Error('no answer')) : answer(result!)))
        })
      })
    return {
      all: () => call(() => ok({ extFields: [...cells.values()].map(copy) })),
      changed: (since = '') =>
        call(() => {
          // `>=` brings cells of that very moment again, rather than missing a second write in the
          // same millisecond.
          const changed = [...cells.values()].filter((cell) => cell.dateUpdate >= since)
          return changed.length ? ok(changed.map(copy)) : { code: 700, msg: '暂无数据', data: null }
        }),
      set: (k, content, version) =>
        call(() => {
          const stored = cells.get(k)
          if (stored && stored.version !== version) {
            return { code: 30000, msg: '其他人已修改', data: copy(stored) }
          }
          writes.push({ uid, k, text: (JSON.parse(content) as { data: string }).data })
          return ok(write(uid, k, content))
        }),
      create: (fields: readonly BatchField[]) =>
        call(() => {
          // A field without a version takes the one stored now and is therefore never stale; with
          // one, it must match. One stale field stops the whole batch before anything is written.
          const isStale = ({ k, version = cells.get(k)?.version }: BatchField) =>
            cells.has(k) && cells.get(k)!.version !== version
          if (fields.some(isStale)) return { code: 30000, msg: '其他人已修改', data: null }
          for (const { k, content } of fields) if (content) write(uid, k, JSON.stringify(content))
          return ok(null)
        }),
    }
  }

  return { as, cells, writes }
}
