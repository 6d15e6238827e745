import type { Id } from '@/backend/operations'
import type { GameStep } from '@/records/gameUtils'

/** What the hub shows: a scene on a record. Those below it wait for the step back. */
export interface Level {
  /** The key of a line in the table of scenes. */
  scene: string
  /** The record that is played. */
  id: Id
  /** Its place in the menu of steps: [2, 0] is the first part of the third step; [] is no step. */
  path: number[]
}

// The levels above the first one, as the address and the play keep them: "fields-123-2.energygame-456-2_0"

export const writeLevels = (levels: Level[]): string =>
  levels
    .slice(1)
    .map(({ scene, id, path }) => [scene, id, path.join('_')].join('-'))
    .join('.')

/** Puts kept levels on the first one; what can't be read, or doesn't belong on the one below, ends the way there. */
export function readLevels(
  first: Level,
  kept: unknown,
  belongs: (level: Level, below: Level) => boolean,
) {
  const levels = [first]
  for (const text of String(kept ?? '').split('.')) {
    const [, scene = '', id, path = ''] = /^(\w+)-(\d+)-([\d_]*)$/.exec(text) ?? []
    const level = { scene, id: Number(id), path: path ? path.split('_').map(Number) : [] }
    if (!id || !belongs(level, levels.at(-1)!)) break
    levels.push(level)
  }
  return levels
}

/** The entry at a place of the menu; undefined for the first page. */
export const stepAt = (items: GameStep[], path: number[]): GameStep | undefined =>
  path.reduce<GameStep | undefined>(
    (step, place) => (step ? step.subItems : items)?.[place],
    undefined,
  )

function neighbour(items: GameStep[], path: number[]): number[] | undefined {
  if (!path.length) return undefined
  const above = path.slice(0, -1)
  const next = [...above, path.at(-1)! + 1]
  return stepAt(items, next) ? next : neighbour(items, above)
}

/** Whether a level shows the step of its place: a link may put any record there. */
export function isStepOf(items: GameStep[], { id, path }: Level): boolean {
  const step = stepAt(items, path)
  return !!step && (!Number(step.id) || Number(step.id) === Number(id))
}

/** The step after this one: its first part, else its neighbour, else that of what it is part of. */
export function pathAfter(items: GameStep[], path: number[]): number[] | undefined {
  const below = path.length ? (stepAt(items, path)?.subItems ?? []) : items
  const first = below.findIndex(({ type }) => type !== 'home')
  return first < 0 ? neighbour(items, path) : [...path, first]
}

/** Whether a step is called what its player makes of it; the others have a meaning of their own. */
export function takesNames(game: string, items: GameStep[], path: number[]): boolean {
  const board = path.length > 1 ? stepAt(items, path.slice(0, -1))?.type : game.replace('wjg-', '')
  const isFree = ['fields', 'energyjiegou', 'kedou'].includes(board ?? '')
  return isFree && stepAt(items, path)?.title !== '合一'
}

/** The menu with the parts of one step as they are now; undefined when nothing is new. */
export function withParts(
  items: GameStep[],
  path: number[],
  parts: GameStep[],
): GameStep[] | undefined {
  const shown = parts.map(({ title, id, type, subItems }) => ({
    title,
    id,
    ...(type !== undefined && { type }),
    ...(subItems && { subItems }),
  }))
  const changed = structuredClone(items)
  const step = stepAt(changed, path)
  if (!step) return undefined
  const merged = shown.map((part, place) => ({ ...step.subItems?.[place], ...part }))
  if (JSON.stringify(step.subItems) === JSON.stringify(merged)) return undefined
  step.subItems = merged
  return changed
}
