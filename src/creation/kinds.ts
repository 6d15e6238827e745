import type { JobKind } from '@/settings/creation'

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
  /** The draft that stands for each work, where it has one. */
  draft?: string
  /** The id of the accepted job, of kinds whose page waits for the work. */
  jobId?(result: never): string | undefined
  progressPath?: string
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
}

export const picture: Kind<Picture> = {
  name: 'picture',
  path: '/fluxAdd',
  waiting: '提交中...',
  jobId: ({ jobId }: { jobId?: string }) => jobId,
  progressPath: '/fluxQuery',
  read({ progress = 0, status, message, imageUrl, thumbUrl }: PictureProgress) {
    if (status === 'failed') return { percent: progress, failure: message || '请重试' }
    if (status !== 'completed' && progress < 100) return { percent: progress }
    if (!imageUrl) return { percent: 100, failure: '生成完成但未获取到图片' }
    return { percent: 100, work: { url: imageUrl, thumb: thumbUrl || imageUrl } }
  },
}
