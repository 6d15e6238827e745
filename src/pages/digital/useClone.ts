/*
 * Takes a video from the album to a submitted likeness. `choose` checks the clip and keeps it with
 * a preview URL; `submit` hands `send` to `creation.create`, and `send` uploads the clip, then a
 * cover picture, and returns the addresses. The reactive `upload` is shared with the upload
 * helpers, which report progress and the final address through it.
 */
import { onBeforeUnmount, reactive, ref } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { uploadMedia } from '@/backend/upload'
import { cancelUpload, selectVideo, uploadVideo, type VideoContext } from '@/backend/videoUtils'
import { avatar } from '@/creation/kinds'
import { useCreation } from '@/creation/useCreation'
import { hideLoading, toast } from '@/platform/dialogs'
import { pictureOfVideo } from '@/platform/media'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { tellSubmitted } from './submitted'

const MB = 1024 * 1024

/** What is wrong with a clip; undefined when it will do. */
export function faultOf(seconds: number, size: number): string | undefined {
  if (!(seconds >= 20 && seconds <= 60)) return '视频长度为30秒到1分钟'
  // Exactly 150 MB, which is 157,286,400 bytes, still passes.
  return size > 150 * MB ? '不能超过150M' : undefined
}

/** A clip of the person's face: chosen, measured, uploaded and handed in. */
export function useClone() {
  const creation = useCreation(avatar)
  const title = ref('')
  const clip = ref<{ file: File; url: string }>()
  let address = ''
  const upload = reactive<VideoContext>({
    token: store.token,
    processPercent: 0,
    processPercentShow: false,
    updateVideoCell: (url) => (address = url),
  })
  const forget = () => clip.value && URL.revokeObjectURL(clip.value.url)

  async function choose() {
    if (!(await requireLogin())) return
    // A copy takes the path and duration of the new choice, so a refused clip leaves `upload` as
    // it was.
    const chosen: VideoContext = { ...upload }
    if (!(await selectVideo(chosen, 'album'))) return
    const file = chosen.videoPath!
    // An unknown duration counts as 0 seconds and is refused.
    const fault = faultOf(chosen.duration ?? 0, file.size)
    if (fault) return toast(fault)
    // Comes after the checks, so a refused choice keeps the earlier clip and its preview. The old
    // URL must be revoked before `clip` is replaced, or nothing would refer to it any more.
    forget()
    clip.value = { file, url: URL.createObjectURL(file) }
  }

  async function send(file: File) {
    hideLoading() // the upload shows how far it is
    // Emptied first, so that an upload which brings no address can't pass off the one from an
    // earlier try.
    address = ''
    upload.token = store.token
    await uploadVideo(file, upload)
    if (!address) return undefined
    // An avatar without a picture is a pity, not a failure.
    const picture = await pictureOfVideo(file).catch(() => undefined)
    const cover = picture && (await answered(uploadMedia(new File([picture], 'cover.jpg'))))
    return {
      wish: { video_url: address, cover: cover && isOk(cover) ? cover.data.url : undefined },
      draft: { content: ' ', video: address, descript: 'clone' },
    }
  }

  async function submit() {
    const file = clip.value?.file
    if (!title.value.trim()) return toast('请输入形象名称')
    if (!file) return toast('请选择视频')
    const isAccepted = await creation.create({
      name: title.value,
      typed: title.value,
      works: 1,
      wish: { type: 0, gender: 'female' },
      prepare: () => send(file),
    })
    if (isAccepted) await tellSubmitted(1)
  }

  onBeforeUnmount(() => {
    cancelUpload(upload)
    forget()
  })
  return { creation, title, clip, upload, choose, submit }
}
