/*
 * Describes each kind of work that can be ordered: how the request's fields become a wish, how the
 * acceptance reads, and for some how progress is told. An order goes through `read`, which checks
 * the fields with the help of a `Desk` and throws a `Refusal` if they don't fit; `accepted` and
 * `told` then shape answers from the job. Works build on each other: a song can continue an
 * earlier one, a film needs an avatar, and speech needs a voice. These are fetched through `find`
 * and what is needed of them is copied into the new wish.
 */
import type { JobKind } from '../../src/settings/creation.ts'
import type {
  Clip,
  FilmWish,
  PictureWish,
  SongWish,
  Speech,
  SpeechWish,
  VideoWish,
} from '../makers/demo/making.ts'
import type { Ask, Job } from '../makers/jobs.ts'
import { Refusal } from '../operation.ts'
import type { Fields } from './fields.ts'

/** What an order is read with. */
export interface Desk {
  /** How many units were paid for. */
  units: number
  /** A finished work of the person who orders. */
  find(id: string, ...kinds: JobKind[]): Job
  /** Refuses the address of a file that the person hasn't uploaded. */
  ownFile(address: string): string
}

/** How the app and this server speak of one kind of work. Where it says so, `result` is JSON text. */
export interface Trade {
  kind: JobKind
  /** Where it is ordered, and how its acceptance reads. */
  add: string
  read(fields: Fields, desk: Desk): Ask
  accepted(job: Job): unknown
  acceptedAsText?: boolean
  /** Where one asks how far it is, and how that reads. */
  query?: string
  /**
   * Goes together with `query`: join, voice, avatar and film have neither.
   */
  told?(job: Job): unknown
  toldAsText?: boolean
}

/**
 * A missing field or one of another type counts as empty, and a number becomes its digits. Text
 * that is too long is refused, not cut.
 */
export const text = (fields: Fields, name: string, longest = 3000): string => {
  const value = fields[name]
  const found = typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''
  if (found.length > longest) throw new Refusal(413, `内容过长，这里最多${longest}个字`)
  return found
}

/**
 * Spaces alone count as absent, but the text is returned untrimmed.
 */
const needText = (fields: Fields, name: string, longest?: number, absent = '请输入描述词') => {
  const found = text(fields, name, longest)
  if (!found.trim()) throw new Refusal(400, absent)
  return found
}

/**
 * Takes the first three usable entries and silently drops the rest; filtering comes first, so a
 * bad entry doesn't use up a place.
 */
const texts = (fields: Fields, name: string): string[] => {
  const list = fields[name]
  return Array.isArray(list)
    ? list.filter((one): one is string => typeof one === 'string' && one.length < 1000).slice(0, 3)
    : []
}

/**
 * Missing, unreadable and 0 all become 1 before the limits apply: with 0.5 to 2, a 3 gives 2, but
 * a 0 gives 1 and not 0.5.
 */
const between = (value: unknown, least: number, most: number) =>
  Math.min(most, Math.max(least, Number(value) || 1))

const headOf = (fields: Fields) => ({
  name: text(fields, 'name', 200),
  cmsId: text(fields, 'cmsId', 100),
})

type Words = readonly [waits: string, isMade: string, done: string, failed: string]

/** The word that a page knows for a job's state. */
export function stateOf({ state }: Job, [waits, isMade, done, failed]: Words): string {
  // Asleep and waiting look the same to a page.
  return { asleep: waits, waiting: waits, working: isMade, done, failed }[state]
}
const reportWords: Words = ['QUEUED', 'RUNNING', 'SUCCESS', 'FAILURE']

/** What came of a job; nothing while it isn't finished. */
export const madeOf = <Made>(job: Job) => JSON.parse(job.made) as Partial<Made>

export interface Picture {
  url: string
  thumb: string
}
/**
 * A null is a song that was thrown away. It keeps its place because ids of songs contain their
 * position.
 */
export type Clips = { clips: (Clip | null)[] }

/**
 * The most pixels for one, two, and three or more units.
 */
const levels = [1024 * 1024, 2048 * 2048, 3840 * 2160]

/** The size that somebody chose, within what they have paid for. */
function sizeOf(size: string, units: number) {
  // Needs at least one unit, as 0 would look before the start of the list.
  const most = levels[Math.min(units, levels.length) - 1]!
  // Text that isn't two numbers of 2 to 4 digits, such as an empty one, leaves both sides 0 and
  // gets the default shape.
  const [width = 0, height = 0] = (/^(\d{2,4})x(\d{2,4})$/.exec(size)?.slice(1) ?? []).map(Number)
  // For one unit, 7:5 gives sides of about 1212 and 865, which become 1216 and 864 as multiples of
  // 16.
  const side = (share: number) => Math.round(Math.sqrt(most * share) / 16) * 16
  if (!width || !height) return { width: side(7 / 5), height: side(5 / 7) }
  // Sides are rounded to whole blocks, which may be a little more.
  if (width * height > most * 1.05) throw new Refusal(400, '图片尺寸超出所选的分辨率')
  return { width, height }
}

/** One song of an earlier job, named by the job's id and its place there. */
function clipOf(id: string, { find }: Desk): Clip {
  // '12-1' is the second song of job 12. Without a dash the place is an empty text, which counts
  // as 0, the first song.
  const [job = '', index = ''] = id.split('-')
  const clip = madeOf<Clips>(find(job, 'song', 'join')).clips?.[Number(index)]
  if (!clip) throw new Refusal(700, '找不到原来的歌曲')
  return clip
}

const songAnswer = {
  accepted: ({ id }: Job) => ({ code: 'success', data: String(id), message: '' }),
  acceptedAsText: true,
}

export const trades: Trade[] = [
  {
    kind: 'picture',
    add: '/fluxAdd',
    read: (fields, { units }) => {
      const size = sizeOf(text(fields, 'size'), units)
      const prompt = needText(fields, 'prompt', 1000)
      const wish: PictureWish = { prompt, ...size, images: texts(fields, 'image') }
      return { ...headOf(fields), wish }
    },
    accepted: ({ id }) => ({ code: 0, jobId: String(id) }),
    query: '/fluxQuery',
    told(job) {
      const [picture] = madeOf<{ pictures: Picture[] }>(job).pictures ?? []
      return {
        progress: job.progress,
        status: stateOf(job, ['pending', 'pending', 'completed', 'failed']),
        message: job.reason,
        imageUrl: picture?.url,
        thumbUrl: picture?.thumb,
      }
    },
  },
  {
    kind: 'video',
    add: '/lumaAdd',
    read: (fields) => {
      const prompt = needText(fields, 'prompt', 150)
      // Whatever isn't exactly '16:9' counts as not wide.
      const isWide = fields.aspect_ratio === '16:9'
      const wish: VideoWish = { prompt, images: texts(fields, 'images'), isWide }
      return { ...headOf(fields), wish: { ...wish, promptEn: text(fields, 'promptEn') } }
    },
    accepted: ({ id }) => ({ task_id: String(id) }),
    acceptedAsText: true,
    query: '/lumaQueryProgress',
    told: (job) => ({
      status: stateOf(job, reportWords),
      progress: job.progress,
      fail_reason: job.reason,
      data: { output: madeOf<{ video: string }>(job).video },
    }),
    toldAsText: true,
  },
  {
    kind: 'song',
    add: '/sunoAdd',
    read(fields, desk) {
      const head = headOf(fields)
      const before = text(fields, 'continue_clip_id', 50)
      const lyric = text(fields, 'prompt')
      const theme = text(fields, 'gpt_description_prompt')
      // Either a lyric or a theme is enough.
      if (!lyric.trim() && !theme.trim()) throw new Refusal(400, '请输入歌词')
      const wish: SongWish = {
        title: head.name || '未命名',
        lyric,
        theme,
        tags: text(fields, 'tags', 500),
        isInstrumental: fields.make_instrumental === true,
      }
      if (before) {
        const clip = clipOf(before, desk)
        // The new part can't start after the end of the old song: with a clip of 30 seconds, 45
        // becomes 30. Without a time it starts at second 1.
        wish.from = { clip, seconds: Math.min(clip.seconds, between(fields.continue_at, 1, 3600)) }
      }
      return { ...head, wish }
    },
    ...songAnswer,
    query: '/sunoQueryProgress',
    told(job) {
      const clips = madeOf<Clips>(job).clips ?? []
      // Songs thrown away stay in as empty entries: leaving them out would shift the ids, which
      // `clipOf` reads back when a song is continued or joined.
      const data = clips.map((clip, index) => ({
        id: `${job.id}-${index}`,
        title: clip?.title ?? '',
        audio_url: clip?.audio ?? '',
        audioUrl: clip?.audio ?? '',
        image_url: clip?.picture ?? '',
        video_url: clip?.video ?? '',
        metadata: { prompt: clip?.lyric ?? '', tags: clip?.tags ?? '', duration: clip?.seconds },
      }))
      // While there are no songs, the inner `data` is undefined and so is absent from the JSON
      // text.
      return {
        data: {
          status: stateOf(job, reportWords),
          fail_reason: job.reason,
          task_id: String(job.id),
          progress: job.progress,
          data: data.length ? data : undefined,
        },
      }
    },
    toldAsText: true,
  },
  {
    kind: 'join',
    add: '/sunoJoin',
    read(fields, desk) {
      const clip = clipOf(text(fields, 'clip_id', 50), desk)
      // Only a song that continues another has a `before`, and without it there is nothing to
      // join.
      if (!clip.before) throw new Refusal(400, '这首歌没有可以拼接的前一段')
      const head = headOf(fields)
      return { ...head, wish: { clip, title: head.name || clip.title } }
    },
    ...songAnswer,
  },
  {
    kind: 'voice',
    add: '/voiceTraining',
    read: (fields, { ownFile }) => ({
      name: needText(fields, 'name', 200, '请输入声音名称'),
      wish: { sample: ownFile(needText(fields, 'voice_urls', 1000, '请录制声音')) },
    }),
    accepted: () => ({ code: 200, msg: '' }),
    acceptedAsText: true,
  },
  {
    kind: 'avatar',
    add: '/avatarAdd',
    read: (fields, { ownFile }) => ({
      cmsId: text(fields, 'cmsId', 100),
      name: needText(fields, 'name', 200, '请输入形象名称'),
      wish: {
        video: ownFile(needText(fields, 'video_url', 1000, '请选择视频')),
        cover: fields.cover ? ownFile(text(fields, 'cover')) : '',
      },
    }),
    accepted: () => ({}),
  },
  {
    kind: 'film',
    add: '/videoGenerate',
    // Given audio wins over text. Only without it are a voice and a prompt needed, since
    // `speechOf` would refuse an order that lacks them.
    read(fields, desk) {
      const avatar = desk.find(text(fields, 'anchor_id', 50), 'avatar')
      const audio = fields.audio_src ? desk.ownFile(text(fields, 'audio_src')) : undefined
      const wish: FilmWish = {
        ...(madeOf<{ video: string; cover: string }>(avatar) as { video: string; cover: string }),
        audio,
        speech: audio ? undefined : speechOf(fields, 'prompt', desk),
      }
      const name = needText(fields, 'name', 200, '请输入标题')
      return { name, cmsId: text(fields, 'cmsId', 100), wish }
    },
    accepted: () => ({ code: 200, msg: '' }),
  },
  {
    kind: 'speech',
    add: '/voiceWordToTts',
    read: (fields, desk) => ({ wish: speechOf(fields, 'msg', desk) }),
    accepted: ({ id }) => ({ code: 200, data: { id: String(id) } }),
    acceptedAsText: true,
    query: '/soundDetail',
    told: (job) => ({ data: madeOf<Speech>(job), failure: job.reason }),
  },
]

/**
 * Shared by films and plain speech, which name their text field differently. The wish holds the
 * address of the voice's sample and not the voice's id, so the job doesn't have to look the voice
 * up again.
 */
function speechOf(fields: Fields, name: string, { find }: Desk): SpeechWish {
  const voice = find(text(fields, 'user_voice_id', 50), 'voice')
  return {
    text: needText(fields, name, 3000, '请输入文字内容'),
    voice: madeOf<{ sample: string }>(voice).sample!,
    rate: between(fields.speechRate, 0.5, 2),
  }
}
