import type { DiagramShape, DiagramSlot, DiagramType } from '@/documents/hetuContent'
import { draw } from '@/text/draw'

interface Diagram {
  /** On the button that adds it. */
  name: string
  label: string
  /** The kind of each place: x for an empty word, s for a solid one. */
  slots: string
  /** What chance puts there, where that isn't one word of its kind. */
  fills?: Readonly<Record<number, string>>
}

export const diagrams: Readonly<Record<DiagramType, Diagram>> = {
  jinzita: { name: '三生', label: '三生想象', slots: 'xxxssssss' },
  sixiang: { name: '四象', label: '四象想象', slots: 'xssx' },
  hetu: { name: '河图', label: '河图想象', slots: 'ssssxxxxs', fills: { 8: 'xs' } },
  beidou: { name: '七星', label: '七星想象', slots: 'xxxxsss' },
  ziwei: { name: '紫微斗数', label: '紫微想象', slots: 'ssssssssssss' },
}

export const newShape = (type: DiagramType, k: string): DiagramShape => ({
  k,
  type,
  data: [...diagrams[type].slots].map((kind) => ({
    text: '',
    type: kind === 'x' ? 'xu' : 'shi',
    isUserInput: false,
  })),
})

/** A slot that was emptied is free again; blanks count as typed. */
export const typed = (slot: DiagramSlot, text: string): DiagramSlot => ({
  ...slot,
  text,
  isUserInput: text !== '',
})

export interface Words {
  xu: readonly string[]
  shi: readonly string[]
}

const MOST_EMPTY = 3

/** How many words each palace gets: none, one or two, and none in three of them at most. */
export function palaceCounts(count: number, random: () => number): number[] {
  let empty = 0
  return Array.from({ length: count }, () => {
    const drawn = Math.floor(random() * (empty < MOST_EMPTY ? 3 : 2)) + (empty < MOST_EMPTY ? 0 : 1)
    if (!drawn) empty++
    return drawn
  })
}

/** New words for all places where nobody typed. Undefined while there are too few words to draw from. */
export function randSet(
  shape: DiagramShape,
  words: Words,
  random: () => number = Math.random,
): DiagramShape | undefined {
  const { slots, fills = {} } = diagrams[shape.type]
  if (words.xu.length < 2 || words.shi.length < 2) return undefined
  const lists: Readonly<Record<string, readonly string[]>> = { x: words.xu, s: words.shi }
  const counts = shape.type === 'ziwei' ? palaceCounts(shape.data.length, random) : undefined
  const wordsFor = (at: number) =>
    counts
      ? draw([...words.xu, ...words.shi], counts[at]!, random)
      : [...(fills[at] ?? slots[at] ?? 's')].flatMap((kind) => draw(lists[kind]!, 1, random))
  const data = shape.data.map((slot, at) =>
    slot.isUserInput ? slot : { ...slot, text: wordsFor(at).join('，') },
  )
  return { ...shape, data }
}
