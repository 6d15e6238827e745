import { outsideMaker } from '../jobs.ts'
import { Refusal } from '../operation.ts'
import type { JobKind } from '../../src/settings/creation.ts'
import type { Made, Maker, Makers, Making } from './maker.ts'

const LONGEST = 30 * 60_000

interface RemoteAnswer {
  /** As the makers here answer, with addresses from which the files can be fetched. */
  made?: Record<string, unknown>
  videos?: string[]
  /** How many units to charge, of kinds whose price shows while they are made. */
  units?: number
  /** Said to the person; nothing is charged. */
  refusal?: string
}

const isForeign = (value: unknown): value is string =>
  typeof value === 'string' && /^https?:\/\//.test(value)

/** What a work says of itself. The person's own words may be an address, also one that only this server reaches. */
const words = new Set(['title', 'lyric', 'tags'])

/** Brings every file that the answer names to this server, and names it there. */
async function fetchFiles(value: unknown, keep: Making['keep'], known: Map<string, string>) {
  if (isForeign(value)) {
    if (!known.has(value)) {
      const file = await fetch(value, { signal: AbortSignal.timeout(LONGEST) })
      if (!file.ok) throw new Error(`a work can't be fetched: HTTP ${file.status}`)
      known.set(value, await keep(new Uint8Array(await file.arrayBuffer()), 'work'))
    }
    return known.get(value)
  }
  if (typeof value !== 'object' || !value) return value
  const copy: unknown = Array.isArray(value) ? [] : {}
  for (const [name, part] of Object.entries(value)) {
    ;(copy as Record<string, unknown>)[name] = words.has(name)
      ? part
      : await fetchFiles(part, keep, known)
  }
  return copy
}

/** Asks a service for the work. The same job has the same key, so that a stop here buys nothing twice. */
const remoteMaker =
  (kind: JobKind, address: string, key: string): Maker =>
  async ({ job, wish, keep, payable, charge }: Making<never>): Promise<Made> => {
    // The service wants its money also for what nobody can pay.
    if (payable === 0) throw new Refusal(20000, '可用积分不足')
    const answer = await fetch(address, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        'Idempotency-Key': `job-${job.id}-${job.dateAdd}`,
        ...(key && { Authorization: `Bearer ${key}` }),
      },
      body: JSON.stringify({
        kind,
        name: job.name,
        wish,
        files: process.env.PUBLIC_URL ?? '',
        mostUnits: payable, // what would be longer is refused before it is made
      }),
      signal: AbortSignal.timeout(LONGEST),
    })
    if (!answer.ok) throw new Error(`the service for "${kind}" answers HTTP ${answer.status}`)
    const { made, videos = [], units, refusal } = (await answer.json()) as RemoteAnswer
    if (refusal || !made) throw new Refusal(500, refusal ?? '制作失败，请重试')
    if (units) charge(units)
    const known = new Map<string, string>()
    return {
      made: (await fetchFiles(made, keep, known)) as object,
      videos: (await fetchFiles(videos, keep, known)) as string[],
    }
  }

/** `MAKER_PICTURE_URL`, `MAKER_SONG_URL` and so on name the services; `MAKER_KEY` opens them. */
export function remoteMakers(env = process.env): Makers {
  const kinds: JobKind[] = ['picture', 'video', 'song', 'join', 'voice', 'avatar', 'film', 'speech']
  return Object.fromEntries(
    kinds.flatMap((kind) => {
      const address = outsideMaker(kind, env)
      return address ? [[kind, remoteMaker(kind, address, env.MAKER_KEY ?? '')]] : []
    }),
  )
}
