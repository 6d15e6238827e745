import type { ServerResponse } from 'node:http'
import { setImmediate as othersTurn, setTimeout as pause } from 'node:timers/promises'
import type { MiddlewareHandler } from 'hono'
import { addressOf } from './origin.ts'

// Answers lie in this process's memory until whoever asked for them takes them.

/** Of one address: two of the longest. */
const ROOM = 100_000_000
/** Players take a film piece by piece, with long breaks; nobody does so with a text. */
const LONG = 1_000_000
const PATIENCE = 30_000

const open = new Map<string, Set<ServerResponse>>()

/** Notes who has asked for what, and drops long answers that nobody takes. */
export function watchAnswers(patience = PATIENCE): MiddlewareHandler {
  return async (c, next) => {
    const { outgoing } = (c.env ?? {}) as { outgoing?: ServerResponse }
    if (outgoing) {
      const address = addressOf(c)
      const answers = open.get(address) ?? new Set()
      open.set(address, answers.add(outgoing))
      outgoing.once('close', () => {
        answers.delete(outgoing)
        if (!answers.size && open.get(address) === answers) open.delete(address)
      })
      // It counts from the last sign that was sent.
      outgoing.setTimeout(patience, () => outgoing.writableLength > LONG && outgoing.destroy())
    }
    await next()
  }
}

/** Until an address has taken most of what it asked for before. */
export async function othersTaken(address: string): Promise<void> {
  await othersTurn() // the last answer is on its way only then
  const unsent = () =>
    [...(open.get(address) ?? [])].reduce((sum, { writableLength }) => sum + writableLength, 0)
  while (unsent() > ROOM) await pause(100)
}
