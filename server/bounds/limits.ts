import type { Server, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'
import { setImmediate as othersTurn, setTimeout as pause } from 'node:timers/promises'
import type { Context, MiddlewareHandler } from 'hono'
import { oneByOne } from '../../src/text/oneByOne.ts'
import { bytesOf, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { addressOf, callerOf, isProxy } from './origin.ts'
import { othersTaken } from './unsent.ts'

/** An office behind one address needs far less; bench runs ask for more. */
const REQUESTS_A_SECOND = 200
const REQUESTS_AT_ONCE = 5000
/** A school's phones open the app at once, each with six. */
const SOCKETS = 1000
/** A proxy speaks for many, and so does whoever tries this server on its own machine. */
const SOCKETS_OF_PROXY = 10_000

/** How long somebody may stay connected without a word. */
export const SILENCE = 15_000

/**
 * How many milliseconds each address is ahead of its share: all that it takes adds some, and time takes them back. By
 * `performance.now`, since the clock may be set back.
 */
function countShares() {
  const ends = new Map<string, number>()
  return {
    ahead: (address: string) => (ends.get(address) ?? 0) - performance.now(),
    add(address: string, cost: number, since = performance.now()): void {
      if (ends.size > 10_000) for (const [one, end] of ends) if (end < since) ends.delete(one)
      ends.set(address, Math.max(ends.get(address) ?? 0, since) + cost)
    },
  }
}

/** Counts what each address has open here; false when it has its share already. */
function sharePlaces() {
  const open = new Map<string, number>()
  return (address: string, place: { once(event: 'close', then: () => void): unknown }): boolean => {
    const count = (open.get(address) ?? 0) + 1
    if (count > (isProxy(address) ? SOCKETS_OF_PROXY : SOCKETS)) return false
    open.set(address, count)
    place.once('close', () => {
      const left = open.get(address)! - 1
      if (left) open.set(address, left)
      else open.delete(address)
    })
    return true
  }
}

/** For answers and web sockets by who asks: behind a proxy nobody takes all of its sockets. */
export const takePlace = sharePlaces()

/** Makes an address wait that asks faster than people do, so that all others are still answered. */
export function slowDown(): MiddlewareHandler {
  const every = 1000 / (Number(process.env.REQUESTS_A_SECOND) || REQUESTS_A_SECOND)
  const requests = countShares()
  return async (c, next) => {
    const address = addressOf(c)
    const { outgoing } = (c.env ?? {}) as { outgoing?: ServerResponse }
    if (outgoing && !takePlace(address, outgoing)) throw new Refusal(429, '请求太多，请稍后再试')
    requests.add(address, every)
    const wait = requests.ahead(address) - REQUESTS_AT_ONCE * every
    if (wait > 0) await pause(wait)
    await next()
  }
}

const MB = 1024 * 1024
/** A few words always come through, and hardly anybody writes more than this at once. */
const [SHORT, LARGE] = [1000, MB]
/** All that people write; films are longer. */
export const LONGEST_FORM = 20 * MB
/** Two films at once, or the pictures of a whole class; forms have some room beside them. */
const [ROOM, BESIDE] = [400 * MB, 100 * MB]

/** Of what a call sends; whoever doesn't say how much it is may send anything. */
const sizeOf = ({ req }: Context) =>
  Number(req.header('content-length') ?? (req.header('transfer-encoding') ? ROOM : 0))

/**
 * Lets an address send only so much at once; the rest of it waits outside. All that is on its way lies in this
 * process's memory, also what a stranger begins to send and never ends.
 */
export function shareMemory(): MiddlewareHandler {
  const taken = new Map<string, number>()
  return async (c, next) => {
    const size = Math.min(sizeOf(c), ROOM)
    const address = addressOf(c)
    if (size > SHORT) await disk.wait(address, size)
    if (!(size > LARGE) || isProxy(address)) return next()
    const rest = () => taken.get(address) ?? 0
    const room = size > LONGEST_FORM ? ROOM : ROOM + BESIDE
    while (rest() + size > room) await pause(100)
    taken.set(address, rest() + size)
    try {
      await next()
    } finally {
      const left = rest() - size
      if (left) taken.set(address, left)
      else taken.delete(address)
    }
  }
}

/** Milliseconds for which an address may hold the one thread of this server at once: what a page asks for. */
const HELD_AT_ONCE = 100
/** From then on it rests for half of what each call took, and others are heard meanwhile. */
const RESTS = 0.5
/** What reading a call and sending its answer take beside its work. */
const BESIDE_WORK = 1

/**
 * Runs what keeps everybody else waiting. An address that has held the server for long goes on with a part of
 * the time, so that many costly searches at once slow down who sends them, and nobody else.
 */
export function shareThread() {
  const held = countShares()
  const waitOf = (address: string) => held.ahead(address) - HELD_AT_ONCE * RESTS

  /** Calls of one address run one after the other. */
  const start = <T>(address: string, work: () => T) =>
    oneByOne(`thread|${address}`, async () => {
      for (let wait = waitOf(address); wait > 0; wait = waitOf(address)) {
        await pause(wait)
        await othersTurn() // timers that end one after the other let nobody else in
      }
      await othersTaken(address)
      const begin = performance.now()
      try {
        return { answer: work() }
      } finally {
        const took = performance.now() - begin + BESIDE_WORK
        held.add(address, took * (1 + RESTS), begin)
      }
    })

  return async function take<T>(address: string, work: () => T): Promise<Awaited<T>> {
    if (isProxy(address)) return await work()
    const { answer } = await start(address, work)
    return await answer // while it waits for something itself, others get their turn
  }
}

/** For all that strangers may ask of this process. */
export const inTurn = shareThread()

/** Milliseconds of one turn. */
const PIECE = 50

/**
 * Does the same with each of many rows, like making of it what its reader gets. Where that takes long, others have
 * their turns in between: rows can be written so that they cost much more than their length.
 */
export async function inPieces<Row, Shown>(
  address: string,
  rows: readonly Row[],
  show: (row: Row) => Shown,
): Promise<Shown[]> {
  const shown: Shown[] = []
  const go = () => {
    const end = performance.now() + PIECE
    while (shown.length < rows.length && performance.now() < end)
      shown.push(show(rows[shown.length]!))
  }
  go()
  while (shown.length < rows.length) {
    await othersTurn()
    await inTurn(address, go)
  }
  return shown
}

/** What an address may add to the disk at once: a school's first week. */
const ADDED_AT_ONCE = 5000 * MB
const ADDED_A_SECOND = 100_000

/**
 * Whoever has just filled much of the disk waits before adding more: were it full, nobody's words could be kept.
 * What is only written anew adds nothing. Forms have as much room again: a class whose films wait goes on writing.
 */
export function shareDisk(atOnce = ADDED_AT_ONCE, aSecond = ADDED_A_SECOND) {
  const written = countShares()
  const timeOf = (bytes: number) => (bytes / aSecond) * 1000
  const waitOf = (address: string, size: number) =>
    written.ahead(address) - timeOf(size > LONGEST_FORM ? atOnce : 2 * atOnce)

  const disk = {
    async wait(address: string, size: number): Promise<void> {
      for (let wait = waitOf(address, size); wait > 0; wait = waitOf(address, size)) {
        await pause(Math.min(wait, 60_000))
      }
    },
    add(address: string, bytes: number): void {
      if (bytes > 0 && !isProxy(address)) written.add(address, timeOf(bytes))
    },
    /** Runs a call, and counts by how much it makes the database grow. */
    counting<T>(db: Db, address: string, work: () => T): T {
      if (isProxy(address)) return work()
      const before = bytesOf(db)
      const answer = work()
      disk.add(address, bytesOf(db) - before)
      return answer
    },
  }
  return disk
}
export const disk = shareDisk()

/** Sockets beyond an address's share are closed at once, silent ones soon. */
export function limitSockets(http: Server): void {
  const take = sharePlaces()
  http.on('connection', (socket: Socket) => {
    if (!take(callerOf(socket.remoteAddress ?? ''), socket)) return socket.destroy()
    const silence = setTimeout(() => socket.bytesRead || socket.destroy(), SILENCE)
    socket.once('close', () => clearTimeout(silence))
  })
}
