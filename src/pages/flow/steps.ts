import { computed } from 'vue'
import { loadTools } from '@/records/toolCatalogue'
import { createCardGame } from './cardGame'
import { createCards } from './cards'
import type { Conversation } from './conversation'
import { readMode, type RawStep } from './flowMode'
import type { Asking, Move } from './flowSession'
import { goToGame } from './linkGame'
import { readStudy } from './study'
import {
  allCompleted,
  branches,
  buildSteps,
  completeStep,
  nextOpenStep,
  nextPosition,
  parentOf,
  pathTo,
  placeOf,
  START,
  stepAt,
  type Position,
  type StepNode,
} from './stepTree'
import {
  conclusionOf,
  containsInOrder,
  fillTemplate,
  followUpText,
  idOf,
  openingText,
  stepIds,
} from './stepPrompts'

const talkOn: Move = { guide: '继续说', action: 'continueToInput' }
const again: Move = { guide: '再玩一局', action: 'gotoCurItemOnceAgain' }
const next: Move = { guide: '下一环节', action: 'gotoNextStepTask' }

/** What entering a step does before the person says anything. */
interface Entry {
  /** The list of steps shows, always or when the person chose from it. */
  list: 'always' | 'chosen' | 'never'
  /** Its opening words show. */
  opens: boolean
  /** It begins by itself, else with the next words. */
  runs: boolean
}
const entries = {
  runs: { list: 'always', opens: false, runs: true },
  opensAndRuns: { list: 'always', opens: true, runs: true },
  waits: { list: 'always', opens: true, runs: false },
  round: { list: 'chosen', opens: true, runs: false },
  part: { list: 'never', opens: true, runs: false },
} as const satisfies Record<string, Entry>

export function entryOf(step: StepNode, parent: { cateId?: unknown }): Entry | undefined {
  const id = idOf(step)
  switch (step.type) {
    case 'aiproduction':
    case 'onecardgame':
    case 'threecardgame':
    case 'aiwordsimagine':
      return entries.runs
    case 'game':
    case 'link':
    case 'ailiushui':
    case 'aihealth':
    case 'randomStudy':
      if (step.trigger === 'user') return entries.waits
      return id === stepIds.studyThenAsk ? entries.opensAndRuns : entries.runs
    case 'aichat':
      return step.inputTemplate ? entries.waits : entries.opensAndRuns
    case 'aithink':
      if (stepIds.rounds.includes(idOf(parent)) || id === stepIds.firstRound) return entries.round
      if (stepIds.parts.slice(0, 2).includes(id)) return entries.part
      return step.inputTemplate ? entries.waits : entries.runs
    default:
      return undefined
  }
}

/** Leads through the steps of a mode: which one is on, how it begins, what its answers are for. */
export function createSteps(talk: Conversation) {
  const { mode, state } = talk
  const current = () => state.root && stepAt(state.root, state.position)
  const hasNext = () => !!state.root && !!nextOpenStep(state.root, state.position)
  const cards = createCards(talk, current)
  const game = createCardGame(talk, current, () => (hasNext() ? next : undefined))

  // ---- what was said ----

  function historyOf(step: StepNode) {
    const index = placeOf(state.root!, state.position)
    const empty = { index, myInputs: [], aiOutputs: [], aiConclusions: [], thinkSummary: [] }
    step.history ??= {}
    return (step.history[index] ??= empty)
  }

  function file(step: StepNode, kind: 'myInputs' | 'aiOutputs', text: string) {
    if (!text) return
    step.records ??= { myInputs: [], aiOutputs: [], aiConclusions: [], thinkSummary: [] }
    step.records[kind].push(text)
    historyOf(step)[kind].push(text)
  }

  // ---- ways to begin a step ----

  /** The step's own opening words, in place of those that nobody answered. */
  function open(step: StepNode) {
    const text = step.answer || step.aiconfig?.answer
    const picture = step.answerpic || step.aiconfig?.answerpic
    if (text) talk.say(text)
    if (picture) talk.show('image', { url: picture, type: 'chat' })
  }

  const askStep = (step: StepNode, text: string, pictures?: string[]) =>
    talk.ask({
      text,
      pictures,
      ...(step.aiconfig?.key && { key: step.aiconfig.key, service: step.aiconfig.type ?? 'dify' }),
      into: step.type === 'aithink' && step.render !== 'text' ? 'table' : 'talk',
      ends: 'step',
    })

  /** A thought or a talk begins with what was said before; without that, the person begins. */
  async function begin(step: StepNode, words: string, pictures?: string[]) {
    if (step.inputTemplate) return askStep(step, fillTemplate(step.inputTemplate, state.root!))
    const text = openingText(state.root!, state.position, words)
    if (text) return askStep(step, text, pictures)
    if (text === '') {
      state.isOpening = true
      return void talk.say('请描述您遇到的问题...')
    }
    // Nothing leads over to it: it answers like a later turn.
    if (words || pictures?.length) return followUp(step, words, pictures)
    if (step.type === 'aithink') open(step)
  }

  async function study(step: StepNode, kind = step.studyType) {
    const texts = await readStudy(kind)
    if (!texts.length) return
    file(step, 'aiOutputs', texts.join('\n'))
    if (step.hideStudyContent && kind === '易经') {
      const text = step.inputTemplate ? fillTemplate(step.inputTemplate, state.root!) : ''
      if (text && idOf(step) === stepIds.hiddenStudy) await askStep(step, text)
      return
    }
    for (const text of texts) talk.say(text)
    talk.offer(talkOn, hasNext() && next)
  }

  async function followUp(step: StepNode, words: string, pictures?: string[]) {
    if (idOf(step) === stepIds.firstRound && !words) return
    if (idOf(step) === stepIds.ruler && containsInOrder(words, step.matchText)) {
      return study(step, '阅读标尺')
    }
    if (containsInOrder(words, '标尺标尺')) return study(step, '素养库')
    if (idOf(step) === stepIds.studyThenAsk && step.inputTemplate && !step.requestTimes) {
      step.requestTimes = 1
      const text = fillTemplate(step.inputTemplate, state.root!)
      if (text) return askStep(step, text)
    }
    return askStep(step, followUpText(step, words), pictures)
  }

  /** An exercise to read and do, named by its line in the catalogue. */
  async function exercise(step: StepNode) {
    const tools = await loadTools().catch(() => [])
    const tool = tools.find(({ title }) => title === (step.healthName || '自然养生操'))
    if (!tool || tool.subMain === 'game') return
    const found = {
      id: /id=(\d+)/.exec(tool.link)?.[1] ?? tool.key,
      cateId: /cateId=(\d+)/.exec(tool.link)?.[1] ?? tool.cateId,
    }
    talk.show('article', { type: 'aihealth', ...found })
    talk.offer(hasNext() ? next : again)
  }

  /** What each kind does at first, and with each later word. */
  type Way = (step: StepNode, words: string, pictures?: string[]) => unknown
  const ways: Record<string, { begin: Way; answer: Way }> = {
    ailiushui: { begin: open, answer: () => talk.offer(talkOn, hasNext() && next) },
    aithink: { begin, answer: followUp },
    aichat: { begin, answer: followUp },
    aihealth: { begin: exercise, answer: followUp },
    randomStudy: { begin: (step) => study(step), answer: followUp },
    onecardgame: {
      begin(step) {
        open(step)
        cards.lay('onecardgame')
      },
      answer: followUp,
    },
    threecardgame: {
      begin(step) {
        state.cards = 0
        open(step)
        cards.layThree()
      },
      answer: () => cards.layThree() || talk.offer(talkOn, hasNext() && next),
    },
    aiwordsimagine: {
      begin() {
        talk.say('点击中心，选择主题词。')
        const content = { type: 'aiwordsimagine', gameName: 'kaixin', keyWords: '' }
        talk.show('gameRadar', { ...content, customTextKey: '2053' })
      },
      answer: () => talk.offer(talkOn, hasNext() && next),
    },
    aiproduction: {
      begin: ({ title }) =>
        talk.state.messages.at(-1)?.type === 'aiproduction' || talk.show('aiproduction', { title }),
      answer: () => {},
    },
    game: { begin: open, answer: (step, words) => game.answer(step, words) },
    link: { begin: (step) => goToGame(talk, step), answer: followUp },
  }

  async function run(words = '', pictures?: string[]) {
    const step = current()
    if (!step) return
    const way = ways[step.type]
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

  async function enter(isChosen: boolean) {
    const step = current()
    if (!step || !state.root) return
    state.isOpening = true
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
    if (step.type === 'aichat') state.position = START
    if (step.type === 'aithink') {
      const level = pathTo(state.root, state.position).length - 1
      state.position = state.position.map((index, at) =>
        at < level ? index : 0,
      ) as unknown as Position
    }
    if (step.type === 'aichat' || step.type === 'aithink') state.conversations = {}
    if (step.type === 'game') return game.again(step)
    await enter(true)
  }

  async function answer(words: string, pictures?: string[]) {
    const step = current()
    if (!step || !state.root) return
    file(step, 'myInputs', words)
    state.curTaskCompleted = allCompleted(state.root.children)
    if (state.curTaskCompleted) return showList(false)
    await run(words, pictures)
  }

  function finished({ ends }: Asking, text: string) {
    const step = current()
    if (!ends || !step) return undefined
    if (ends === 'game') return game.recommended(step, text)
    file(step, 'aiOutputs', text)
    const conclusion = conclusionOf(text, step.aiConclusions_key)
    if (conclusion) {
      step.records?.aiConclusions.push(conclusion)
      historyOf(step).aiConclusions.push({ 结论: conclusion })
    }
    if (step.type === 'game') return game.ended()
    if (step.type === 'onecardgame' || step.type === 'link') {
      return talk.offer(talkOn, hasNext() && next)
    }
    if (hasNext()) return talk.offer(talkOn, next)
    return talk.offer(idOf(step) === stepIds.talksOn && talkOn, again)
  }

  talk.useSteps({ table: () => current()?.table, current }, finished)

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
      const said = Object.values(current()?.history ?? {}).flatMap(({ myInputs }) => myInputs)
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
    wordPicked(isGame: boolean, word: string) {
      if (isGame) return game.wordPicked(word)
      talk.say(`您选择的心理词汇为：**${word}**`)
      talk.offer(hasNext() && next)
    },
    /** The writing panel's text is the step's own answer. */
    written(text: string) {
      const step = current()
      if (!step || !text) return
      talk.say(text)
      file(step, 'aiOutputs', text)
      talk.offer(hasNext() && next)
      talk.keepNow()
    },
  }
}

export type Steps = ReturnType<typeof createSteps>
