import type { JobKind } from '../../src/settings/creation.ts'
import { readAnswer } from '../bounds/serviceAnswer.ts'
import { Refusal } from '../operation.ts'
import { openWork } from './fetchWork.ts'
import { outsideMaker } from './jobs.ts'
import type { Made, Maker, Makers, Making } from './maker.ts'

const LONGEST = 30 * 60_000
/** What a service says of a work, and the files of one work together. */
const [MOST_WORDS, MOST_BYTES] = [100_000, 400_000_000]

interface RemoteAnswer {
  /** As the makers here answer, with addresses from which the files can be fetched. */
  made?: Record<string, unknown>
  videos?: string[]
  /** How many units it took, of kinds whose price shows while they are made. */
  units?: number
  /** Said to the person; nothing is charged. */
  refusal?: string
}

const isForeign = (value: unknown): value is string =>
  typeof value === 'string' && /^https?:\/\//.test(value)

/** What a work says of itself. The person's own words may be an address, also one that only this server reaches. */
const words = new Set(['title', 'lyric', 'tags'])

/** Brings every file that an answer names to this server, and names it there. */
function filesOf(service: string, keep: Making['keep']) {
  const known = new Map<string, string>()
  let room = MOST_BYTES

  async function fetchFile(address: string) {
    const file = await openWork(address, service, AbortSignal.timeout(LONGEST))
    const bytes = await readAnswer(file, room)
    room -= bytes.length
    return keep(bytes, 'work')
  }

  return async function fetchAll(value: unknown): Promise<unknown> {
    if (isForeign(value)) {
      if (!known.has(value)) known.set(value, await fetchFile(value))
      return known.get(value)
    }
    if (typeof value !== 'object' || !value) return value
    const copy: unknown = Array.isArray(value) ? [] : {}
    for (const [name, part] of Object.entries(value)) {
      ;(copy as Record<string, unknown>)[name] = words.has(name) ? part : await fetchAll(part)
    }
    return copy
  }
}

const clip = { title: '', audio: '', picture: '', video: '', lyric: '', tags: '' }
const film = { video: '', cover: '' }
/** What pages and lists read of each kind. One odd work would close the whole list. */
const looks: Record<JobKind, object> = {
  picture: { pictures: [{ url: '', thumb: '' }] },
  song: { clips: [clip] },
  join: { clips: [clip] },
  video: film,
  film,
  avatar: film,
  voice: { sample: '' },
  speech: { url: '' },
}

/** Whether there are texts and lists where `look` has them. A text may be missing, but no list of works is empty. */
function isLike(value: unknown, look: unknown): boolean {
  if (typeof look === 'string') return typeof (value ?? look) === 'string'
  if (Array.isArray(look)) {
    return Array.isArray(value) && !!value.length && value.every((one) => isLike(one, look[0]))
  }
  const parts = Object.entries(look as object)
  const found = value as Record<string, unknown> | null
  return typeof found === 'object' && parts.every(([name, part]) => isLike(found?.[name], part))
}

/** Asks a service for the work. The same job has the same key, so that a stop here buys nothing twice. */
const remoteMaker =
  (kind: JobKind, address: string, key: string): Maker =>
  async ({ job, wish, keep, paid, settle }: Making<never>): Promise<Made> => {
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
        mostUnits: paid, // what would be longer is refused before it is made
      }),
      signal: AbortSignal.timeout(LONGEST),
    })
    if (!answer.ok) throw new Error(`the service for "${kind}" answers HTTP ${answer.status}`)
    const said = String(await readAnswer(answer.body, MOST_WORDS))
    const { made, videos, units, refusal } = JSON.parse(said) as RemoteAnswer
    if (refusal || !made) throw new Refusal(500, refusal ?? '制作失败，请重试')
    if (!isLike(made, looks[kind]) || !isLike(videos?.length ? videos : [''], [''])) {
      throw new Error(`the service for "${kind}" answers with something else`)
    }
    // The service wants its money also for what became longer than it should.
    if (paid) settle(Math.min(paid, Math.max(1, Math.ceil(Number(units) || 1))))
    const fetchAll = filesOf(address, keep)
    return {
      made: (await fetchAll(made)) as object,
      videos: (await fetchAll(videos)) as string[] | undefined,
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
