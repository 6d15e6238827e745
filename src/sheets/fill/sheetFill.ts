import { OutlineReader } from '@/ai/answerReader'
import { isBlankHtml, isEditedHtml } from '@/text/html'
import { textCell } from '../core/cellHtml'
import { allCells, isGrid } from '../core/cells'
import { keepBoth, mergeTexts } from '../core/mergeTexts'
import type { Cell, CellChange, Sheet } from '../core/model'
import { bodyRows, setCells } from '../core/ops'
import { themeKeyBack } from '../core/themeKey'
import type { SheetStore } from '../store/sheetStore'
import { answerCells, type CellTexts } from './answerCells'

/** Turns the growing answer into the cells that changed since the last piece. */
export type AnswerReader = (added: string) => CellTexts

/** Reads an answer that is an outline. */
export function outlineReader(sheet: Sheet, chain?: boolean): AnswerReader {
  const reader = new OutlineReader()
  let before = reader.outline
  return (added) => {
    reader.add(added)
    const { outline } = reader
    const texts = answerCells(sheet, outline, before, chain)
    before = outline
    return texts
  }
}

/** Whether a whole answer said more than the sheet has cells for: that was left out. */
export function isCut(sheet: Sheet, answer: string, chain = sheet.kind === 'lian'): boolean {
  const reader = new OutlineReader()
  reader.add(`${answer}\n`)
  const { themes } = reader.outline
  if (!isGrid(sheet)) return themes.length > sheet.columns.length + Number(chain)
  const rows = bodyRows(sheet)
  return themes.some(({ points }, at) => points.length >= (rows[at]?.length ?? 0))
}

/** The heads and texts of a sheet, without its frame. */
const bodyCells = (sheet: Sheet): Cell[] =>
  isGrid(sheet)
    ? bodyRows(sheet).flat()
    : sheet.columns.flatMap(({ head, flow, summary }) => [head, flow, summary])

/** The cells that an answer about the whole sheet can reach. Those of a composition are plain words. */
export const reachedCells = (sheet: Sheet): Cell[] =>
  sheet.kind === 'write'
    ? [sheet.title, ...sheet.columns.map(({ flow }) => flow)].map((cell) => ({
        ...cell,
        html: textCell(cell.html),
      }))
    : [...bodyCells(sheet), sheet.summary, sheet.golden]

/** Whether people, or the AI, put anything into a cell: what its template says there doesn't count. */
export const isWritten = ({ html }: Pick<Cell, 'html'>) => isEditedHtml(html) && !isBlankHtml(html)

export interface SheetFill {
  /** Takes in the next piece; gives the key of the cell that grew last. */
  add(piece: string): string
  /** Empties what the finished answer left over of the old content, the template's names included. */
  clearRest(): void
  /** The texts for cells that somebody wrote in meanwhile: those stay until `insist`. */
  readonly held: ReadonlyMap<string, string>
  insist(): void
  /** Whether any of the answer is for this sheet, also where the same words stood before. */
  readonly isRead: boolean
  /** The sheet as it was. */
  readonly before: Sheet
  /** The cells that hold something of the AI now. */
  readonly changed: readonly string[]
  /**
   * Takes the whole answer back. What somebody wrote since stays, and so does all it replaced. False when
   * none of it is there any more.
   */
  undo(): Promise<boolean>
}

/** The texts that an answer may take the place of, and those that it is taken back to. */
export interface FillBase {
  readonly original: ReadonlyMap<string, string>
  readonly replaceable: Map<string, string>
}

export function fillBase(sheets: readonly Sheet[]): FillBase {
  const texts = sheets.flatMap(allCells).map(({ key, html }) => [key, html] as const)
  return { original: new Map(texts), replaceable: new Map(texts) }
}

/**
 * Writes one answer into a sheet while it comes. Cells are found as they lay at the start, whatever
 * is added or moved meanwhile; the store saves each once it rests. Answers that belong together share
 * their base.
 */
export function sheetFill(
  store: SheetStore,
  before: Sheet,
  read: AnswerReader,
  { original, replaceable } = fillBase([before]),
  /** Whether somebody keeps something private in a text: no answer takes its place. */
  isLocked: (html: string) => boolean = () => false,
): SheetFill {
  const title = before.title.key
  const written = new Set<string>()
  const held = new Map<string, string>()

  function put(key: string, html: string) {
    store.edit(key, { html })
    written.add(key)
    replaceable.set(key, html)
  }

  function write(texts: Iterable<readonly [string, string]>): string {
    const sheet = store.sheet(title)
    if (!sheet) return ''
    const now = new Map(allCells(sheet).map((cell) => [cell.key, cell.html]))
    let last = ''
    for (const [key, html] of texts) {
      const shown = now.get(key)
      if (shown === html) written.add(key)
      if (shown === undefined || shown === html || isLocked(shown)) continue
      if (shown === (replaceable.get(key) ?? '')) put((last = key), html)
      else held.set(key, html)
    }
    return last
  }

  const changed = () =>
    allCells(before)
      .map(({ key }) => key)
      .filter((key) => replaceable.get(key) !== original.get(key))

  /** What a cell says once the answer is taken back; nothing when it stays as it is. */
  function textAfter(key: string, shown: string): string | undefined {
    const [old, answer] = [original.get(key) ?? '', replaceable.get(key) ?? '']
    if (shown === answer) return old
    // Somebody wrote on: that stays beside what the answer had replaced.
    if (isLocked(shown) || !isWritten({ html: old })) return undefined
    return mergeTexts([answer], old, shown) ?? keepBoth(old, shown, answer)
  }

  return {
    add: (piece) => write(read(piece)),
    clearRest() {
      const rest = bodyCells(before).filter(
        ({ key, html }) => html && !written.has(key) && !held.has(key),
      )
      write(rest.map(({ key }) => [key, '']))
    },
    held,
    insist() {
      for (const [key, html] of held) put(key, html)
      held.clear()
    },
    before,
    get isRead() {
      return written.size + held.size > 0
    },
    get changed() {
      return changed()
    },
    async undo() {
      await store.refresh?.() // somebody may have written on in another place
      const now = new Map(allCells(store.sheet(title) ?? before).map((cell) => [cell.key, cell]))
      const looks = changed().flatMap((key): [string, CellChange][] => {
        const cell = now.get(key)
        const html = cell && textAfter(key, cell.html)
        return html === undefined ? [] : [[key, { html }]]
      })
      // Some heads bring a key that chooses the theme: it goes with them.
      const edit = (sheet: Sheet) => themeKeyBack(before)(setCells(new Map(looks))(sheet))
      if (looks.length) await store.change(title, edit)
      return looks.length > 0
    },
  }
}
