import type { GameStep } from '@/records/gameUtils'
import { modeIds } from '@/settings/catalogue'
import { mergeLists } from '@/text/mergeLists'

/** A word on the radar, and the energy chain behind it. */
export interface RadarWord extends GameStep {
  /** It stays when the word is renamed or moved. */
  weiduId: number
}

/** So many have room around the radar; the others are kept. */
export const MOST_WORDS = 12

const BEFORE_NEW = 12

/** Words as somebody edited them: empty ones go, new ones are numbered from far above the others. */
export function numbered(edited: readonly Partial<RadarWord>[]): RadarWord[] {
  const words = edited.filter(({ title }) => title?.trim())
  let last = BEFORE_NEW + Math.max(0, ...words.map(({ weiduId }) => Number(weiduId) || 0))
  return words.map((word) => ({
    id: 0,
    cateId: modeIds.radarChain,
    ...word,
    title: word.title!.trim(),
    actived: false,
    weiduId: Number(word.weiduId) || ++last,
  }))
}

/** What is stored now, with the changes that were made here: another phone's words and chains stay. */
export const mergedWords = (
  known: readonly RadarWord[],
  mine: readonly RadarWord[],
  stored: readonly RadarWord[],
): RadarWord[] => {
  const chains = new Map(stored.map(({ weiduId, id }) => [weiduId, id]))
  const numbers = new Set(known.map(({ weiduId }) => weiduId))
  const last = Math.max(0, ...[...mine, ...stored].map(({ weiduId }) => weiduId))
  /** Both phones gave a new word this number. */
  const isTaken = ({ weiduId, title }: RadarWord) =>
    !numbers.has(weiduId) && stored.some((one) => one.weiduId === weiduId && one.title !== title)
  const own = mine.map((word) => (isTaken(word) ? { ...word, weiduId: word.weiduId + last } : word))
  return mergeLists(known, own, stored, ({ weiduId }) => String(weiduId)).map((word) => ({
    ...word,
    id: Number(word.id) ? word.id : (chains.get(word.weiduId) ?? 0),
  }))
}
