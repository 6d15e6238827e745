/*
 * Backs the song form: keeps its draft, checks it, turns it into an order and hands that to the
 * creation. The page's query picks one of three kinds, which decides the draft's name, the builder
 * of the order and the number of works. Extending and joining need `load` first, since their
 * builders draw on the earlier song that it reads. A builder answers with an order or, when
 * something is left out, with the sentence to show.
 */
import { ref, shallowRef, toRef } from 'vue'
import { askMaker } from '@/creation/askMaker'
import { join, song, type Clip, type SongReport } from '@/creation/kinds'
import { useCreation, type Order } from '@/creation/useCreation'
import { useWriter } from '@/creation/useWriter'
import { lyrics, writingMessages } from '@/creation/writingItems'
import { confirmed, toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { useDraft } from '@/session/useDraft'

export const languages = [
  { label: '普通话', name: 'Mandarin' },
  { label: '粤语', name: 'Cantonese' },
  { label: '英文', name: 'English' },
  { label: '纯音乐', name: 'music' },
]
/**
 * Place of the instrumental entry in `languages`; it has to change when that list is reordered.
 */
const MUSIC = 3
/** Described in a sentence, or written by hand. */
export const modes = [{ name: '灵感模式' }, { name: '自定义模式' }]

/** The form of a song: described, written by hand, extended, or joined with the one before it. */
export function useSong() {
  const { type, index = '0', jobId } = usePage()?.query ?? {}
  // Without a job there is no song to go on from, so such a link opens the plain form.
  const genType = jobId && (type === 'extend' || type === 'join') ? type : 'normal'
  // Each earlier song gets a draft of its own: extending song 1 of job abc uses
  // "song-extend-abc-1".
  const name = genType === 'normal' ? 'song' : `song-${genType}-${jobId}-${index}`
  const { draft: form, accepted } = useDraft(name, {
    /** Of `modes`. */
    mode: 0,
    description: '',
    title: '',
    prompt: '',
    /** What the AI made of it. */
    lyrics: '',
    tags: '',
    language: 0,
    duration: '' as number | '',
  })
  const isReady = ref(false)
  /** The song that one goes on from, and the job that it came of. */
  const clip = shallowRef<Clip>()
  let taskId = ''
  const { text: outputCon, write, isAsking } = useWriter(toRef(form, 'lyrics'))

  const creation = useCreation(genType === 'join' ? join : song)

  async function load() {
    if (genType !== 'normal') {
      const answer = await askMaker<{ data: SongReport }>('/sunoQueryProgress', { jobId })
      const report = answer?.code === 0 ? answer.result.data : undefined
      // An index outside the list gives undefined, which ends in the same notice as a failed read.
      clip.value = report?.status === 'SUCCESS' ? report.data?.[Number(index)] : undefined
      if (clip.value) {
        taskId = report!.task_id
        const { prompt, duration } = clip.value.metadata
        // What was typed before a reload goes on.
        if (!form.prompt && form.duration === '') Object.assign(form, { prompt, duration })
      } else {
        const content = answer?.message || '没有读到原来的歌曲'
        void confirmed({ title: '提示', content, showCancel: false })
      }
    }
    // Also set after a failed read; `submit` then refuses, as there is no clip.
    isReady.value = true
  }

  function writeLyrics() {
    if (!form.prompt.trim()) return toast('请先输入内容')
    void write(writingMessages(lyrics, form.prompt))
  }

  function described(): Order | string {
    const text = form.description
    if (!text.trim()) return '请输入描述词'
    const isMusic = form.language === MUSIC
    // Cantonese with the text "雨夜" gives "生成一首Cantonese music.雨夜"; for instrumental music the bare
    // text is sent instead.
    const asked = `生成一首${languages[form.language]!.name} music.${text}`
    return {
      name: text.slice(0, 10),
      typed: text,
      wish: { gpt_description_prompt: isMusic ? text : asked, make_instrumental: isMusic },
    }
  }

  function written(): Order | string {
    if (!form.title.trim()) return '请输入歌曲主题'
    // What the AI has written may have been edited: that is what goes out, and what is looked through.
    const words = outputCon.value || form.prompt
    if (!words.trim()) return '请输入歌词'
    const wish = { tags: form.tags, prompt: words }
    return { name: form.title, typed: `${form.title}\n${words}`, wish }
  }

  function continued(): Order | string {
    if (form.duration === '') return '请输入延长时间'
    const { id, title: name, metadata } = clip.value!
    // Cut, not rounded: 95.8 becomes 95.
    const at = Math.trunc(Number(form.duration))
    const place = { task_id: taskId, continue_clip_id: id, continue_at: at }
    const wish = { ...place, tags: metadata.tags, prompt: form.prompt }
    return { name, typed: form.prompt, wish }
  }

  function joined(): Order {
    const { id, title: name, metadata } = clip.value!
    const wish = { clip_id: id, tags: metadata.tags, prompt: form.prompt }
    return { name: `${name}（完整）`, typed: '', wish }
  }

  async function submit() {
    // `continued` and `joined` use the clip without checking it, so this has to come first.
    if (genType !== 'normal' && !clip.value) return toast('没有读到原来的歌曲')
    const forms = { extend: continued, join: joined, normal: described }
    // The mode counts for a plain song only; extending and joining have one form each.
    const isWritten = genType === 'normal' && !!form.mode
    const order = isWritten ? written() : forms[genType]()
    if (typeof order === 'string') return toast(order)
    // The order's own wish is spread last, so that the `clip_id` of a join replaces the empty one.
    const wish = { clip_id: '', modeType: 'suno', mv: 'suno', ...order.wish }
    const works = genType === 'join' ? 1 : 2
    // The draft hears of acceptance only when `create` answers with something truthy.
    if (await creation.create({ ...order, works, wish })) accepted()
  }

  return {
    genType,
    form,
    outputCon,
    isAsking,
    isReady,
    creation,
    load,
    writeLyrics,
    submit,
  }
}
