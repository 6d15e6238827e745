import type { Game } from '@/records/gameCatalogue'

/** The twelve lines of a life, in the order in which they stand around the board. */
interface LifeLine {
  line: number
  /** The game that trains it; the last evening game has a page of its own. */
  exercise: Game['en'] | 'energy'
}

const exercises =
  '6 fields,4 doodle,2 stairs,11 relax,9 evolution,7 findway,5 jiegou,3 acco,1 energylian,12 hope,10 energy,8 forward'

export const lifeLines: LifeLine[] = exercises.split(',').map((text) => {
  const [line, exercise = ''] = text.split(' ')
  return { line: Number(line), exercise }
})

export const ages = '0-6岁 7-12岁 13-18岁 19-22岁 23-35岁 36-60岁 61岁以上'.split(' ')

/** Scores are kept in the order of the radar's axes, which run the other way round. */
const axisOf = (place: number) => (10 - place + 12) % 12

/** Around the board; undefined where nobody has rated. */
export function readScores(tags: string): (number | undefined)[] {
  const kept = tags.split(',')
  return lifeLines.map((_, place) => Number(kept[axisOf(place)]) || undefined)
}

export const writeScores = (scores: (number | undefined)[]): string =>
  Array.from({ length: 12 }, (_, axis) => scores[axisOf(axis)] ?? '').join(',')
