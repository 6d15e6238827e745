import type { JobKind } from '../../src/settings/creation.ts'
import { sql, updateRow, type Db } from '../db.ts'
import { deleteJob, type Job } from '../makers/jobs.ts'
import { madeOf, stateOf, type Clips, type Picture } from './trades.ts'

/** A list of finished and growing works, as its page reads them. */
export interface Shelf {
  list: string
  remove: string
  kinds: JobKind[]
  record(job: Job): object
  /** The works of one job lie in this list, and each can go by itself. */
  several?: 'pictures' | 'clips'
}

const headOf = (job: Job) => ({
  id: job.id,
  _id: String(job.id),
  uid: job.uid,
  order_id: job.orderId ?? 0,
  name: job.name,
  cmsId: job.cmsId,
  reason: job.reason,
})

const wishOf = (job: Job) => JSON.parse(job.wish) as { prompt?: string; from?: unknown }

/** What the lists of people and films call it; films have words of their own. */
const status = (job: Job, done = 'completed', failed = 'failed') =>
  stateOf(job, ['training', 'training', done, failed])

interface Film {
  video: string
  cover: string
  isHummed?: boolean
}

export const shelves: Shelf[] = [
  {
    list: '/mjList',
    remove: '/mjDel',
    kinds: ['picture'],
    several: 'pictures',
    record(job) {
      const pictures = madeOf<{ pictures: (Picture | null)[] }>(job).pictures ?? []
      return {
        ...headOf(job),
        current: status(job, 'success'),
        prompt: wishOf(job).prompt ?? '',
        images: pictures.map((one) => one?.url ?? '').join(),
        thumbs: pictures.map((one) => one?.thumb ?? '').join(),
      }
    },
  },
  {
    list: '/sunoList',
    remove: '/sunoDel',
    kinds: ['song', 'join'],
    several: 'clips',
    record(job) {
      const clips = madeOf<Clips>(job).clips ?? []
      // A page counts the songs by these addresses: one that is gone keeps its place.
      const all = (name: 'video' | 'audio' | 'picture') => clips.map((one) => one?.[name] ?? '')
      return {
        ...headOf(job),
        current: status(job, 'success'),
        prompt: clips.find(Boolean)?.lyric ?? '',
        videoUrl: all('video').join(),
        audioUrl: all('audio').join(),
        imageUrl: all('picture').join(),
        lyric: clips.find(Boolean)?.lyric ?? '',
        type: clips.some((one) => one?.before) ? 2 : 1,
      }
    },
  },
  {
    list: '/lumaList',
    remove: '/lumaDelete',
    kinds: ['video'],
    record: (job) => ({
      ...headOf(job),
      current: status(job, 'success'),
      prompt: wishOf(job).prompt ?? '',
      imageUrl: madeOf<Film>(job).cover ?? '',
      videoUrl: madeOf<Film>(job).video ?? '',
    }),
  },
  {
    list: '/getMyVideoList',
    remove: '/delVideo',
    kinds: ['film'],
    record: (job) => ({
      ...headOf(job),
      current_status: status(job, 'success', 'fail'),
      result: madeOf<Film>(job).video ?? '',
      result_cover: madeOf<Film>(job).cover ?? '',
      isHummed: !!madeOf<Film>(job).isHummed,
    }),
  },
  {
    list: '/getMyAtavarList',
    remove: '/delAvatar',
    kinds: ['avatar'],
    record: (job) => ({
      ...headOf(job),
      current_status: status(job),
      decode_img: madeOf<Film>(job).cover ?? '',
    }),
  },
  {
    list: '/getMyVoiceList',
    remove: '/delVoice',
    kinds: ['voice'],
    record: (job) => ({
      ...headOf(job),
      current_status: status(job),
      gender: 'female',
      mode: 2,
    }),
  },
]

const LONGEST = 200

/** Newest first. Lists that don't ask for pages get the latest ones. */
export function listWorks(db: Db, uid: number, { kinds, record }: Shelf, page = 1, size = LONGEST) {
  const many = Math.min(Math.max(1, Math.trunc(size) || LONGEST), LONGEST)
  return sql<Job>(
    db,
    `SELECT * FROM job WHERE uid = ? AND isDeleted = 0
       AND kind IN (SELECT value FROM json_each(?)) ORDER BY id DESC LIMIT ? OFFSET ?`,
  )
    .all(uid, JSON.stringify(kinds), many, (Math.max(1, Math.trunc(page) || 1) - 1) * many)
    .map(record)
}

/** Throws a whole job away, or one of its works; the others keep their places. */
export function removeWork(db: Db, { several }: Shelf, job: Job, index?: number): void {
  db.transaction(() => {
    const made = JSON.parse(job.made) as Record<string, (object | null)[] | undefined>
    const works = several && made[several]
    if (!works || index === undefined) return deleteJob(db, job)
    // Thrown away already: a call that comes twice takes nothing else.
    if (!works[index]) return
    works[index] = null
    if (works.some(Boolean)) updateRow(db, 'job', job.id, { made: JSON.stringify(made) })
    else deleteJob(db, job)
  })()
}
