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
  /** Only of games that are played step by step. */
  cateIds?: unknown
}

/** All games, read once. */
export const loadGames = kept(async () => {
  const answer = await cmsPage(62)
  if (!isOk(answer)) throw new Error(answer?.msg)
  return parseStored<Game[]>(answer.data.info.content) ?? []
})
