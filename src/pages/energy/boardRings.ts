import type { BoardRing } from '@/components/ring-board/board'
import { energyLevels, levelOf } from '@/games/energyLevels'
import { MOST_TURNS, type EveningTurn } from '@/games/evening'
import { onTwoLines, parties, shortName, type Party, type Turn } from '@/games/turns'

const TEXT = '#0b4f8a'

interface Board {
  /** From the middle to the edge, in px. */
  unit: number
  colour: string
  turns: readonly EveningTurn[]
  currentId: string
  /** In the spiral of days something happened for these turns. */
  lived: ReadonlySet<number>
  turn?: Turn
  /** Whose field stands at the top. */
  speaker?: Party
}

/** What can be tapped on the board, by the place of its ring. */
export const boardParts = [undefined, 'colour', 'topic', 'party'] as const

/** From the rim inwards: the energy that is there, the topics of all turns, and who speaks. */
export function boardRings({
  unit,
  colour,
  turns,
  currentId,
  lived,
  turn,
  speaker = '第三方',
}: Board): BoardRing[] {
  const { inner: border, outer } = levelOf(colour)
  const ring = (from: number, to: number) => ({ inner: from * unit, outer: to * unit })
  const topics = Array.from({ length: MOST_TURNS }, (_, place) => {
    const one = turns[place]
    if (!one) return { fill: '#96dcf8' }
    const name = `${place + 1}. ${one.topic}`
    return {
      name,
      lines: [...onTwoLines(name, 6), ...(lived.has(place) ? ['◎'] : [])],
      fill: one.id === currentId ? '#d6f0fd' : '#96dcf8',
      colour: TEXT,
    }
  })
  const speakers = parties.map((party) => {
    const name = shortName(turn?.speakers[party].name ?? '')
    return { name: party, lines: name ? [party, name] : [party], fill: '#fff', colour: TEXT }
  })
  return [
    { ...ring(0.95, 1), start: 90, fields: [{ fill: outer }] },
    {
      ...ring(0.825, 0.95),
      reach: [0.825 * unit, unit + 20],
      start: 186,
      fields: energyLevels.map((level) => ({ name: `能量：${level.name}`, fill: level.colour })),
    },
    { ...ring(0.525, 0.825), start: 70, border, lineHeight: 17, fields: topics },
    {
      ...ring(0.2, 0.525),
      start: 150 + 120 * parties.indexOf(speaker),
      border,
      lineHeight: 17,
      fields: speakers,
    },
  ]
}
