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

/** All games, read once. */
export const loadGames = kept(async () => {
  const answer = await cmsPage(62)
  if (!isOk(answer)) throw new Error(answer?.msg)
  return parseStored<Game[]>(answer.data.info.content) ?? []
})
