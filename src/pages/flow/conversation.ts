import { computed, reactive, ref, shallowRef, toRaw } from 'vue'
import type { Id } from '@/backend/operations'
import { isOk, NO_ANSWER, showRefusal } from '@/backend/answers'
import { readPageText } from '@/backend/pageText'
import { answerStream, stopAnswer } from '@/ai/answerStream'
import { confirmed, toast } from '@/platform/dialogs'
import { writeAudio } from '@/records/audioLink'
import { emptyAddress } from '@/records/createDocument'
import type { TalkPlace } from '@/records/talkArticle'
import { openCharge, readPurse } from '@/session/purse'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import type { SheetFill } from '@/sheets/fill/sheetFill'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import { uuid } from '@/text/ids'
import { later } from '@/text/later'
import { writeStored } from '@/text/storedText'
import { splitAnswer } from './answerParts'
import { mayAsk } from './askingRight'
import type { FlowMode } from './flowMode'
import { saveTalk, type Saved } from './flowRecord'
import {
  emptyState,
  writeSession,
  type Asking,
  type FlowMessage,
  type MessageContents,
  type Move,
  type NewMessage,
  type TalkState,
} from './flowSession'
import { flowTables, SIMPLE } from './flowTables'

/** A pause in which several changes become one save. */
const SAVE = 600
const RETRY = 5000
/** 1 / 2500, as the back end charges. */
const POINTS_PER_TOKEN = 0.0004
const LINES_AFTER_WORDS = 1022

export interface TalkStart {
  mode: FlowMode
  /** Names the conversation on this phone: its article's id, once it has one. */
  key: string
  place: TalkPlace
  title?: string
  state?: TalkState
  tables?: StoredGroups
  /** Others' conversations, and copies of one, are never written. */
  isMine: boolean
  /** Everybody may read its article. */
  isOpen?: boolean
}

/** What a question to an assistant needs beside its text. */
export type Question = Pick<Asking, 'text'> &
  Partial<Pick<Asking, 'pictures' | 'key' | 'service' | 'into' | 'ends' | 'subType'>>

/**
 * One conversation, without a screen. An answer under way goes on whatever is on the screen, and is kept
 * when it is whole. Each word is in the phone's journal before it shows.
 */
export function createConversation(start: TalkStart) {
  const { mode, isMine } = start
  const { config } = mode
  const state = reactive(start.state ?? emptyState()) as TalkState
  const place = start.place
  const key = ref(start.key)
  const title = ref(start.title || `新的${mode.name}`)
  const isOpen = ref(!!start.isOpen)
  /** "asked": nothing has come yet. */
  const phase = ref<'idle' | 'asked' | 'answering'>('idle')
  /** The moves that the mode itself offers stand below the last message. */
  const showGuide = ref(false)
  const groups = shallowRef<readonly unknown[]>([])
  const tables = flowTables(start.tables ?? [], { uid: store.uid, changed: () => saveSoon() })
  tables.store.listen(() => (groups.value = tables.store.groups))
  groups.value = tables.store.groups

  // ---- keeping ----

  let hasInput = false
  let isHeld = false
  let hasNewTitle = !place.id
  const pause = later(SAVE)
  const retry = later(RETRY)
  /** What was said last waits on this phone for the network. */
  const isUnsent = ref(false)

  function record() {
    const worktype = config.worktype ?? ''
    const content = writeStored(
      writeSession(toRaw(state), tables.store.records(), {
        key: config.key ?? '',
        worktype,
        thinkmode: config.thinkmode ?? 'liushui',
      }),
    )
    return {
      place: { id: place.id, known: [...place.known] },
      form: {
        content,
        ...(hasNewTitle && { title: title.value }),
      },
      first: {
        categoryId: globalData.aichatCID,
        title: title.value,
        keywords: mode.keywords,
        descript: '更新',
        audio: writeAudio({ kind: 'flow', modeId: mode.id, parentId: mode.id }),
        address: emptyAddress(),
      },
    }
  }

  const mayKeep = () => isMine && hasInput && !isHeld

  async function save() {
    pause.cancel()
    if (!mayKeep()) return
    const accepted = tables.store.sending()
    const answer = await saveTalk(key.value, record())
    isUnsent.value = answer.code === NO_ANSWER
    if (isUnsent.value) return retry(() => void save())
    if (!isOk(answer)) return showRefusal(answer)
    accepted()
    hasNewTitle = false
    const { id, refused = [] } = answer.data as Saved
    if (refused.length) {
      isOpen.value = false
      showRefusal({ code: 1, msg: '内容含有违法违规内容', data: refused })
    }
    if (id && String(id) !== String(place.id)) {
      if (place.id) toast('这个对话在别处有了新内容，这里的另存了一份')
      place.id = id
      key.value = String(id)
    }
  }

  function saveSoon() {
    if (mayKeep()) pause(() => void save())
  }

  /** Words go into the phone's journal before anything shows them. */
  function keepNow() {
    if (mayKeep()) saveTalk.keep(key.value, record())
    saveSoon()
  }

  function rename(text: string) {
    if (!text.trim() || text === title.value) return
    title.value = text.trim()
    hasNewTitle = hasInput = true
    keepNow()
  }

  /** A conversation is called after its first words. */
  function titleBy(words: string) {
    const isUnnamed =
      !title.value || title.value === `新的${mode.name}` || /AI对话/.test(title.value)
    if (!isUnnamed || !words.trim()) return
    title.value = words.trim().slice(0, 15)
    hasNewTitle = true
  }

  // ---- messages ----

  const find = (id: string | undefined) => state.messages.find((message) => message.id === id)

  function put(message: NewMessage): FlowMessage {
    const added = { ...message, id: uuid(), ...(message.role === 'my' && { my: true }) }
    state.messages.push(added as FlowMessage)
    return state.messages.at(-1)!
  }

  const say = (content: string, more: Partial<NewMessage> = {}) =>
    put({ role: 'ai', type: 'chat', content, ...more } as NewMessage)

  function show<Kind extends keyof MessageContents>(
    type: Kind,
    content: MessageContents[Kind],
    more: Partial<NewMessage> = {},
  ) {
    return put({ role: 'ai', type, content, ...more } as NewMessage)
  }

  const offer = (...moves: (Move | false | undefined)[]) =>
    show('afterGuide', { type: 'afterGuide', afterGuideList: moves.filter((move) => !!move) })

  /** What only led over to the next words goes when those come. */
  function dropPassing() {
    for (let last = state.messages.at(-1); last?.isPassing; last = state.messages.at(-1)) {
      state.messages.pop()
    }
  }

  async function remove(id: string) {
    if (!(await confirmed({ content: '确定要删除吗？', confirmColor: 'var(--warning)' }))) return
    state.messages = state.messages.filter((message) => message.id !== id)
    hasInput = true
    keepNow()
  }

  function fold(message: FlowMessage) {
    message.fold = !message.fold
    saveSoon()
  }

  /** One of the lines that editors keep under a key. */
  async function sayLineOf(page: number, more: Partial<NewMessage> = {}) {
    const lines = (await readPageText(page).catch(() => ''))
      .split('\n')
      .filter((line) => line.trim())
    const line = lines[Math.floor(Math.random() * lines.length)]
    if (line) say(line.trim(), more)
    saveSoon()
  }

  // ---- asking ----

  /** What becomes of a whole answer; steps and games say it. */
  let finished: (asking: Asking, answer: string) => unknown = () => {}

  /** Lays an answer out as far as it is there: a table, a bubble, or both. */
  function laidOut(asking: Asking) {
    let fill: SheetFill | undefined
    let fed = 0
    const entry = steps.table()
    const isSimple = entry?.aitip === SIMPLE
    return (whole: string) => {
      const { table, talk } =
        asking.into === 'table' && entry ? splitAnswer(whole, isSimple) : { table: '', talk: whole }
      if (table) {
        if (!asking.table) {
          asking.table = tables.add(entry!, '')
          const message = { role: 'ai', type: 'think', content: '' } as const
          put({ ...message, title: steps.current()?.title, tablesData: asking.table })
        }
        fill ??= tables.fill(asking.table)
        if (table.length > fed) fill?.add(table.slice(fed))
        fed = Math.max(fed, table.length)
      }
      const bubble = find(asking.message)
      if (bubble) {
        // What looked like talk was the beginning of a table.
        if (!talk) state.messages = state.messages.filter((message) => message !== bubble)
        else bubble.content = talk
      } else if (talk) asking.message = say(talk, { subType: asking.subType }).id
    }
  }

  function count(asking: Asking, tokens: number) {
    state.usage = {
      total_usage: state.usage.total_usage + tokens,
      type: asking.service,
      thinkId: place.id,
    }
    const message = find(asking.message) ?? state.messages.findLast(({ role }) => role === 'ai')
    if (!message) return
    message.usage = tokens
    message.points = Math.round(tokens * POINTS_PER_TOKEN * 10_000) / 10_000
  }

  async function run(asking: Asking) {
    phase.value = 'asked'
    const lay = asking.into === 'none' ? () => {} : laidOut(asking)
    const answer = await answerStream(asking, (whole) => {
      phase.value = 'answering'
      lay(whole)
    })
    state.asking = undefined
    if (answer.conversation) state.conversations[asking.key] = answer.conversation
    if (answer.ending === 'done') {
      if (answer.tokens) count(asking, answer.tokens)
      if (answer.isShort) toast('积分余额不足', { duration: 3000 })
      await finished(asking, answer.text)
    } else {
      const { message = '', table = '', ...again } = asking
      state.messages = state.messages.filter(
        (one) => one.id !== message && (!table || one.tablesData !== table),
      )
      state.failed = { asking: again as Asking, message: answer.message }
    }
    phase.value = 'idle'
    void readPurse().catch(() => {})
    await save()
  }

  /** Asks an assistant, by default that of the mode; its answer is a bubble. */
  function ask({ text, ...question }: Question): Promise<void> {
    if (!text.trim() && !question.pictures?.length) return Promise.resolve()
    const assistant = question.key ?? config.key ?? 'chat'
    state.failed = undefined
    state.asking = {
      into: 'talk',
      service: config.type ?? 'dify',
      ...question,
      text: text.trim(),
      key: assistant,
      conversation: state.conversations[assistant],
      turn: uuid(24),
      remark: `${title.value.slice(0, 10)}_${place.id}`,
    }
    phase.value = 'asked'
    keepNow()
    return run(state.asking)
  }

  function askAgain() {
    const { asking } = state.failed ?? {}
    if (!asking || phase.value !== 'idle') return
    state.failed = undefined
    state.asking = { ...asking, turn: uuid(24) }
    keepNow()
    void run(state.asking)
  }

  const stop = () => state.asking && stopAnswer(state.asking)

  /** Whether the person may say something that is answered; else they were told why not. */
  async function mayBegin(): Promise<boolean> {
    if (phase.value !== 'idle') {
      toast('AI输出中，请稍等...')
      return false
    }
    if (await mayAsk()) return true
    const content = '积分余额不足，请充值后使用！'
    if (await confirmed({ content, confirmText: '去充值', confirmColor: 'var(--warning)' })) {
      openCharge(1)
    }
    return false
  }

  /** The steps of the mode; a mode without any has none to tell. */
  let steps: {
    table(): FlowMode['tables'][number] | undefined
    current(): { title: string } | undefined
  } = {
    table: () => undefined,
    current: () => undefined,
  }

  const talk = {
    mode,
    state,
    tables,
    groups,
    key,
    title,
    isMine,
    isOpen,
    phase,
    showGuide,
    place,
    isUnsent,
    isBusy: computed(() => phase.value !== 'idle'),
    find,
    put,
    say,
    show,
    offer,
    dropPassing,
    sayLineOf,
    sayAfterWords: () => sayLineOf(LINES_AFTER_WORDS, { isPassing: true }),
    remove,
    fold,
    ask,
    askAgain,
    stop,
    mayBegin,
    rename,
    titleBy,
    save,
    saveSoon,
    keepNow,
    /** The person has said something: from now on it is kept. */
    began: () => (hasInput = true),
    /** Words that are still being said are in the text box's own journal. */
    hold: (held: boolean) => (isHeld = held),
    useSteps(of: typeof steps, end: typeof finished) {
      steps = of
      finished = end
    },
    /** Takes up an answer that a reload has cut off. */
    resume() {
      if (!state.asking || !isMine) return
      hasInput = true
      void run(state.asking)
    },
    setPlace(id: Id) {
      place.id = id
    },
  }
  return talk
}

export type Conversation = ReturnType<typeof createConversation>
