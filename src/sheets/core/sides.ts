import type { Sheet } from './model'

/** The two sides of a matter, which circles take in turn. The ground of its title tells that of a circle. */
export const sides = [
  { name: '主观看法', ground: '#e2f2fd' },
  { name: '客观认知', ground: '#e3f6ef' },
] as const

/** 0 or 1: by its title, so that it stays when circles move; older ones by their place. */
export function sideOf({ title }: Sheet, at: number): number {
  const found = sides.findIndex(({ ground }) => ground === title.bg)
  return found < 0 ? at % 2 : found
}

export const onSide = (sheet: Sheet, at: number): Sheet => ({
  ...sheet,
  title: { ...sheet.title, bg: sides[at % 2]!.ground },
})
