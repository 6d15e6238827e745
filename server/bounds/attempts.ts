import { sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'

const LONGEST_WAIT = 15 * 60_000
const FORGET_AFTER = 60 * 60_000

interface Attempt {
  count: number
  until: number
}

function attemptOf(db: Db, name: string): Attempt | undefined {
  sql(db, 'DELETE FROM attempt WHERE until < ?').run(Date.now() - FORGET_AFTER)
  return sql<Attempt>(db, 'SELECT count, until FROM attempt WHERE name = ?').get(name)
}

const keep = (db: Db, name: string, count: number, until: number) =>
  sql(db, 'INSERT OR REPLACE INTO attempt (name, count, until) VALUES (?, ?, ?)').run(
    name,
    count,
    until,
  )

const tooMany = (wait: number) =>
  new Refusal(429, `尝试次数过多，请在${Math.ceil(wait / 1000)}秒后再试`)

/** How long the next try has to wait after so many. */
const waitAfter = (count: number, free: number) =>
  count < free ? 0 : Math.min(5000 * 2 ** (count - free), LONGEST_WAIT)

/**
 * Slows down who guesses: beyond the free tries each one must wait twice as long as the one before.
 * Call it before the check itself, so that tries made at the same moment count too.
 */
export function countAttempt(db: Db, name: string, free = 5): void {
  const now = Date.now()
  const { count, until } = attemptOf(db, name) ?? { count: 0, until: 0 }
  // Nobody waits for longer than that: the clock was set back meanwhile.
  if (until > now && until - now <= waitAfter(count, free)) throw tooMany(until - now)
  keep(db, name, count + 1, now + waitAfter(count + 1, free))
}

/** After a success the count starts anew. */
export function forgetAttempts(db: Db, name: string): void {
  sql(db, 'DELETE FROM attempt WHERE name = ?').run(name)
}

/** How often something may happen: so many times at once, then one more each so many milliseconds. */
export interface Pace {
  atOnce: number
  every: number
}

/** The wait until this turn, 0 for "now", and the mark to keep once it is taken. The first mark is 0. */
export function nextTurn({ atOnce, every }: Pace, mark: number, now: number) {
  const next = Math.max(mark, now) + every
  return { wait: Math.max(0, next - now - atOnce * every), next }
}

/** Refuses what comes faster than the pace, for things that many behind one address may do. */
export function keepPace(db: Db, name: string, pace: Pace): void {
  const now = Date.now()
  const mark = attemptOf(db, name)?.until ?? 0
  // No turn that was taken is later than all at once: the clock was set back meanwhile.
  const isLeft = mark - now > pace.atOnce * pace.every
  const { wait, next } = nextTurn(pace, isLeft ? 0 : mark, now)
  if (wait) throw tooMany(wait)
  keep(db, name, 0, next)
}

/** As `keepPace`; the result gives the turn back. */
export function lendTurn(db: Db, name: string, pace: Pace): () => void {
  keepPace(db, name, pace)
  return () =>
    void sql(db, 'UPDATE attempt SET until = until - ? WHERE name = ?').run(pace.every, name)
}

const GUESSES: Pace = { atOnce: 30, every: 10_000 }

/**
 * Counts a guess at somebody's password or code. It makes the address wait that guesses, right or wrong;
 * the owner's phone elsewhere doesn't notice. Trying one password on many accounts is slowed down too, but
 * `isKnown` accounts keep their own share of an address, whatever else is guessed there.
 * The result is to be called when the guess was right.
 */
export function countGuess(
  db: Db,
  address: string,
  target: string,
  { free = 5, isKnown = false } = {},
): () => void {
  const all = `guess:${address}`
  countAttempt(db, `${all}:${target}`, free)
  const giveBack = isKnown ? undefined : lendTurn(db, all, GUESSES)
  return () => {
    forgetGuesses(db, address, target)
    giveBack?.()
  }
}

export const forgetGuesses = (db: Db, address: string, target: string) =>
  forgetAttempts(db, `guess:${address}:${target}`)
