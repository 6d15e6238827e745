import { ref, watch } from 'vue'
import { isListener, listen } from '@/ai/speech/listen'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { keepAwake } from '@/platform/system'
import { store } from '@/session/store'
import { unsentKey } from '@/text/ids'
import { later } from '@/text/later'
import type { Conversation } from './conversation'
import type { WorkType } from './flowMode'
import { articleOf } from './flowRecord'
import { COLUMN, type Writing } from './flowTables'
import { plainWords } from './messageText'
import type { FlowStep } from './flowSteps'

const SILENCE = 300_000
/** Steps that take their words into a flow, told by the ids that their content has. */
const writesFlow = new Set(['1207146', '1207147'])
const flowKinds = new Set(['onecardgame', 'ailiushui', 'aiwordsimagine'])

/** Whether somebody's words are laid into a table, column by column, or stand in a bubble. */
export function goesIntoTable(
  { worktype, thinkmode = 'liushui' }: { worktype?: WorkType; thinkmode?: string },
  step: FlowStep | undefined,
  { length, isSpoken }: { length: number; isSpoken: boolean },
): boolean {
  if (worktype === 'ailiushui') return thinkmode === 'liushui'
  if (worktype !== 'aiStepTasks' || !step) return false
  const isFlow =
    flowKinds.has(step.type) || writesFlow.has(String(step.cateId)) || !!step.textToLiushui
  return isSpoken && (isFlow || length >= COLUMN)
}

const FURTHER_HEADS = Array.from({ length: 9 }, (_, at) => `标题${at + 1}`).join()

const picturesOf = (draft: string) => `${draft}-pictures`
const keep = (key: string, value: string | string[]) =>
  value.length ? setStorage(key, value) : removeStorage(key)

interface Listener {
  /** The step that the words belong to. */
  step: () => FlowStep | undefined
  /** Answers what was said. */
  answer: (words: string, pictures: string[]) => unknown
}

/**
 * Joins what is heard with what stands in the box. Whoever types or mends a word there meanwhile keeps it:
 * what is said from then on comes behind.
 */
export function heardBehind(inBox: () => string) {
  let [before, known, shown] = [inBox(), '', inBox()]
  let from = 0
  return (heard: string): string => {
    if (inBox() !== shown) [before, from] = [inBox(), known.length]
    known = heard
    return (shown = before + heard.slice(from))
  }
}

/** What somebody types or dictates, until the conversation has it. It outlives a reload. */
export function createWords(talk: Conversation, { step, answer }: Listener) {
  const { mode, tables, place } = talk
  const firstKey = unsentKey(store.uid, 'flow', `mode-${mode.id}`)
  const draftKey = () => (place.id ? unsentKey(store.uid, 'flow', place.id) : firstKey)
  /** Names the conversation that a text was typed in before it had an article. */
  const firstTalk = `flowDraft-${mode.id}`
  const text = ref(getStorage<string>(draftKey()) || '')
  /** Addresses of pictures that go out with the next words. */
  const pictures = ref(getStorage<string[]>(picturesOf(draftKey())) || [])
  /** How often something was said here. */
  const turns = ref(0)
  const isSpeaking = ref(false)
  /** The app itself listens, and not the phone's keyboard. */
  const isHearing = ref(false)
  let letSleep = () => {}
  const silence = later(SILENCE)
  let keptUnder = draftKey()
  let isSending = false
  /** A recognition server that writes down what is said. */
  let ears: Promise<{ stop(): Promise<string> } | undefined> | undefined
  /** The cell that was written last, so that the table can follow. */
  const written = ref('')
  /** What is shown of the words while they are being said. */
  let live: { message: string; writing?: Writing; had: string } | undefined

  function keepDraft(value: string) {
    text.value = value
    if (draftKey() !== keptUnder) {
      keep(keptUnder, '')
      keep(picturesOf(keptUnder), '')
    }
    keptUnder = draftKey()
    if (!place.id) setStorage(firstTalk, talk.key.value)
    keep(keptUnder, value)
    keep(picturesOf(keptUnder), pictures.value)
  }

  // It got its article while the app was gone: what was typed in it comes along.
  const begun = getStorage<string>(firstTalk)
  if (place.id && !text.value && begun && String(articleOf(begun)) === String(place.id)) {
    keptUnder = firstKey
    pictures.value = getStorage<string[]>(picturesOf(firstKey)) || []
    keepDraft(getStorage<string>(firstKey) || '')
  }
  watch(pictures, (now) => keep(picturesOf(draftKey()), now), { deep: true })

  const entry = () =>
    ({ sheettype: 'liushui', title: '流水', ...mode.tables[0] }) as (typeof mode.tables)[number]

  /** The flow that the words go on with, unless something else was said since or it is full. */
  function openFlow(): { message: string; had: string; table: string } {
    const last = talk.state.messages.at(-1)
    const table = last?.type === 'think' && last.role === 'my' ? (last.tablesData ?? '') : ''
    if (last && table && tables.hasRoom(table)) {
      return { message: last.id, had: plainWords(last), table }
    }
    return { ...newFlow(), had: '' }
  }
  function newFlow() {
    const heads = tables.hasFlow() && { biaoti: FURTHER_HEADS }
    const table = tables.add({ ...entry(), ...heads, sheettype: 'liushui', aitip: '' })
    const { id } = talk.put({ role: 'my', type: 'think', content: '', tablesData: table })
    return { message: id, table }
  }

  /** Shows the whole text of these words, wherever they belong. */
  function lay(words: string, isSpoken: boolean) {
    const isTable = goesIntoTable(mode.config, step(), { length: words.length, isSpoken })
    if (live && isTable && !live.writing) withdraw() // grown too long for a bubble
    if (!live) {
      talk.dropPassing()
      if (isTable) {
        const { table, ...at } = openFlow()
        live = { ...at, writing: tables.writeFrom(table, () => newFlow().table) }
      } else live = { message: talk.put({ role: 'my', type: 'chat', content: '' }).id, had: '' }
    }
    written.value = live.writing?.write(words) ?? ''
    const message = talk.find(live.message)
    if (!message) return
    message.content = live.had ? `${live.had}\n${words}` : words
    message.fold = false // they are in sight
  }

  /** Takes back what was shown; the text box has the words. */
  function withdraw() {
    if (!live) return
    live.writing?.write('')
    const { message: id, had, writing } = live
    const message = talk.find(id)
    if (message && had) message.content = had
    const further = new Set(writing?.tables.slice(1))
    talk.drop((one) => (one.id === id && !had) || further.has(one.tablesData ?? ''))
    live = undefined
  }

  /** Words that are answered at once: they are in the journal before they show, and leave the box then. */
  async function send(): Promise<void> {
    const words = text.value.trim()
    if (isSending || (!words && !pictures.value.length)) return
    isSending = true
    try {
      if (!(await talk.mayBegin())) return
      const shown = pictures.value
      const isSpoken = !!live
      pictures.value = []
      talk.began()
      talk.hold(false)
      for (const url of shown) {
        talk.put({ role: 'my', type: 'image', content: { url, type: 'chat' } })
      }
      if (words) lay(words, isSpoken)
      live = undefined
      talk.titleBy(words)
      talk.keepNow()
      // What was typed while the points were looked up is for the next time.
      keepDraft(text.value.trim() === words ? '' : text.value.replace(words, '').trimStart())
      turns.value += 1
      void answer(words, shown)
    } finally {
      isSending = false
    }
  }

  /** Begins with the tap itself; whether it may is found out while one already talks. */
  async function startSpeaking() {
    if (isSpeaking.value) return
    isSpeaking.value = true
    isHearing.value = isListener.value
    letSleep = keepAwake()
    talk.hold(true)
    if (isHearing.value) {
      const joined = heardBehind(() => text.value)
      const deaf = async () => {
        if (!ears) return
        toast('语音识别不可用')
        await closeEars() // what was said before still comes
        endSpeaking()
      }
      ears = listen((heard) => isSpeaking.value && hear(joined(heard)), deaf).catch(() => {
        void deaf()
        return undefined
      })
    } else toast('请打开手机输入法的语音输入', { duration: 3500 })
    if (!(await talk.mayBegin())) endSpeaking()
  }

  /** Waits for the last words; the microphone is closed in any case. */
  async function closeEars() {
    const opened = ears
    ears = undefined
    await (await opened)?.stop()
  }

  /** The words stay in the box. */
  function endSpeaking() {
    silence.cancel()
    letSleep()
    void closeEars()
    withdraw()
    isSpeaking.value = false
    talk.hold(false)
  }

  async function finishSpeaking() {
    if (!isSpeaking.value) return
    letSleep()
    await closeEars()
    silence.cancel() // the last words began it anew
    isSpeaking.value = false
    await send()
    if (live) endSpeaking()
    talk.hold(false)
  }

  function hear(value: string) {
    keepDraft(value)
    if (!isSpeaking.value) return
    silence(() => {
      toast('5分钟无输入，已自动关闭录音', { duration: 5000 })
      void finishSpeaking()
    })
    if (value.trim()) lay(value.trim(), true)
    else withdraw()
  }

  return {
    text,
    pictures,
    turns,
    isSpeaking,
    isHearing,
    written,
    hear,
    send,
    startSpeaking,
    finishSpeaking,
    /** The screen goes; what was being said waits in the box. */
    leave: endSpeaking,
  }
}

export type Words = ReturnType<typeof createWords>
