import type { Server } from 'node:http'
import type { Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import type { MiddlewareHandler } from 'hono'
import { addressOf, callerOf, isProxy } from './origin.ts'
import { nextTurn, type Pace } from './pace.ts'

/** An office behind one address needs far less; bench runs ask for more. */
const REQUESTS_A_SECOND = 200
const SOCKETS = 200
/** A proxy speaks for many, and so does whoever tries this server on its own machine. */
const SOCKETS_OF_PROXY = 2000

/** How long somebody may stay connected without a word. */
export const SILENCE = 15_000

/** Makes an address wait that asks faster than people do, so that all others are still answered. */
export function slowDown(): MiddlewareHandler {
  const every = 1000 / (Number(process.env.REQUESTS_A_SECOND) || REQUESTS_A_SECOND)
  const pace: Pace = { atOnce: 5000, every }
  const marks = new Map<string, number>()
  return async (c, next) => {
    const now = Date.now()
    const address = addressOf(c)
    const turn = nextTurn(pace, marks.get(address) ?? 0, now)
    if (marks.size > 10_000) for (const [one, mark] of marks) if (mark < now) marks.delete(one)
    marks.set(address, turn.next)
    if (turn.wait) await pause(turn.wait)
    await next()
  }
}

/** Sockets beyond an address's share are closed at once, silent ones soon. */
export function limitSockets(http: Server): void {
  const open = new Map<string, number>()
  http.on('connection', (socket: Socket) => {
    const address = callerOf(socket.remoteAddress ?? '')
    const count = (open.get(address) ?? 0) + 1
    if (count > (isProxy(address) ? SOCKETS_OF_PROXY : SOCKETS)) return socket.destroy()
    open.set(address, count)
    const silence = setTimeout(() => socket.bytesRead || socket.destroy(), SILENCE)
    socket.once('close', () => {
      clearTimeout(silence)
      const left = open.get(address)! - 1
      if (left) open.set(address, left)
      else open.delete(address)
    })
  })
}
