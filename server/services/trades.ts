import { priceLines, type JobKind } from '../../src/settings/creation.ts'
import type { Ask, Job } from '../jobs.ts'
import { Refusal } from '../operation.ts'

/** What a call sent: form fields or JSON, unchecked. */
export type Fields = Record<string, unknown>

/** How the app and this server speak of one kind of work. Where a field is `text`, `result` is JSON text. */
export interface Trade {
  kind: JobKind
  /** Where it is ordered, and how its acceptance reads. */
  add: string
  read(fields: Fields, units: number): Ask
  accepted(job: Job): unknown
  acceptedAsText?: boolean
  /** Where one asks how far it is, and how that reads. */
  query?: string
  told?(job: Job): unknown
  toldAsText?: boolean
}

const text = (fields: Fields, name: string, longest = 3000): string => {
  const value = fields[name]
  const found = typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''
  if (found.length > longest) throw new Refusal(413, `内容过长，这里最多${longest}个字`)
  return found
}

const needText = (fields: Fields, name: string, longest?: number): string => {
  const found = text(fields, name, longest)
  if (!found.trim()) throw new Refusal(400, '请输入描述词')
  return found
}

const texts = (fields: Fields, name: string): string[] => {
  const list = fields[name]
  return Array.isArray(list)
    ? list.filter((one): one is string => typeof one === 'string' && one.length < 1000).slice(0, 3)
    : []
}

const headOf = (fields: Fields) => ({
  name: text(fields, 'name', 200),
  cmsId: text(fields, 'cmsId', 100),
})

/** What came of a finished job. */
export const madeOf = <Made>(job: Job) => JSON.parse(job.made) as Made

export interface Picture {
  url: string
  thumb: string
}

const levels = [1024 * 1024, 2048 * 2048, 3840 * 2160]

/** The size that somebody chose, within what they have paid for. */
function sizeOf(size: string, units: number) {
  const most = levels[Math.min(units, levels.length) - 1]!
  const [width = 0, height = 0] = (/^(\d{2,4})x(\d{2,4})$/.exec(size)?.slice(1) ?? []).map(Number)
  const side = (share: number) => Math.round(Math.sqrt(most * share) / 16) * 16
  if (!width || !height) return { width: side(7 / 5), height: side(5 / 7) }
  // Sides are rounded to whole blocks, which may be a little more.
  if (width * height > most * 1.05) throw new Refusal(400, '图片尺寸超出所选的分辨率')
  return { width, height }
}

const stateWords = {
  waiting: 'pending',
  working: 'pending',
  done: 'completed',
  failed: 'failed',
} as const

export const trades: Trade[] = [
  {
    kind: 'picture',
    add: '/fluxAdd',
    read: (fields, units) => ({
      ...headOf(fields),
      wish: {
        prompt: needText(fields, 'prompt', 1000),
        ...sizeOf(text(fields, 'size'), units),
        images: texts(fields, 'image'),
      },
    }),
    accepted: ({ id }) => ({ code: 0, jobId: String(id) }),
    query: '/fluxQuery',
    told(job) {
      const [picture] = madeOf<{ pictures?: Picture[] }>(job).pictures ?? []
      return {
        progress: job.progress,
        status: stateWords[job.state],
        message: job.reason,
        imageUrl: picture?.url,
        thumbUrl: picture?.thumb,
      }
    },
  },
]

export const isPaidFirst = (kind: JobKind) => priceLines[kind] !== undefined && kind !== 'film'
