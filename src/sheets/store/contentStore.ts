import { changeCells, mapCells } from '../core/cells'
import { signPrivate } from '../core/cellHtml'
import { readContentSheet, writeContentSheet } from '../core/contentLayout'
import { keepSame } from '../core/keepSame'
import type { Rest, Sheet } from '../core/model'
import type { Outcome, SheetNews, SheetStore } from './sheetStore'

export interface ContentStore extends SheetStore {
  /** Takes the sheet as the host has it now, such as after another device saved the document. */
  reset(record: unknown): void
}

/**
 * One sheet inside the content of a document. The host keeps and saves the record: it gets it after
 * every change, or undefined when the sheet was deleted.
 */
export function createContentStore(
  first: unknown,
  uid: string,
  changed: (record: Rest | undefined) => void,
): ContentStore {
  const listeners = new Set<(news: SheetNews) => void>()
  let sheet = readContentSheet(first)
  let given = first
  let names = 0

  const tell = (news: SheetNews) => listeners.forEach((listener) => listener(news))

  function put(next: Sheet | undefined, news: SheetNews): Outcome {
    sheet = next
    given = next && writeContentSheet(next)
    changed(given as Rest | undefined)
    tell(news)
    return { ok: true, msg: '' }
  }

  const named = (next: Sheet) =>
    mapCells(next, (cell) => (cell.key ? cell : { ...cell, key: `new${++names}` }))

  const find = (title: string) => (sheet?.title.key === title ? sheet : undefined)

  return {
    // The layout has no place for the big columns of a two-level sheet.
    holds: (kind) => kind !== 'dan2',
    sheet: find,
    edit(key, { html, ...look }) {
      const change = html === undefined ? look : { ...look, html: signPrivate(html, uid) }
      const next = sheet && changeCells(sheet, new Map([[key, change]]))
      if (next !== sheet) put(next, { type: 'cells', keys: new Set([key]) })
    },
    async change(title, edit) {
      const old = find(title)
      const next = old && edit(old)
      if (!next || next === old) return { ok: false, msg: '' }
      return put(named(next), { type: 'shape' })
    },
    async replace(title, next) {
      const old = find(title)
      if (!old) return { ok: false, msg: '' }
      // The host knows the sheet by its place: it keeps its name and what the host noted on it.
      const { rest } = old
      const filled = next && named({ ...next, title: { ...next.title, key: title }, rest })
      return put(filled ?? undefined, { type: 'shape' })
    },
    reset(record) {
      // Hosts hand back what they were given: cells keep their names then.
      if (record === given || JSON.stringify(record) === JSON.stringify(given)) return
      given = record
      const next = readContentSheet(record)
      sheet = next && keepSame(sheet, next)
      tell({ type: 'shape' })
    },
    listen(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
