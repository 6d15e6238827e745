import { readPageList } from '@/backend/pageText'
import type { CategoryDetail, Id } from '@/backend/operations'
import { drawOne } from '@/text/draw'
import { parseStored } from '@/text/storedText'

/** A card in front of somebody: face down as in its deck, or with what was drawn for it. */
export interface Card {
  /** The category from which its pictures are drawn. */
  cateId: Id
  pic: string
  title: string
  /** What was drawn: an article of the card library. */
  id?: Id
}

export interface Deck {
  title: string
  helpId?: Id
  data: Card[]
}

export const readDecks = () => readPageList<Deck>(86)

export const readDeck = async (name: string): Promise<Deck | undefined> =>
  (await readDecks()).find(({ title }) => title === name)

/** A drawn card has another picture than its deck gave it. */
export const isDrawn = ({ cateId, pic }: Card, deck: readonly Card[]) =>
  !deck.some((card) => Number(card.cateId) === Number(cateId) && card.pic === pic)

/** In these games all cards are drawn at one place of their categories. */
export const hasOneNumber = (deck: string) =>
  deck === 'kaixin-wushuxing' || deck.indexOf('-qice-') > 0

/** What one phone drew, beside what another drew meanwhile: the first card that was drawn stays. */
export const withDrawn = (stored: readonly Card[], card: Card, deck: readonly Card[]): Card[] =>
  stored.map((one) => (one.title === card.title && !isDrawn(one, deck) ? card : one))

/** The stored cards in the order of these titles. */
export const inOrder = (stored: readonly Card[], titles: readonly string[]): Card[] =>
  stored.toSorted((a, b) => titles.indexOf(a.title) - titles.indexOf(b.title))

const wordsOf = (group: string) => group.split(',').flatMap((word) => word.trim() || [])

/** The heads of a sheet: the theme, and a word by chance from each other group. */
export function mixAndMatch(text: string, theme: string, random = Math.random): string {
  const groups = text.split(';').filter((group) => group.trim())
  const own = groups.findIndex((group) => theme && group.includes(theme))
  const words = groups.map((group, place) => {
    return place === own ? theme : (drawOne(wordsOf(group), random) ?? '')
  })
  return [...words, '', ''].join(',')
}

interface WordSheet {
  qiceguang?: string
  biaoti?: string
}

/** A way of thinking whose sheets wait for words, with these as their heads. */
export function withHeads(mode: CategoryDetail, heads: string): CategoryDetail {
  const data = parseStored<{ switch?: Record<string, WordSheet | string>[] }>(mode.extJson?.data)
  if (!Array.isArray(data?.switch)) return mode
  for (const sheet of data.switch.flatMap((group) => Object.values(group)))
    if (typeof sheet === 'object' && sheet.qiceguang) sheet.biaoti = heads
  return { ...mode, extJson: { ...mode.extJson, data: JSON.stringify(data) } }
}
