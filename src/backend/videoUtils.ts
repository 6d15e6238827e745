import { toast } from '@/platform/dialogs'
import { chooseVideo } from '@/platform/media'
import { sendFile } from '@/platform/sendFile'
import { VIDEO_BASE_URL } from '@/settings/settings'
import { isOk, showRefusal, type ApiResponse } from './answers'
import { tcVodSignature } from './operations'

/** Where a page keeps the video that it uploads; the functions here read and write it. */
export interface VideoContext {
  token: string
  videoPath?: File
  videoSize?: { width: number; height: number; duration: number }
  duration?: number
  /** 0 to 100 */
  processPercent: number
  processPercentShow: boolean
  /** Puts the uploaded video into its place. */
  updateVideoCell: (url: string) => void
}

const running = new WeakMap<VideoContext, AbortController>()

/** Reads size and length of a video file; rejects when the phone can't play it. */
async function measure(file: File) {
  const video = document.createElement('video')
  const url = URL.createObjectURL(file)
  try {
    await new Promise((resolve, reject) => {
      video.addEventListener('loadedmetadata', resolve)
      video.addEventListener('error', reject)
      video.src = url
    })
    const { videoWidth: width, videoHeight: height, duration } = video
    return { width, height, duration }
  } finally {
    URL.revokeObjectURL(url)
  }
}

/** Lets the person record or choose a video. False when none was chosen. */
export async function selectVideo(context: VideoContext, from?: 'camera' | 'album') {
  const file = await chooseVideo(from)
  if (!file) return false
  context.videoPath = file
  context.videoSize = await measure(file).catch(() => undefined)
  context.duration = context.videoSize?.duration
  return true
}

/** Uploads the chosen video with its progress on screen, and hands its address to the page. */
export async function uploadVideo(file: File | undefined, context: VideoContext) {
  if (!file) return toast('请选择视频')
  cancelUpload(context)
  const stop = new AbortController()
  running.set(context, stop)
  try {
    const signature = await tcVodSignature(context.token)
    stop.signal.throwIfAborted()
    if (!isOk(signature)) return showRefusal(signature, '签名信息缺失')
    const body = new FormData()
    body.set('signature', signature.data) // before the file, which isn't taken in without it
    body.set('file', file)
    Object.assign(context, { processPercent: 0, processPercentShow: true })
    const report = (part: number) => (context.processPercent = Math.floor(part * 100))
    const text = await sendFile(`${VIDEO_BASE_URL}/vod/upload`, body, report, stop.signal)
    const answer = JSON.parse(text) as ApiResponse<{ video: { url: string } }>
    if (isOk(answer)) context.updateVideoCell(answer.data.video.url)
    else showRefusal(answer, '上传失败')
  } catch {
    if (!stop.signal.aborted) toast('上传失败')
  } finally {
    if (running.get(context) === stop) {
      running.delete(context)
      context.processPercentShow = false
    }
  }
}

export const submitUpload = (context: VideoContext) => uploadVideo(context.videoPath, context)

export function cancelUpload(context: VideoContext) {
  running.get(context)?.abort()
  running.delete(context)
  context.processPercentShow = false
}
