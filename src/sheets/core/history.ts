import { allCells } from './cells'
import type { CellChange, CellChanges, Look, Sheet } from './model'

const names = ['html', 'link', 'bg', 'color', 'weight'] as const

/** What a step made of a cell, and how that was before. */
interface Turn {
  readonly from: CellChange
  readonly to: CellChange
}
type Step = ReadonlyMap<string, Turn>

const cellsOf = (sheet: Sheet) => new Map(allCells(sheet).map((cell) => [cell.key, cell]))

function turnOf(from: Look, to: Look): Turn | undefined {
  const changed = names.filter((name) => from[name] !== to[name])
  const part = (look: Look) => Object.fromEntries(changed.map((name) => [name, look[name]]))
  return changed.length ? { from: part(from), to: part(to) } : undefined
}

/**
 * The steps back and forth of one editor. Only what a step itself changed goes back, and a text that
 * somebody has written on since stays.
 */
export function createHistory(limit = 20) {
  const undone: Step[] = []
  const done: Step[] = []

  function turn(steps: Step[], others: Step[], sheet: Sheet): CellChanges | undefined {
    const now = cellsOf(sheet)
    for (let step = steps.pop(); step; step = steps.pop()) {
      const back = [...step].filter(
        ([key, { to }]) => now.has(key) && (to.html ?? now.get(key)!.html) === now.get(key)!.html,
      )
      if (!back.length) continue
      others.push(new Map(back.map(([key, { from, to }]) => [key, { from: to, to: from }])))
      return new Map(back.map(([key, { from }]) => [key, from]))
    }
    return undefined
  }

  return {
    /** Notes how cells changed. After a paste, what was undone can't come back. */
    note(before: Sheet, after: Sheet, keys: Iterable<string>, isPaste = false) {
      const [old, now] = [cellsOf(before), cellsOf(after)]
      const step = new Map<string, Turn>()
      for (const key of keys) {
        const made = old.has(key) && now.has(key) && turnOf(old.get(key)!, now.get(key)!)
        if (made) step.set(key, made)
      }
      if (!step.size) return
      done.push(step)
      if (done.length > limit) done.shift()
      if (isPaste) undone.length = 0
    },
    /** The looks to bring back, for `setCells`; undefined when there is nothing to undo. */
    undo: (sheet: Sheet) => turn(done, undone, sheet),
    redo: (sheet: Sheet) => turn(undone, done, sheet),
    get canUndo() {
      return done.length > 0
    },
    get canRedo() {
      return undone.length > 0
    },
  }
}
