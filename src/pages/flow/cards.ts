import { drawCard } from '@/games/drawCard'
import { toast } from '@/platform/dialogs'
import type { Conversation } from './conversation'
import type { FlowMessage, MessageContents } from './flowSession'
import type { DrawnCard, FlowStep } from './flowSteps'

export type CardMessage = FlowMessage & { type: 'image'; content: MessageContents['image'] }

const colours = ['赤', '橙', '黄', '绿', '青', '蓝', '紫']
const shades = ['#d9534f', '#f0963c', '#f2c94c', '#5fb878', '#3fb0ac', '#3277fa', '#8a63d2']

/** The back of a card in one of the seven colours. */
function coloured(index: number): string {
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 320"><rect width="200" height="320" rx="14" ` +
    `fill="${shades[index]}"/><rect x="14" y="14" width="172" height="292" rx="8" fill="none" stroke="#fff" ` +
    `stroke-opacity=".5" stroke-width="2"/><text x="100" y="178" font-size="56" fill="#fff" ` +
    `text-anchor="middle">${colours[index]}</text></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

/** Questions, for whoever has seen three pictures. */
const QUESTIONS = 195927
const THREE = 3

/** Cards that lie in the conversation until somebody turns them. */
export function createCards(talk: Conversation, current: () => FlowStep | undefined) {
  const lay = (type: 'onecardgame' | 'threecardgame') =>
    talk.show('image', { url: coloured(Math.floor(Math.random() * 7)), type })

  function layThree(): boolean {
    const { cards, messages } = talk.state
    if (cards >= THREE) return false
    const last = messages.findLast((message) => message.type === 'image')?.content
    // Who came with a question turns the first card for it.
    if (cards === 1 && last?.type === 'threecardgame' && !last.haveCard) return true
    lay('threecardgame')
    talk.state.cards += 1
    return true
  }

  const categoryOf = ({ type, item }: CardMessage['content']) => {
    if (type === 'game') return item?.cateId
    if (type === 'onecardgame') return current()?.cardCategory
    return talk.state.cards < THREE ? undefined : QUESTIONS
  }

  /** What lies on the other side; undefined when no card can be drawn at the moment. */
  async function draw({ content }: CardMessage): Promise<DrawnCard | undefined> {
    if (content.haveCard) return { pic: content.url!, title: content.words }
    const card = await drawCard(categoryOf(content))
    if (!card) toast('暂时没有抽到，请稍后再试')
    return card && { pic: card.pic, title: card.title, keywords: card.descript || card.keywords }
  }

  /** The card stays turned. */
  function keep(message: CardMessage, { pic, title = '', keywords = '' }: DrawnCard) {
    const step = current()
    if (message.content.type === 'onecardgame' && step) step.cardInfo = { pic, title, keywords }
    const words = [title, keywords].filter(Boolean).join('。')
    message.content = { ...message.content, url: pic, haveCard: true, words }
    talk.began()
    talk.keepNow()
  }

  return { lay, layThree, draw, keep }
}
