import type { Article, Id } from '@/backend/operations'
import { inSamePlace, withoutPlace } from '@/records/cloudFolders'
import type { Change } from '@/records/rewrite'
import { globalData } from '@/settings/globalData'
import { plainColour } from '@/text/textOn'
import { NOT_RATED } from './energyLevels'

/** One evening's game, as its record holds it. */
export interface Evening {
  id: Id
  owner: Id
  /** Whose members play along. */
  organizeId: number
  isDraft: boolean
  dateAdd: string
  /** How much energy is there: one of the levels' colours, "" until it was chosen. */
  colour: string
  /** Of which part of life: its place among the circles. */
  circle: number
  mascot: string
  /** The mascot's picture and the card that it brings; "" until one was drawn. */
  picture: string
  card: string
  /** The documents that belong to the play; 0 until somebody wants them. */
  thinkingId: number
  spiralId: number
  turns: readonly EveningTurn[]
}

export interface EveningTurn {
  readonly id: string
  readonly topic: string
}

type Values = Omit<Evening, 'id' | 'owner' | 'organizeId' | 'isDraft' | 'dateAdd' | 'turns'>

/** Which field of the record holds what, and how it is read. */
const fields: {
  [Name in keyof Values]: [keyof Article & keyof Change, typeof String | typeof Number]
} = {
  colour: ['income', String],
  circle: ['status2', Number],
  mascot: ['author', String],
  picture: ['pic', String],
  card: ['video', String],
  thinkingId: ['audio', Number],
  spiralId: ['tags', Number],
}
const names = Object.keys(fields) as (keyof Values)[]

/** What stands in both lists while there is no turn, and between its turns. */
const NO_IDS = ','
const NO_TOPICS = ' '
const SEPARATOR = '|'

/** The separator of lists, typed by a person, would shift all that follows. */
export const withoutBars = (text: string) => text.replaceAll(SEPARATOR, '｜')

function readTurns({ keywords, descript }: Pick<Article, 'keywords' | 'descript'>): EveningTurn[] {
  const ids = withoutPlace(keywords)
  if (!ids || ids === NO_IDS) return []
  const topics = descript.split(SEPARATOR)
  return ids
    .split(SEPARATOR)
    .filter(Boolean)
    .map((id, at) => ({ id, topic: topics[at]?.trim() ?? '' }))
}

/** What names an evening may name a diary, and what one writes of a play would take the place of its marks. */
export const isEvening = ({ categoryId }: Pick<Article, 'categoryId'>) =>
  categoryId === globalData.gameCID.monopolyRecords

export function readEvening(article: Article): Evening {
  const values = Object.fromEntries(
    names.map((name) => {
      const [field, read] = fields[name]
      return [name, read(article[field] ?? '') || read('')]
    }),
  ) as unknown as Values
  const { id, uid: owner, organizeId, isDraft, dateAdd } = article
  const colour = values.colour === NOT_RATED ? '' : plainColour(values.colour.replaceAll("'", ''))
  const turns = readTurns(article)
  return { id, owner, organizeId, isDraft, dateAdd, ...values, colour, turns }
}

/** What an evening was about, in one line; "" while there is no turn. */
export const topicsOf = ({ turns }: Pick<Evening, 'turns'>) =>
  turns
    .map(({ topic }) => topic)
    .join('、')
    .slice(0, 50)

/** The fields to change for new values. */
export const eveningChange = (values: Partial<Values>): Change =>
  Object.fromEntries(
    names.flatMap((name) => {
      const [field] = fields[name]
      const value = values[name]
      if (value === undefined) return []
      return [[field, field === 'status2' ? value : String(value)]]
    }),
  )

/** The board has so many places. */
export const MOST_TURNS = 9

/** The play with a turn more, or with a turn's new topic; undefined when it has no place left. */
export function withTurn(article: Article, turn: EveningTurn): Change | undefined {
  const turns = readTurns(article)
  const at = turns.findIndex(({ id }) => id === turn.id)
  if (at < 0 && turns.length >= MOST_TURNS) return undefined
  const next = at < 0 ? [...turns, turn] : turns.with(at, turn)
  return {
    keywords: inSamePlace(article.keywords, next.map(({ id }) => id).join(SEPARATOR)),
    descript: next.map(({ topic }) => withoutBars(topic) || NO_TOPICS).join(SEPARATOR),
  }
}

/** The steps of an evening, by the names that links give them. */
export type EveningStep = 'start' | 'record' | 'selcolor' | 'wheel' | 'game'

/** Where a play goes on. */
export const nextStep = ({
  colour,
  picture,
  turns,
}: Pick<Evening, 'colour' | 'picture' | 'turns'>): EveningStep => {
  if (!colour) return 'selcolor'
  // Who went on without a mascot isn't sent back to the wheel.
  return picture || turns.length ? 'game' : 'wheel'
}
