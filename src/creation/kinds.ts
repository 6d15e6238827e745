import type { JobKind } from '@/settings/creation'

export const ILLEGAL = '含有违法违规内容'

/** How far a job is, as its page shows it. */
export interface Progress<Work> {
  percent: number
  /** Why it came to nothing. */
  failure?: string
  work?: Work
}

/** One kind of work: where it is ordered and how the makers' server speaks of it. */
export interface Kind<Work = never> {
  name: JobKind
  path: string
  /** What one reads while the order is on its way. */
  waiting: string
  /** Said when the work is there, of kinds whose page doesn't open it. */
  done?: string
  /** The title of the drafts that stand for its works. */
  draft?: string
  /** Its price shows only while it is made: the server orders it, and gives back what it didn't need. */
  isPaidLater?: boolean
  /** What the AI is asked about the words of the work before anything is paid; "是" stops it. */
  question?: { ask: string; refusal: string; isAnswerEnglish?: true }
  /** Whether the service behind the makers' server took the job: its id, where the page waits for the work. */
  accepted(result: never): string | boolean | undefined
  progressPath?: string
  /** Which service is asked, where the makers have several. */
  model?: string
  read?(result: never): Progress<Work>
}

export interface Picture {
  url: string
  thumb: string
}

interface PictureProgress {
  progress?: number
  status?: string
  message?: string
  imageUrl?: string
  thumbUrl?: string
  /** As the service itself tells it. */
  result?: { data?: { url: string }[] }
}

export const picture: Kind<Picture> = {
  name: 'picture',
  path: '/fluxAdd',
  waiting: '提交中...',
  accepted: ({ code, jobId }: { code?: number; jobId?: string }) => code === 0 && jobId,
  progressPath: '/fluxQuery',
  read({ progress = 0, status, message, thumbUrl, result, ...told }: PictureProgress) {
    if (status === 'failed') return { percent: progress, failure: message || '请重试' }
    if (status !== 'completed' && progress < 100) return { percent: progress }
    const imageUrl = told.imageUrl || result?.data?.[0]?.url
    if (!imageUrl) return { percent: 100, failure: '生成完成但未获取到图片' }
    return { percent: 100, work: { url: imageUrl, thumb: thumbUrl || imageUrl } }
  },
}

interface JobReport {
  status?: string
  progress?: number | string
  fail_reason?: string
}

/** Videos and songs tell in the same words how far they are. */
function readReport<Work>(report: JobReport, work: Work | undefined): Progress<Work> {
  const { status, progress, fail_reason: reason } = report
  if (status === 'SUCCESS') {
    return work ? { percent: 100, work } : { percent: 100, failure: '生成完成但未获取到作品' }
  }
  const percent = Math.min(99, Number.parseInt(String(progress), 10) || 0)
  return status === 'FAILURE' || reason ? { percent, failure: reason || '生成失败' } : { percent }
}

export const video: Kind<string> = {
  name: 'video',
  path: '/lumaAdd',
  waiting: '提交中...',
  done: '视频成功生成',
  draft: '视频',
  // The makers read English: the description goes to them in both languages.
  question: {
    ask: '。请判断上面的话是否涉及色情暴力，性侵犯，政治敏感方面，如是，请只回答一个字是；如不是，请返回英文翻译（除了英文翻译，不要其他任何内容）',
    refusal: ILLEGAL,
    isAnswerEnglish: true,
  },
  accepted: ({ task_id: id }: { task_id?: string }) => id,
  progressPath: '/lumaQueryProgress',
  read: (report: JobReport & { data?: { output?: string } }) =>
    readReport(report, report.data?.output),
}

/** A song as the makers describe it. */
export interface Clip {
  id: string
  title: string
  audio_url: string
  /** Before the song is whole. */
  audioUrl?: string
  image_url: string
  video_url: string
  metadata: { prompt: string; tags: string; duration: number }
}

export interface SongReport extends JobReport {
  task_id: string
  data?: Clip[]
}

/** How far songs are when only what is there of them says so, in percent. */
function partOf([clip]: Clip[] = []) {
  if (!clip) return 0
  return clip.metadata ? 30 : clip.audioUrl ? 70 : 10
}

const songRoad = {
  waiting: '提交中...',
  done: '音乐成功生成',
  draft: '音乐',
  accepted: ({ code, data }: { code?: string; data?: string }) => code === 'success' && data,
  progressPath: '/sunoQueryProgress',
  model: 'suno',
  read: ({ data }: { data: SongReport }) =>
    readReport({ progress: partOf(data.data), ...data }, data.data),
}

export const song: Kind<Clip[]> = { name: 'song', path: '/sunoAdd', ...songRoad }
export const join: Kind<Clip[]> = { name: 'join', path: '/sunoJoin', ...songRoad }

/** These go on in a list; nobody waits for them on the page. */
const listed = {
  waiting: '正在提交...',
  accepted: ({ code }: { code?: number }) => code === 200,
}

export const voice: Kind = { name: 'voice', path: '/voiceTraining', ...listed }
/** Nobody's face and voice shall ask others for money. */
export const film: Kind = {
  name: 'film',
  path: '/videoGenerate',
  ...listed,
  isPaidLater: true,
  question: {
    ask: '。请判断上面的话是否涉及违规内容，或金钱方面，如是，请只回答一个字是，；如不是，请只回答一个字否',
    refusal: '涉及违规内容或金钱',
  },
}
export const avatar: Kind = {
  name: 'avatar',
  path: '/avatarAdd',
  ...listed,
  accepted: () => true,
}
