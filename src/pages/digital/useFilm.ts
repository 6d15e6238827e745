/*
 * Gathers what a film needs, lets the person hear the text beforehand and hands the film in. The
 * form is a draft shared by all steps; an uploaded sound in `audioUrl` takes precedence over text
 * and voice. `listen` fills `speech`, which is dropped as soon as text, voice or speed changes.
 * `submit` checks the form, has the speech made first when the voice is a fine one, and marks the
 * draft as accepted only after the film was.
 */
import { computed, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { uploadMedia } from '@/backend/upload'
import { askShelf } from '@/creation/askMaker'
import { film } from '@/creation/kinds'
import { isFine, speak, speakFinely, type Saying, type Speech } from '@/creation/speak'
import { useCreation } from '@/creation/useCreation'
import type { WorkRecord } from '@/creation/works'
import { confirmed, toast, whileLoading } from '@/platform/dialogs'
import { chooseFiles } from '@/platform/media'
import { useDraft } from '@/session/useDraft'
import { tellSubmitted } from './submitted'

/** So much of a text is read out before the film, by voices that have their price. */
const HEARD = 90

/**
 * A missing answer or a code other than 0 gives an empty list, the same as having no completed
 * works.
 */
const finished = async (list: string) => {
  const answer = await askShelf<WorkRecord[]>(list)
  const records = answer?.code === 0 ? answer.result : []
  return records.filter(({ current_status: is }) => is === 'completed')
}

/** A film in which one's own likeness speaks: a text in one's own voice, or a sound from the phone. */
export function useFilm() {
  const creation = useCreation(film)
  const { draft: form, accepted } = useDraft('film', {
    title: '',
    text: '',
    speed: 1,
    avatar: undefined as { id: string | number; decode_img?: string } | undefined,
    voice: undefined as WorkRecord | undefined,
    /** Speaks in place of text and voice. */
    audioUrl: '',
  })
  const avatars = shallowRef<WorkRecord[]>([])
  const voices = shallowRef<WorkRecord[]>([])
  const speech = shallowRef<Speech>()
  const isSpeaking = ref(false)
  /** The wish to hear something; what an earlier one brings is for another text by now. */
  let hearing = new AbortController()

  // One string stands for all that shapes the speech: text "a", voice "v" and speed 1 give "a",
  // "v" and "1" on three lines. Replacing the voice by another object with the same id therefore
  // keeps the speech.
  const spoken = computed(() => [form.text, form.voice?._id, form.speed].join('\n'))
  function forget() {
    // Tells a `listen` that is still waiting to discard what it gets; without this, speech for the
    // old text would appear beside the new one.
    hearing.abort()
    speech.value = undefined
    isSpeaking.value = false
  }
  watch(spoken, forget)
  onBeforeUnmount(forget)

  const readAvatars = async () => void (avatars.value = await finished('/getMyAtavarList'))
  const readVoices = async () => void (voices.value = await finished('/getMyVoiceList'))

  function load(param?: string) {
    try {
      if (param) form.avatar = JSON.parse(param) as { id: string; decode_img?: string }
    } catch {
      // A link that was cut off: the avatar can still be chosen.
    }
    void readAvatars()
    void readVoices()
  }

  async function listen() {
    if (speech.value || isSpeaking.value) return
    if (!form.text.trim()) return toast('请输入文本内容')
    if (!form.voice) return toast('请选择声音')
    // An aborted controller stays aborted, so each hearing needs its own. The signal is held
    // locally because `hearing` may belong to a later call once the wait is over.
    hearing = new AbortController()
    const { signal } = hearing
    isSpeaking.value = true
    const saying = { text: form.text, voice: form.voice, speed: form.speed }
    // A fine voice reads only the first 90 characters here, so a text of 200 is cut and one of 50
    // is read whole. It gets no signal, so the check below is what discards its late result.
    const told = isFine(form.voice)
      ? await speakFinely({ ...saying, text: form.text.slice(0, HEARD) })
      : await speak(saying, signal)
    // Leaves `isSpeaking` alone: `forget` has reset it already, and a newer hearing may have set
    // it again.
    if (signal.aborted) return
    isSpeaking.value = false
    // A string is a message for the person, anything else is the speech.
    if (typeof told === 'string') toast(told)
    else speech.value = told
  }

  async function uploadAudio() {
    const content = '上传音频后，将以音频驱动生成视频，无需输入文本和选择声音。确定要上传吗？'
    if (!(await confirmed({ title: '提示', content }))) return
    const [file] = await chooseFiles('audio/*')
    if (!file) return toast('请选择音频')
    const answer = await whileLoading(answered(uploadMedia(file)), '上传中')
    if (isOk(answer)) form.audioUrl = answer.data.url
    else showRefusal(answer, '上传失败')
  }

  async function deleteAudio() {
    if (!(await confirmed({ title: '提示', content: '确定要删除音频吗' }))) return
    form.audioUrl = ''
    // When a voice was chosen, this also changes `spoken`, so its speech is forgotten.
    form.voice = undefined
  }

  // Speaks the whole text, unlike `listen`, and returns the sound's address as part of the wish. A
  // failure is told here and gives undefined.
  async function saySpeech(saying: Saying) {
    const told = await speakFinely(saying)
    if (typeof told !== 'string') return { wish: { audio_src: told.url } }
    toast(told)
    return undefined
  }

  async function submit() {
    const hasAudio = !!form.audioUrl
    if (!form.title.trim()) return toast('请输入标题')
    if (!form.text.trim() && !hasAudio) return toast('请输入文字内容')
    if (!form.avatar?.id) return toast('请选择形象')
    if (!form.voice && !hasAudio) return toast('请选择声音')
    const { text, voice, speed } = form
    const said = { prompt: text, user_voice_id: voice?._id, speechRate: speed }
    // With an uploaded sound, neither text, voice nor speed goes into the wish, even if the form
    // still holds them.
    const words = hasAudio ? { audio_src: form.audioUrl } : said
    const isAccepted = await creation.create({
      name: form.title,
      typed: hasAudio ? form.title : `${form.title}\n${form.text}`,
      works: 1,
      wish: { ...words, anchor_id: form.avatar.id, anchor_type: '1' },
      prepare:
        !hasAudio && isFine(voice) ? () => saySpeech({ text, voice: voice!, speed }) : undefined,
    })
    if (!isAccepted) return
    // Comes only after acceptance, so a refused film leaves the form as it was.
    accepted()
    await tellSubmitted(0)
  }

  return {
    creation,
    form,
    avatars,
    voices,
    speech,
    isSpeaking,
    load,
    listen,
    uploadAudio,
    deleteAudio,
    submit,
  }
}
