import type { Article } from '@/backend/operations'
import { lineOf } from '@/records/gameCatalogue'
import { idIn, type LinkField } from './linkedDocument'

/** What plays of a game hold, where that isn't the usual. */
interface PlayUse {
  /** They name records that belong to the play. */
  links?: LinkField[]
  /** `pic` and `video` are taken, so its mascot isn't shown from there. */
  hasNoMascot?: true
  /** What somebody who comes along is called there. */
  mascotName?: string
  /** Who draws has ideas beside it, and soon wants a new sheet. */
  isDrawn?: true
}

/** By the keys of the games. */
const uses: [string, PlayUse][] = [
  ['relax', { links: ['audio', 'tags', 'author'] }],
  ['hope', { links: ['tags', 'author'] }],
  ['mycreate', { links: ['audio', 'tags'] }],
  ['myfilm', { links: ['audio', 'tags'], mascotName: '彩蛋' }],
  ['scratch manifest wjg-qicai', { links: ['audio'], isDrawn: true }],
  ['newenergy', { links: ['audio', 'descript', 'pic'], hasNoMascot: true }],
  ['mymuseum', { hasNoMascot: true }],
  // Of the games with one deck; the steps of the others have the same fields.
  ['kaixin*', { links: ['audio', 'tags', 'video'], hasNoMascot: true }],
]

const useOf = (en: string): PlayUse => lineOf(uses, en) ?? {}

type Fields = Partial<Pick<Article, LinkField | 'income'>>

/** The records that belong to a play by its fields. */
export const linksOf = (play: Fields): number[] =>
  (useOf(play.income ?? '').links ?? []).map((field) => idIn(play[field])).filter(Boolean)

/** Whether a mascot can be drawn for its plays. */
export const hasMascot = (en: string) => !useOf(en).hasNoMascot
export const mascotNameOf = (en: string) => useOf(en).mascotName ?? '吉祥物'
export const isDrawn = (en: string) => !!useOf(en).isDrawn

export interface Mascot {
  /** The creature, and its card. */
  image: string
  card: string
}

/** The mascot that was drawn for a play. */
export function mascotOf({ income = '', pic = '', video = '' }: Fields): Mascot | undefined {
  const isPicture = /^(https?:\/)?\//.test(video)
  return isPicture && !useOf(income).hasNoMascot ? { image: pic, card: video } : undefined
}
