/*
 * Decides by the type of a step what happens when it begins and what later words do. The caller
 * takes begin or answer from the ways table, and these speak, show or ask through the shared talk,
 * whose state holds the root and the position. What was said is kept twice on the step, in records
 * and in history, and later prompts are built from both. An assistant's answer comes back through
 * fileAnswer, which also keeps its conclusion.
 */
import { loadTools } from '@/records/toolCatalogue'
import { createCardGame } from './cardGame'
import { createCards } from './cards'
import type { Conversation } from './conversation'
import type { FlowMessage, Move } from './flowSession'
import { noteShown } from './followChanges'
import { goToGame } from './linkGame'
import {
  containsInOrder,
  conclusionOf,
  fillTemplate,
  followUpText,
  idOf,
  openingText,
  roundOf,
  stepIds,
} from './stepPrompts'
import { nextOpenStep, placeOf, stepAt, type FlowStep, type StepHistory } from './flowSteps'
import { readStudy } from './study'

export const talkOn: Move = { guide: '继续说', action: 'continueToInput' }
export const again: Move = { guide: '再玩一局', action: 'gotoCurItemOnceAgain' }
export const next: Move = { guide: '下一环节', action: 'gotoNextStepTask' }

/** What each kind of step does at first, and with each later word. */
export function createStepWays(talk: Conversation) {
  const { state } = talk
  // Looked up anew at each call, since the position moves; undefined until the root is built.
  const current = () => state.root && stepAt(state.root, state.position)
  const hasNext = () => !!state.root && !!nextOpenStep(state.root, state.position)
  const cards = createCards(talk, current)
  const game = createCardGame(talk, current, () => (hasNext() ? next : undefined))

  // ---- what was said ----

  function historyOf(step: FlowStep) {
    // The turn is filed under the step's place as placeOf gives it, and made on first use. The
    // root has to exist by then.
    const index = placeOf(state.root!, state.position)
    const empty = { index, myInputs: [], aiOutputs: [], aiConclusions: [], thinkSummary: [] }
    step.history ??= {}
    return (step.history[index] ??= empty) as StepHistory
  }

  /** Keeps a text for later steps; `shown` are the messages in which people see it. */
  function file(
    step: FlowStep,
    kind: 'myInputs' | 'aiOutputs',
    text: string,
    shown: readonly FlowMessage[],
  ) {
    if (!text) return
    step.records ??= { myInputs: [], aiOutputs: [], aiConclusions: [], thinkSummary: [] }
    // Both stores are needed: templates read records by the step's id, while the prompts of the
    // rounds and the check for a missing problem read history.
    step.records[kind].push(text)
    historyOf(step)[kind].push(text)
    noteShown(step, text, shown, talk.tables)
  }

  // ---- ways to begin a step ----

  /** The step's own opening words, in place of those that nobody answered. */
  function open(step: FlowStep) {
    const text = step.answer || step.aiconfig?.answer
    const picture = step.answerpic || step.aiconfig?.answerpic
    if (text) talk.say(text)
    if (picture) talk.show('image', { url: picture, type: 'chat' })
  }

  // A step with its own key is asked with that key, and as 'dify' if no type is given. Ending as
  // 'step' makes the finished answer count as this step's own.
  const askStep = (step: FlowStep, text: string, pictures?: string[]) =>
    talk.ask({
      text,
      pictures,
      ...(step.aiconfig?.key && { key: step.aiconfig.key, service: step.aiconfig.type ?? 'dify' }),
      into: step.type === 'aithink' && step.render !== 'text' ? 'table' : 'talk',
      ends: 'step',
    })

  /** A thought or a talk begins with what was said before; without that, the person begins. */
  async function begin(step: FlowStep, words: string, pictures?: string[]) {
    if (step.inputTemplate) return askStep(step, fillTemplate(step.inputTemplate, state.root!))
    const round = roundOf(state.root!, state.position)
    if (round?.lacksProblem) return open(step)
    // The opening text has to be made before the problem is pushed. Pushed first, it would be read
    // back as the person's words, and the findings would be wrapped around it a second time.
    const text = openingText(state.root!, state.position, words)
    if (round?.problem) historyOf(step).myInputs.push(round.problem)
    if (text) return askStep(step, text, pictures)
    if (text === '') {
      // The caller has already cleared this flag. Setting it again makes the next words run begin
      // once more, now with a problem on record.
      state.isOpening = true
      return void talk.say('请描述您遇到的问题...')
    }
    // Nothing leads over to it: it answers like a later turn.
    if (words || pictures?.length) return followUp(step, words, pictures)
    if (step.type === 'aithink') open(step)
  }

  async function study(step: FlowStep, kind = step.studyType) {
    const texts = await readStudy(kind)
    if (!texts.length) return
    // Hidden study texts are still filed, with no messages to show for them, so that the template
    // filled below can quote them.
    const isHidden = step.hideStudyContent && kind === '易经'
    const shown = isHidden ? [] : texts.map((text) => talk.say(text))
    file(step, 'aiOutputs', texts.join('\n'), shown)
    if (isHidden) {
      const text = step.inputTemplate ? fillTemplate(step.inputTemplate, state.root!) : ''
      if (text && idOf(step) === stepIds.hiddenStudy) await askStep(step, text)
      return
    }
    talk.offer(talkOn, hasNext() && next)
  }

  // The order of the checks counts: the step's own ruler mark comes before the general one, and
  // both before the question that is asked once. Whatever matches none goes to the assistant.
  async function followUp(step: FlowStep, words: string, pictures?: string[]) {
    if (idOf(step) === stepIds.firstRound && !words) return
    if (idOf(step) === stepIds.ruler && containsInOrder(words, step.matchText)) {
      return study(step, '阅读标尺')
    }
    if (containsInOrder(words, '标尺标尺')) return study(step, '素养库')
    if (idOf(step) === stepIds.studyThenAsk && step.inputTemplate && !step.requestTimes) {
      // Counted before the template is filled, so an empty result isn't tried again; the words
      // then go on as an ordinary turn.
      step.requestTimes = 1
      const text = fillTemplate(step.inputTemplate, state.root!)
      if (text) return askStep(step, text)
    }
    return askStep(step, followUpText(step, words), pictures)
  }

  /** An exercise to read and do, named by its line in the catalogue. */
  async function exercise(step: FlowStep) {
    // A catalogue that can't be loaded counts as empty, so the step shows and offers nothing.
    const tools = await loadTools().catch(() => [])
    const tool = tools.find(({ title }) => title === (step.healthName || '自然养生操'))
    if (!tool || tool.subMain === 'game') return
    // The ids come from the link where it has them: "cateId=5&id=12" gives id 12 and cateId 5,
    // because the match minds case and "Id=" isn't "id=". Otherwise the tool's own fields serve.
    const found = {
      id: /id=(\d+)/.exec(tool.link)?.[1] ?? tool.key,
      cateId: /cateId=(\d+)/.exec(tool.link)?.[1] ?? tool.cateId,
    }
    talk.show('article', { type: 'aihealth', ...found })
    talk.offer(hasNext() ? next : again)
  }

  /** The writing panel stands at the end, below whatever was said, and begins with it. */
  const showWriting = ({ title }: FlowStep, words: string) =>
    state.messages.at(-1)?.type === 'aiproduction' || talk.show('aiproduction', { title, words })

  /** What each kind does at first, and with each later word. */
  type Way = (step: FlowStep, words: string, pictures?: string[]) => unknown
  const ways: Record<string, { begin: Way; answer: Way }> = {
    ailiushui: { begin: open, answer: () => talk.offer(talkOn, hasNext() && next) },
    aithink: { begin, answer: followUp },
    aichat: { begin, answer: followUp },
    aihealth: { begin: exercise, answer: followUp },
    randomStudy: { begin: (step) => study(step), answer: followUp },
    onecardgame: {
      begin(step) {
        open(step)
        step.cardInfo = undefined // the new card isn't turned yet
        cards.lay('onecardgame')
      },
      answer: followUp,
    },
    threecardgame: {
      begin(step) {
        // Reset before laying, so that a repeated game doesn't go on from the count of the last
        // one.
        state.cards = 0
        open(step)
        cards.layThree()
      },
      // The moves are offered only when layThree returns something falsy.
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
      begin: showWriting,
      answer: showWriting,
    },
    game: { begin: open, answer: (step, words) => game.answer(step, words) },
    link: { begin: (step) => goToGame(talk, step), answer: followUp },
  }

  /** An answer belongs to its step, and so does what it comes to. */
  function fileAnswer(step: FlowStep, text: string, shown: readonly FlowMessage[]) {
    // Filing comes first, because it creates the records that the conclusion is added to.
    file(step, 'aiOutputs', text, shown)
    const conclusion = conclusionOf(text, step.aiConclusions_key)
    if (!conclusion) return
    step.records?.aiConclusions.push(conclusion)
    // History holds conclusions as labelled sections, whose values are joined later, while records
    // hold the bare text for templates.
    historyOf(step).aiConclusions.push({ 结论: conclusion })
    // The conclusion is tied to the chat bubbles if there are some, else to whatever shows the
    // answer.
    const bubble = shown.filter(({ type }) => type === 'chat')
    noteShown(step, conclusion, bubble.length ? bubble : shown, talk.tables)
  }

  return { current, hasNext, cards, game, open, file, fileAnswer, ways }
}
