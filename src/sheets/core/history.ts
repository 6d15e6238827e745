import { allCells } from './cells'
import type { CellChange, CellChanges, Sheet } from './model'

/** How these cells look now, to bring them back later. */
function snapshot(sheet: Sheet, keys: Iterable<string>): CellChanges {
  const wanted = new Set(keys)
  const looks = new Map<string, CellChange>()
  for (const { key, html, link, bg, color, weight } of allCells(sheet)) {
    if (wanted.has(key)) looks.set(key, { html, link, bg, color, weight })
  }
  return looks
}

/**
 * The steps back and forth of one editor. Each step holds the cells it changed, so that undoing it
 * knows what to note for redoing.
 */
export function createHistory(limit = 20) {
  const undone: CellChanges[] = []
  const done: CellChanges[] = []

  function turn(from: CellChanges[], to: CellChanges[], sheet: Sheet): CellChanges | undefined {
    const step = from.pop()
    if (step) to.push(snapshot(sheet, step.keys()))
    return step
  }

  return {
    /** Notes cells before they change. After a paste, what was undone can't come back. */
    note(sheet: Sheet, keys: Iterable<string>, isPaste = false) {
      const step = snapshot(sheet, keys)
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
