import { readPageList } from '@/backend/pageText'
import { readDecks, type Card, type Deck } from '@/games/cards'
import { confirmed } from '@/platform/dialogs'
import { loadGames } from '@/records/gameCatalogue'
import { drawOne } from '@/text/draw'
import type { Conversation } from './conversation'
import type { Move } from './flowSession'
import { generateAIPromptWord_Game } from './flowPrompt'
import type { FlowStep } from './flowSteps'

interface GameLine {
  name: string
  en: string
}

const RECOMMENDED = 74
/** Without the list there is the fallback. */
const readGames = () => readPageList<GameLine>(RECOMMENDED).catch(() => [])

const bare = (text: string) => text.replace(/\s/g, '')
const fallback: GameLine = { name: '开心馆', en: 'kaixin' }
/** The last ones of the list are never drawn by chance. */
const drawable = (games: GameLine[]) =>
  games.slice(0, Math.max(0, games.length - 12)).filter(({ en }) => en.includes('kaixin'))

/** Decks go by shorter names. */
const short: Record<string, string> = { qinzi: 'qz', guoxue: 'gx', hunyin: 'hy' }

/** The deck of a game. One that is made of several games takes one of theirs by chance. */
export async function chooseDeck(name: string, decks: readonly Deck[]): Promise<Deck | undefined> {
  const own = decks.find(({ title }) => title === name)
  if (own) return own
  const games = await loadGames().catch(() => [])
  const parts = games.find(({ en }) => en === name)?.cateIds?.map(({ gameName }) => gameName)
  const brief = name.replace(/\w+$/, (end) => short[end] ?? end)
  const isOf = ({ title }: Deck) => (parts?.length ? parts.includes(title) : title.includes(brief))
  return drawOne(decks.filter(isOf)) ?? decks.find(({ title }) => title === fallback.en)
}

/** What was said in a game: the question, the first view, a text for each card, the view in the end. */
const textsOf = ({ history, process }: FlowStep) => history?.process ?? process ?? []

export const labelOf = ({ title = '' }: Pick<Card, 'title'>) =>
  title && !title.endsWith('牌') ? `${title}牌` : title

/**
 * A game of cards about a problem: a word on the radar, the first view, a card for each further thought, and
 * the view in the end. `state.stage`: 0 before it, 1 while the cards are drawn, 2 before the last view.
 */
export function createCardGame(
  talk: Conversation,
  current: () => FlowStep | undefined,
  next: () => Move | undefined,
) {
  const { state } = talk

  const tellLine = (title = '') => `给您推荐的人生游戏为：**${title}**`

  /** Begins with the first question. `isSwitch`: in place of a game, whose line and radar it takes. */
  function start(step: FlowStep, isSwitch = false, words = textsOf(step)[0]) {
    step.history = { ...step.history, process: words ? [words] : [] }
    step.deck = undefined
    state.stage = 1
    state.cards = 0
    const content = { type: 'game', gameName: step.gameName ?? '', keyWords: '' }
    const radar = isSwitch && talk.find(step.gameRadar)
    if (radar) return void (radar.content = content)
    talk.say(
      '请点击图片中心，选择一个有感觉的主题词！\n\n' +
        '如有明确主题，点击一键说，流水说：你遇到了什么问题？是什么事？你的感受是什么？你的想法是什么？！',
    )
    talk.offer({ guide: '随机换游戏', action: 'handleRandomCardGame' })
    step.gameRadar = talk.show('gameRadar', content).id
  }

  function play(step: FlowStep, game: GameLine, isSwitch = false) {
    Object.assign(step, { gameName: game.en, title: game.name.replace(/\s/g, '') })
    const line = isSwitch && talk.find(step.gameLine)
    if (line) line.content = tellLine(step.title)
    else step.gameLine = talk.say(tellLine(step.title)).id
    start(step, isSwitch)
    talk.keepNow()
  }

  async function offerCard(step: FlowStep) {
    const decks = await readDecks().catch(() => undefined)
    if (!decks) return void talk.say('牌还没有取到，请检查网络，再说一句')
    const kept = decks.find(({ title }) => title === step.deck)
    const deck = kept ?? (await chooseDeck(step.gameName ?? '', decks))
    step.deck = deck?.title
    const card = deck?.data[state.cards]
    if (!card) return finishCards()
    talk.offer(
      {
        guide: `抽下一张牌：${labelOf(card)}`,
        action: 'handleDrawNextCardInCardGame',
        data: { gameitem: card, curGameitemTitle: labelOf(card) },
        bold: true,
      },
      {
        guide: '有思路了，结束抽牌',
        action: 'handleFinishCardDrawing',
        data: { curCounter: deck.data.length + 1 },
      },
    )
  }

  function finishCards() {
    if (state.stage === 2) return
    state.stage = 2
    talk.say('**请您总结思考，形成客观认知...**')
    talk.keepNow()
  }

  function sumUp(step: FlowStep) {
    state.stage = 0
    return talk.ask({
      text: generateAIPromptWord_Game({ process: textsOf(step) }),
      ...(step.aiconfig?.key && { key: step.aiconfig.key, service: step.aiconfig.type ?? 'dify' }),
      into: 'table',
      ends: 'step',
    })
  }

  async function answer(step: FlowStep, words: string) {
    if (!words) return undefined
    if (state.stage === 0) {
      if (step.gameName) return start(step, false, words)
      step.history = { ...step.history, process: [words] }
      return talk.ask({ text: words, key: 'game', service: 'coze', into: 'none', ends: 'game' })
    }
    step.history = { ...step.history, process: [...textsOf(step), words] }
    return state.stage === 2 ? sumUp(step) : offerCard(step)
  }

  return {
    answer,
    /** The assistant has named a game; any other answer gets one by chance. */
    async recommended(step: FlowStep, named: string) {
      const games = await readGames()
      // It may say more than the name, and some names begin with others.
      const meant = games.filter(({ name }) => bare(named).includes(bare(name)))
      const game = meant.toSorted((one, other) => other.name.length - one.name.length)[0]
      play(step, game ?? drawOne(drawable(games)) ?? fallback)
    },
    async change() {
      const step = current()
      const content = '这一局已经开始，换了游戏就从头来过。确定要换吗？'
      const isBegun = !!state.stage && !!step && textsOf(step).length > 1
      if (isBegun && !(await confirmed({ title: '提示', content }))) return
      const others = drawable(await readGames()).filter(({ en }) => en !== step?.gameName)
      if (step) play(step, drawOne(others) ?? fallback, true)
    },
    wordPicked(word: string) {
      talk.say(
        `您选择的主题词为：**${word}**\n\n请结合面对的问题，说一说对于这个词的主观看法，包括现状、感受和思考等。`,
      )
    },
    /** Earlier versions handed over the card alone. */
    drawNext(data: { gameitem?: Card } | Card) {
      const card = 'gameitem' in data && data.gameitem ? data.gameitem : (data as Card)
      state.stage = 1
      talk.say(
        state.cards
          ? '请继续点击图片抽牌，并说一说触动、想法、感受。'
          : '点击图片抽牌，并说一说触动、想法、感受！',
      )
      talk.show('image', { type: 'game', url: card.pic, item: card })
      state.cards += 1
      talk.keepNow()
    },
    finishCards,
    sumUp: () => {
      const step = current()
      return step && sumUp(step)
    },
    ended: () => talk.offer({ guide: '再玩一局', action: 'gotoCurItemOnceAgain' }, next()),
    /** Another round is recommended another game. */
    again(step: FlowStep) {
      step.gameName = ''
      step.history = { ...step.history, process: [] }
      Object.assign(state, { stage: 0, cards: 0, isOpening: false })
      talk.say('带着问题，使用开心馆人生游戏，找到答案。')
      talk.keepNow()
    },
  }
}
