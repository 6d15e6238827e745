import { isOk } from '@/backend/answers'
import { cmsPage, type Id } from '@/backend/operations'
import { parseStored } from '@/text/storedText'
import { kept } from './kept'

/** A step of a game that is made of several. */
export interface GameChild {
  type: string
  title: string
  cateId?: Id
  pid?: Id
  helpid?: Id
  linkUrl?: string
}

export interface Game {
  /** The kind of game; plays carry it in `income`. */
  en: string
  name: string
  cateid: Id
  pid: Id
  helpid?: Id
  lsid?: Id
  child?: GameChild[]
  /** The steps of card games that have several decks. */
  cateIds?: CardStep[]
  /** The ground of the start screen and of the game: a picture or a colour. */
  startBg?: string
  gameBg?: string
  showHeart?: boolean
}

export interface CardStep {
  name: string
  cateid: Id
  gameName: string
}

/** Whether a game is among these keys; "*" at the end of one stands for the rest. */
export const isGame = (names: string, en: string) =>
  names
    .split(' ')
    .some((name) => (name.endsWith('*') ? en.startsWith(name.slice(0, -1)) : name === en))

/** Games whose plays are documents, each on the page of its kind. */
export const isPlayedAsDocument = (en: string) => isGame('imagine pocket periodsitcom', en)

/** What a table says of a game: its first line whose keys fit. */
export const lineOf = <Line>(table: readonly [names: string, Line][], en: string) =>
  table.find(([names]) => isGame(names, en))?.[1]

/** All games, read once. */
export const loadGames = kept(async () => {
  const answer = await cmsPage(62)
  if (!isOk(answer)) throw new Error(answer?.msg)
  return parseStored<Game[]>(answer.data.info.content) ?? []
})
