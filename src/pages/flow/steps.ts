import { computed } from 'vue'
import { answerPrice } from '@/session/purse'
import { answerTable } from './allSwitch'
import type { Conversation } from './conversation'
import { readMode, type RawStep } from './flowMode'
import type { Asking, FlowMessage } from './flowSession'
import { followChanges } from './followChanges'
import { isMine, plainWords } from './messageText'
import { entryOf } from './stepEntry'
import { historyOf, idOf, stepIds } from './stepPrompts'
import {
  allCompleted,
  branches,
  buildSteps,
  completeStep,
  forgetPast,
  moved,
  nextPosition,
  parentOf,
  pathTo,
  type FlowStep,
  type Position,
} from './flowSteps'
import { again, createStepWays, next, talkOn } from './stepWays'

/** Leads through the steps of a mode: which one is on, how it begins, what its answers are for. */
export function createSteps(talk: Conversation) {
  const { mode, state } = talk
  const { current, hasNext, cards, game, open, file, fileAnswer, ways } = createStepWays(talk)

  async function run(words = '', pictures?: string[]) {
    const step = current()
    if (!step) return
    const way = ways[step.type]
    followChanges(state, talk.tables)
    const isBeginning = state.isOpening
    state.isOpening = false
    await (isBeginning ? way?.begin : way?.answer)?.(step, words, pictures)
    talk.keepNow()
  }

  // ---- moving ----

  /** All steps, or those that lead to the current one. One list is enough: the last one moves down. */
  function showList(isWhole = true) {
    if (!state.root || !branches(state.root.children)) return
    const last = state.messages.findLastIndex(({ type }) => type === 'steps')
    if (last >= 0) state.messages.splice(last, 1)
    talk.show('steps', { title: `${mode.name}步骤` }, { fold: isWhole })
  }

  /** Where all steps are done, nothing answers any more, but for one that somebody begins again. */
  function reopen() {
    if (!state.root || !allCompleted(state.root.children)) return
    for (const step of pathTo(state.root, state.position)) step.completed = false
  }

  async function enter(isChosen: boolean) {
    const step = current()
    if (!step || !state.root) return
    reopen()
    state.isOpening = true
    state.failed = undefined // an answer to the step before would be taken for one to this
    for (const above of pathTo(state.root, state.position).slice(0, -1)) above.fold = false
    const entry = entryOf(step, parentOf(state.root, state.position))
    if (!entry) return talk.keepNow()
    if (mode.config.newConversation && step.newConversation) state.conversations = {}
    if (entry.list === 'always' || (entry.list === 'chosen' && isChosen)) {
      showList(!state.messages.some(({ role }) => role === 'my'))
    }
    if (entry.opens) open(step)
    talk.keepNow()
    if (entry.runs) await run()
    // Where only the opening was missing, the next words already answer it.
    else if (['ailiushui', 'game'].includes(step.type)) state.isOpening = false
    talk.keepNow()
  }

  /** Back to a step that leads here: the next words begin what is below it. */
  function climb(level: number) {
    talk.began()
    state.position = moved(state.position, level, state.position[level]!)
    showList()
    talk.keepNow()
  }

  function moveTo(position: Position) {
    talk.began()
    state.position = position
    state.stage = 0
    return enter(true)
  }

  function goOn() {
    if (!state.root) return
    talk.began()
    completeStep(state.root, state.position)
    state.position = nextPosition(state.root, state.position) ?? state.position
    state.stage = 0
    return enter(false)
  }

  /** Plays a step again: talks from the first step of all, thoughts from the first beside them. */
  async function repeat() {
    const step = current()
    if (!step || !state.root) return
    talk.began()
    if (step.type === 'aichat' || step.type === 'aithink') {
      const level = step.type === 'aichat' ? 0 : pathTo(state.root, state.position).length - 1
      forgetPast((level ? parentOf(state.root, state.position) : state.root).children)
      state.position = moved(state.position, level, 0)
      state.conversations = {}
    }
    if (step.type === 'game') {
      reopen()
      return game.again(step)
    }
    await enter(true)
  }

  async function answer(words: string, pictures?: string[]) {
    const step = current()
    if (!step || !state.root) return
    const known = new Set(step.shown?.flatMap(({ messages }) => messages))
    const from = state.messages.findLastIndex((one) => !isMine(one) || known.has(one.id)) + 1
    file(step, 'myInputs', words, state.messages.slice(from))
    state.curTaskCompleted = allCompleted(state.root.children)
    if (state.curTaskCompleted) return showList(false)
    await run(words, pictures)
  }

  function finished(asking: Asking, text: string) {
    const { ends, message, table } = asking
    const step = current()
    if (!ends || !step) return undefined
    if (ends === 'game') return game.recommended(step, text)
    const isShown = ({ id, tablesData }: FlowMessage) =>
      id === message || (!!table && tablesData === table)
    fileAnswer(step, text, state.messages.filter(isShown))
    if (step.type === 'game') return game.ended()
    if (step.type === 'onecardgame' || step.type === 'link') {
      return talk.offer(talkOn, hasNext() && next)
    }
    if (hasNext()) return talk.offer(talkOn, next)
    return talk.offer(idOf(step) === stepIds.talksOn && talkOn, again)
  }

  const table = () => {
    const step = current()
    return step && answerTable(step)
  }
  talk.useRules({ table, current, finished })

  const readStep = ({ cateId = '', subDomain = mode.tenant }: RawStep) =>
    readMode(cateId, subDomain)
  const build = async () => void (state.root = await buildSteps(mode, readStep))

  return {
    current,
    cards,
    game,
    /** From the mode to the step that is on; empty where there is nothing to choose. */
    breadcrumb: computed(() =>
      state.root && branches(state.root.children) ? pathTo(state.root, state.position) : [],
    ),
    async begin(enters: boolean) {
      if (!mode.steps.length) return
      await build()
      if (enters) await enter(false)
    },
    /** A stored conversation goes on where it was; nothing of it begins anew. */
    async restore() {
      if (!mode.steps.length) return
      if (!state.root) await build()
      // Older conversations don't tell whether their step has begun.
      const said = historyOf(current()).flatMap(({ myInputs }) => myInputs)
      state.isOpening ??= !said.length
    },
    /** Somebody comes back from a game, with a card to talk about. */
    cameBack: () => void talk.offer(talkOn, hasNext() && next),
    answer,
    run,
    moveTo,
    goOn,
    repeat,
    showList,
    climb,
    /** Hides what is below a step in the list, or shows it. */
    fold(step: FlowStep) {
      step.fold = !step.fold
      talk.saveSoon()
    },
    wordPicked(isGame: boolean, word: string) {
      if (isGame) return game.wordPicked(word)
      talk.say(`您选择的心理词汇为：**${word}**`)
      talk.offer(hasNext() && next)
    },
    /** The writing panel's text so far: it grows in a message, whose id this gives. */
    write(text: string, id: string): string {
      talk.began()
      const message = talk.find(id)
      if (message) message.content = text
      else if (!id && text) return talk.say(text).id
      return id
    },
    /** It is the step's own answer, unless somebody went on to another one meanwhile. */
    written(id: string) {
      const step = current()
      const message = talk.find(id)
      if (!message) return
      message.points = answerPrice.score
      if (step?.type === 'aiproduction') {
        file(step, 'aiOutputs', plainWords(message), [message])
        talk.offer(hasNext() && next)
      }
      talk.keepNow()
    },
  }
}

export type Steps = ReturnType<typeof createSteps>
