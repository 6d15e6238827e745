import { computed, ref, shallowRef, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { uploadMedia } from '@/backend/upload'
import { askMaker } from '@/creation/askMaker'
import { film } from '@/creation/kinds'
import { speak, type Speech } from '@/creation/speak'
import { useCreation } from '@/creation/useCreation'
import type { WorkRecord } from '@/creation/works'
import { confirmed, hideLoading, showLoading, toast } from '@/platform/dialogs'
import { chooseFiles } from '@/platform/media'
import { onPageUnload } from '@/platform/pages/hooks'
import { uuid } from '@/text/ids'
import { tellSubmitted } from './submitted'

const finished = async (list: string) => {
  const answer = await askMaker<WorkRecord[]>(list)
  const records = answer?.code === 0 ? answer.result : []
  return records.filter(({ current_status: is }) => is === 'completed')
}

/** A film in which one's own likeness speaks: a text in one's own voice, or a sound from the phone. */
export function useFilm() {
  const creation = useCreation(film)
  const title = ref('')
  const text = ref('')
  const speed = ref(1)
  const avatars = shallowRef<WorkRecord[]>([])
  const voices = shallowRef<WorkRecord[]>([])
  const avatar = shallowRef<{ id: number; decode_img?: string }>()
  const voice = shallowRef<WorkRecord>()
  const audioUrl = ref('')
  const speech = shallowRef<Speech>()
  const isSpeaking = ref(false)
  /** The wish to hear something; what an earlier one brings is for another text by now. */
  let hearing = new AbortController()

  const spoken = computed(() => [text.value, voice.value?.id, speed.value].join('\n'))
  function forget() {
    hearing.abort()
    speech.value = undefined
    isSpeaking.value = false
  }
  watch(spoken, forget)
  onPageUnload(forget)

  const readAvatars = async () => void (avatars.value = await finished('/getMyAtavarList'))
  const readVoices = async () => void (voices.value = await finished('/getMyVoiceList'))

  function load(param?: string) {
    try {
      if (param) avatar.value = JSON.parse(param) as { id: number; decode_img?: string }
    } catch {
      // A link that was cut off: the avatar can still be chosen.
    }
    void readAvatars()
    void readVoices()
  }

  const saying = () => ({ user_voice_id: voice.value?.id, speechRate: speed.value })

  async function listen() {
    if (speech.value || isSpeaking.value) return
    if (!text.value.trim()) return toast('请输入文本内容')
    if (!voice.value) return toast('请选择声音')
    hearing = new AbortController()
    const { signal } = hearing
    isSpeaking.value = true
    const told = await speak({ ...saying(), msg: text.value, pageKey: uuid(16) }, signal)
    if (signal.aborted) return
    isSpeaking.value = false
    if (typeof told === 'string') toast(told)
    else speech.value = told
  }

  async function uploadAudio() {
    const content = '上传音频后，将以音频驱动生成视频，无需输入文本和选择声音。确定要上传吗？'
    if (!(await confirmed({ title: '提示', content }))) return
    const [file] = await chooseFiles('audio/*')
    if (!file) return toast('请选择音频')
    showLoading('上传中')
    const answer = await answered(uploadMedia(file))
    hideLoading()
    if (isOk(answer)) audioUrl.value = answer.data.url
    else showRefusal(answer, '上传失败')
  }

  async function deleteAudio() {
    if (!(await confirmed({ title: '提示', content: '确定要删除音频吗' }))) return
    audioUrl.value = ''
    voice.value = undefined
  }

  async function submit() {
    const hasAudio = !!audioUrl.value
    if (!title.value.trim()) return toast('请输入标题')
    if (!text.value.trim() && !hasAudio) return toast('请输入文字内容')
    if (!avatar.value?.id) return toast('请选择形象')
    if (!voice.value && !hasAudio) return toast('请选择声音')
    const words = hasAudio ? { audio_src: audioUrl.value } : { ...saying(), prompt: text.value }
    const isAccepted = await creation.create({
      name: title.value,
      typed: hasAudio ? title.value : `${title.value}\n${text.value}`,
      works: 1,
      wish: { ...words, anchor_id: avatar.value.id, anchor_type: '1' },
    })
    if (isAccepted) await tellSubmitted(0)
  }

  return {
    creation,
    title,
    text,
    speed,
    avatars,
    voices,
    avatar,
    voice,
    audioUrl,
    speech,
    isSpeaking,
    load,
    listen,
    uploadAudio,
    deleteAudio,
    submit,
  }
}
