import { computed, ref, shallowRef } from 'vue'
import { answerStream, isOwnService, stopAnswer } from '@/ai/answerStream'
import { confirmed, toast } from '@/platform/dialogs'
import { rememberPlace } from '@/platform/pages'
import { openCharge, readPurse } from '@/session/purse'
import type { SheetFill } from '@/sheets/fill/sheetFill'
import { uuid } from '@/text/ids'
import { splitAnswer } from './answerParts'
import { mayAsk } from './askingRight'
import { bookAnswer } from './bookAnswer'
import type { AnswerTable } from './allSwitch'
import type { FlowMode } from './flowMode'
import type { Asking, TalkState } from './flowSession'
import { SIMPLE, type FlowTables } from './flowTables'
import type { TalkKeeper } from './keepTalk'
import type { TalkMessages } from './talkMessages'

/** 1 / 2500, as the back end charges. */
const POINTS_PER_TOKEN = 0.0004

const NO_POINTS = '积分余额不足'

/** What a question to an assistant needs beside its text. */
export type Question = Pick<Asking, 'text'> &
  Partial<Pick<Asking, 'pictures' | 'key' | 'service' | 'into' | 'ends' | 'subType'>>

/** What the steps of a mode say about answers; a mode without any says nothing. */
interface AnswerRules {
  /** An empty table of the current step. */
  table: () => AnswerTable | undefined
  current: () => { title: string } | undefined
  /** What becomes of a whole answer. */
  finished: (asking: Asking, answer: string) => unknown
}

/** Questions to the assistants of a conversation, one at a time, and where their answers go. */
export function askAssistant(
  { config }: FlowMode,
  state: TalkState,
  tables: FlowTables,
  messages: TalkMessages,
  keeper: TalkKeeper,
) {
  /** "asked": nothing has come yet. */
  const phase = ref<'idle' | 'asked' | 'answering'>('idle')
  /** The newest answer as it comes, wherever it is laid. */
  const heard = shallowRef<{ id: string; text: string }>()
  let rules: AnswerRules = {
    table: () => undefined,
    current: () => undefined,
    finished: () => {},
  }

  /** Lays an answer out as far as it is there: a table, a bubble, or both. */
  function laidOut(asking: Asking) {
    let fill: SheetFill | undefined
    let fed = 0
    const entry = rules.table()
    const isSimple = entry?.aitip === SIMPLE
    // Somebody may have deleted what an earlier try had brought.
    if (!tables.find(asking.table ?? '')) asking.table = undefined
    if (!messages.find(asking.message)) asking.message = undefined
    return (whole: string) => {
      const { table, talk } =
        asking.into === 'table' && entry ? splitAnswer(whole, isSimple) : { table: '', talk: whole }
      if (table) {
        if (!asking.table) {
          asking.table = tables.put(entry!)
          const message = { role: 'ai', type: 'think', content: '' } as const
          messages.put({ ...message, title: rules.current()?.title, tablesData: asking.table })
        }
        fill ??= tables.fill(asking.table)
        if (table.length > fed) fill?.add(table.slice(fed))
        fed = Math.max(fed, table.length)
      }
      const bubble = messages.find(asking.message)
      if (bubble) {
        if (talk) bubble.content = talk
        else {
          // What looked like talk was the beginning of a table.
          state.messages = state.messages.filter((message) => message !== bubble)
          asking.message = undefined
        }
        // Whoever deletes an answer that still grows doesn't get it back.
      } else if (talk && !asking.message) {
        asking.message = messages.say(talk).id
      }
    }
  }

  function count(asking: Asking, tokens: number) {
    state.usage = {
      total_usage: state.usage.total_usage + tokens,
      type: asking.service,
      thinkId: Number(keeper.place.id),
    }
    const last = state.messages.at(-1)
    if (last?.role === 'ai') {
      last.usage = tokens
      last.points = Math.round(tokens * POINTS_PER_TOKEN * 10_000) / 10_000
    }
    if (isOwnService(asking.service)) return
    const remark = `${keeper.title.value}_${keeper.place.id}`
    void bookAnswer(tokens, remark).catch((error: unknown) => console.warn('not booked', error))
  }

  async function run(asking: Asking) {
    phase.value = 'asked'
    const lay = asking.into === 'none' ? () => {} : laidOut(asking)
    const answer = await answerStream(asking, (whole) => {
      phase.value = 'answering'
      if (asking.into !== 'none') heard.value = { id: asking.turn, text: whole }
      lay(whole)
    })
    state.asking = undefined
    if (answer.conversation) state.conversations[asking.key] = answer.conversation
    const isSilent = !answer.text.trim() && asking.into !== 'none' && !asking.isStopped
    if (answer.ending === 'done' && !isSilent) {
      // The next summary begins behind this one, if it is whole.
      const bubble = messages.find(asking.message)
      if (bubble && !asking.isStopped) bubble.subType = asking.subType
      if (answer.tokens) count(asking, answer.tokens)
      if (answer.isShort) toast(NO_POINTS, { duration: 3000 })
      else if (answer.isCut) toast('回答达到了长度上限，没有写完', { duration: 3000 })
      await rules.finished(asking, answer.text)
    } else {
      // What came so far stays; asked again, the answer takes its place.
      state.failed = { asking, message: answer.message }
    }
    phase.value = 'idle'
    void readPurse().catch(() => {})
    await keeper.save()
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
      remark: `${keeper.title.value.slice(0, 10)}_${keeper.place.id}`,
    }
    phase.value = 'asked'
    keeper.keepNow()
    return run(state.asking)
  }

  async function askAgain() {
    const { failed } = state
    if (!failed || phase.value !== 'idle') return
    // Whoever was refused for want of points is led to them; a lost answer is paid for already.
    if (failed.message.includes(NO_POINTS) && !(await mayBegin())) return
    if (state.failed !== failed) return // tapped twice
    const { isStopped, ...asking } = failed.asking
    state.failed = undefined
    // What the back end had answered meanwhile is paid for, and whole unless somebody stopped it.
    state.asking = isStopped ? { ...asking, turn: uuid(24) } : asking
    keeper.keepNow()
    void run(state.asking)
  }

  /** Ends other work of the AI in this conversation. */
  let stopWork = () => {}
  function stop() {
    if (!state.asking) return stopWork()
    state.asking.isStopped = true
    return stopAnswer(state.asking)
  }

  /** Other work of the AI, which keeps questions waiting like an answer. */
  async function work(run: () => Promise<unknown>, end: () => void) {
    phase.value = 'answering'
    stopWork = end
    try {
      await run()
    } finally {
      phase.value = 'idle'
      stopWork = () => {}
    }
  }

  /** Whether the person may say something that is answered; else they were told why not. */
  async function mayBegin(): Promise<boolean> {
    if (phase.value !== 'idle') {
      toast('AI输出中，请稍等...')
      return false
    }
    const isHere = rememberPlace()
    // Something else may have begun while the points were looked up.
    if (await mayAsk()) return phase.value === 'idle'
    if (!isHere()) return false
    const content = `${NO_POINTS}，请充值后使用！`
    if (await confirmed({ content, confirmText: '去充值', confirmColor: 'var(--warning)' })) {
      openCharge(1)
    }
    return false
  }

  return {
    phase,
    heard,
    isBusy: computed(() => phase.value !== 'idle'),
    ask,
    askAgain,
    work,
    stop,
    mayBegin,
    useRules: (given: AnswerRules) => void (rules = given),
    /** Takes up an answer that a reload has cut off. */
    resume() {
      const { asking } = state
      if (!asking || !keeper.isMine) return
      keeper.began()
      if (isOwnService(asking.service)) return void run(asking)
      // Asked again, an outside service would be paid again: that is for the person to say.
      state.asking = undefined
      state.failed = { asking, message: '回答中断了' }
      keeper.keepNow()
    },
  }
}
