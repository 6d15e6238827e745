/*
 * Turns a tapped phrase into the move behind it, and sends a person's own words to the part that
 * answers in this mode. Mode moves are found by a phrase in their text, step moves by an action
 * name or, lacking one, by their text. Summaries gather words from messages and flow tables and go
 * through askFor. The screen has to hand its text box opener to onContinue, since until then
 * continuing does nothing.
 */
import { toast } from '@/platform/dialogs'
import type { Conversation } from './conversation'
import type { Move } from './flowSession'
import {
  generateAIPromptWord_Liushuishuo,
  generateAIPromptWord_Summary,
  generateAIPromptWord_Summary_quanliaotian,
} from './flowPrompt'
import { standingWords } from './followChanges'
import type { Card } from '@/games/cards'
import { isMine, plainWords } from './messageText'
import type { Steps } from './steps'
import { createThinkMode } from './thinkMode'

const PRAISE = 1021

/** Older conversations name a move by its text alone. */
const byText: [phrase: string, action: string][] = [
  ['下一环节', 'gotoNextStepTask'],
  ['继续说', 'continueToInput'],
  ['再玩一局', 'gotoCurItemOnceAgain'],
  ['随机换游戏', 'handleRandomCardGame'],
  ['再抽一张牌', 'gotoCurItemOnceAgain'],
  ['再说一说', 'gotoCurItemOnceAgain'],
  ['开始', 'handleStepTask'],
  ['游戏结束，帮我总结', 'handleGameSummary'],
  ['抽下一张牌：', 'handleDrawNextCardInCardGame'],
  ['有思路了，结束抽牌', 'handleFinishCardDrawing'],
]
/**
 * The first phrase contained in the text wins, so the order of byText counts: 再玩一局，开始 gives
 * gotoCurItemOnceAgain, not handleStepTask. A text without a known phrase gives undefined.
 */
export const guideToAction = (guide: string) =>
  byText.find(([phrase]) => guide.includes(phrase))?.[1]

/** Next moves: those that a step offers, and those of the mode itself. */
export function createGuide(talk: Conversation, steps: Steps) {
  const { mode, state, tables } = talk
  const { config } = mode
  /** Opens the text box; the screen says how. */
  let continueToInput = () => {}

  // One's own chat and think messages from an index on; a message with a table gives what the
  // table says now, and empty ones drop out.
  const said = (from: number) =>
    state.messages
      .slice(from)
      .filter((message) => isMine(message) && ['chat', 'think'].includes(message.type))
      .map((message) => standingWords(message, tables))
      .filter(Boolean)
  // Flow tables come first, then chat bubbles. Think messages are not read here, so that words
  // already standing in a flow table aren't sent twice.
  const everything = () => {
    const bubbles = state.messages
      .filter((message) => isMine(message) && message.type === 'chat')
      .map(plainWords)
    return [tables.allText(), ...bubbles].filter(Boolean).join('\n')
  }
  const isAgent = config.type === 'coze'
  const thinking = createThinkMode(talk)

  async function askFor(text: string, more: Parameters<typeof talk.ask>[0]) {
    // Tests the bare words and not the request in more, which may wrap them in a prompt and so
    // would not look empty.
    if (!text.trim()) return toast('没有可总结的内容', { duration: 5000 })
    if (!(await talk.mayBegin())) return
    talk.began()
    talk.dropPassing()
    await talk.ask(more)
  }

  /** The mode's own moves, each by a phrase that its text contains. */
  const moves: [phrase: string, run: () => unknown][] = [
    ['夸夸我', () => talk.sayLineOf(PRAISE)],
    [
      '全部总结',
      () => {
        const text = everything()
        const asked = isAgent ? text : generateAIPromptWord_Summary(text)
        return askFor(text, { text: asked, subType: 'allSummary' })
      },
    ],
    [
      '来个总结',
      () => {
        // Without an earlier part summary findLastIndex gives -1, which becomes 0, so the whole
        // talk counts. With the last one at index 6 of 10 messages, only indexes 6 to 9 are
        // searched.
        const last = state.messages.findLastIndex(({ subType }) => subType === 'partSummary')
        const text = said(Math.max(last, 0)).join('。 \n')
        const asked = isAgent ? text : generateAIPromptWord_Summary(text)
        return askFor(text, { text: asked, subType: 'partSummary' })
      },
    ],
    [
      '示范一下',
      () => {
        const text = everything()
        const asked = generateAIPromptWord_Liushuishuo(text)
        return askFor(text, { text: asked, service: 'dify', subType: 'allSummary' })
      },
    ],
    ['继续说', () => continueToInput()],
    ['还想问个问题', () => continueToInput()],
    [
      '推荐工具',
      () => {
        const text = everything()
        // A mode may name a separate key for recommendations; without guidekey its ordinary key is
        // used.
        const key = config.guidekey ?? config.key
        return askFor(text, { text, key, service: 'dify', subType: 'allSummary' })
      },
    ],
  ]

  type Action = (data: Record<string, unknown>) => unknown
  /** What a game has offered stays in the talk, but must not touch the steps after it. */
  const inGame =
    (act: Action): Action =>
    (data) =>
      steps.current()?.type === 'game' ? act(data) : toast('请先从步骤里回到这个游戏')

  // The keys have to match the action names in byText and those that arrive in a Move, because run
  // looks them up as strings.
  const actions: Record<string, Action> = {
    gotoNextStepTask: () => steps.goOn(),
    continueToInput: () => continueToInput(),
    gotoCurItemOnceAgain: () =>
      steps.current()?.type === 'ailiushui' ? continueToInput() : steps.repeat(),
    handleRandomCardGame: inGame(() => steps.game.change()),
    handleStepTask: () => steps.run(),
    gotoOtherStepTask: () => steps.showList(),
    process_ailiushui_allSummary: () => {
      const text = everything()
      return askFor(text, { text: generateAIPromptWord_Summary_quanliaotian(text) })
    },
    handleGameSummary: inGame(() => steps.game.sumUp()),
    handleDrawNextCardInCardGame: inGame((data) => steps.game.drawNext(data as unknown as Card)),
    handleFinishCardDrawing: inGame(() => steps.game.finishCards()),
  }

  return {
    texts: config.guide ?? [],
    // Calls through the variable, so that an opener set later by onContinue is used. Handing out
    // continueToInput itself would keep the empty function.
    open: () => continueToInput(),
    onContinue: (open: () => void) => (continueToInput = open),
    /** A move of the mode itself, by its text. */
    take: (text: string) =>
      talk.isBusy.value
        ? toast('AI输出中，请稍等...')
        : moves.find(([phrase]) => text.includes(phrase))?.[1](),
    /** A move that a step has offered. */
    run({ guide, action = guideToAction(guide), data = {} }: Move) {
      // Refuses before began(), so a tap during an answer changes nothing in the talk.
      if (talk.isBusy.value) return toast('AI输出中，请稍等...')
      talk.began()
      // Object.hasOwn keeps inherited names such as toString from being called as moves. An
      // unknown action does nothing and gives undefined.
      return action && Object.hasOwn(actions, action) ? actions[action]!(data) : undefined
    },
    /** What follows when somebody has said something. */
    async answer(words: string, pictures: string[]) {
      if (config.worktype === 'ailiushui') await talk.sayAfterWords()
      else if (config.worktype === 'aiStepTasks') await steps.answer(words, pictures)
      else if (config.worktype === 'aithinkmode') await thinking.answer(words)
      else await talk.ask({ text: words, pictures })
      // Set after the awaited answer; a mode without guide texts, or with an empty list, gets
      // false.
      talk.showGuide.value = !!config.guide?.length
    },
  }
}
