import { levelsFromAbove, type CircleTexts } from './energyLevels'

/** The colours of a card from its top, and how wide each level is, in percent of the widest. */
export const levelLooks = levelsFromAbove.map((_, place) => ({
  bg: '#7030a0 #78206e #00b0f0 #4ea72e #ffff00 #ffc000 #ff0000 #ffffff #bfbfbf #bfbdbe #a5a5a5 #7e807f #7e807f #555658 #0c0a0b'.split(
    ' ',
  )[place]!,
  color: place === 4 || place === 7 ? 'black' : 'white',
  width: 100 - Math.abs(place - 7) * 9,
}))

export const levelsOf = (circle: CircleTexts) =>
  levelsFromAbove.flatMap((place) => circle.data[place] ?? [])

/** What an energy round has reached: a circle and its level before and after, -1 while there is none. */
export interface RoundGrades {
  circle: number
  start: number
  end: number
}

/** Kept as "2|5,-1,0,2|3": the grade at the start, the card, the mascot, the grade at the end. */
export function readGrades(tags: string): RoundGrades {
  const [start = '-1', , , end = '-1'] = tags.split(',')
  const [circle = -1, first = -1] = start.split('|').map(Number)
  const [, last = -1] = end.split('|').map(Number)
  return { circle, start: first, end: last }
}

const kept = (circle: number, level: number) => (circle < 0 ? '-1' : `${circle}|${level}`)

/** Another circle at the start is another circle at the end: both are about the same part of life. */
export function writeGrades(tags: string, { circle, start, end }: RoundGrades): string {
  const [, card = '-1', mascot = '-1'] = tags.split(',')
  return [kept(circle, start), card, mascot, kept(circle, end)].join(',')
}
