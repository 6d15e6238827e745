import { readClipboard } from '@/platform/clipboard'
import { confirmed, toast } from '@/platform/dialogs'
import { setStorage } from '@/platform/storage'
import { findCell, isGrid } from '@/sheets/core/cells'
import {
  hasLinks,
  pasteLine,
  readClip,
  rowClipText,
  sheetClipText,
  withoutLinks,
} from '@/sheets/core/clipText'
import { inColor } from '@/sheets/core/convert'
import type { Cell, CellChanges, Sheet } from '@/sheets/core/model'
import { asks, copy, mayTake, pasteSheet, readable, type SheetEditor } from './sheetEditor'

const PASTE = '确认要粘贴吗？'

interface Uses {
  /** Colours pasted grids like the sheets around them, except in documents kept whole. */
  color?: () => string
  /** Puts texts from the clipboard into cells. */
  fill: (cells: CellChanges) => Promise<unknown>
  /** Puts a sheet from the clipboard here; by default it takes the place of this one. */
  put?: (sheet: Sheet) => Promise<unknown>
}

/** Copies and pastes whole sheets, and rows: their cells without the titles at the start. */
export function useSheetClipboard(editor: SheetEditor, { color, fill, put }: Uses) {
  const { clips, rowQuestion } = editor.ways
  /** Links to documents go along only when that is wanted. */
  const withLinks = async () =>
    (editor.mayEdit() || clips.readersLinks) &&
    confirmed({
      title: '是否复制二级流水？',
      content: '如果复制二级流水，则两张表的二级流水会保持同步，内容相同',
      cancelText: '不复制',
      confirmText: '复制',
    })

  async function copyBiao() {
    const sheet = readable(editor)
    const keeps = !hasLinks(sheet) || (await withLinks())
    const text = sheetClipText(keeps ? sheet : withoutLinks(sheet), clips.sheet)
    setStorage('copyData', text)
    await copy(text)
  }

  async function pasteBiao() {
    if (!(await mayTake(editor, PASTE))) return
    const clip = readClip((await readClipboard()).text)
    if (clip?.type !== 'sheet') return toast('无可粘贴内容')
    if (put) return put(clip.sheet)
    const sheet = editor.sheet()
    if (isGrid(clip.sheet) !== isGrid(sheet)) {
      return toast(isGrid(sheet) ? '只能粘贴分层分类表' : '不能粘贴分层分类表')
    }
    const isPainted = color && clips.sheet === 'field' && isGrid(clip.sheet)
    await pasteSheet(editor, isPainted ? inColor(clip.sheet, color()) : clip.sheet)
  }

  async function copyOneRow(cells: readonly Cell[]) {
    const sheet = readable(editor)
    const seen = cells.map(({ key }) => findCell(sheet, key)!)
    const isLinked = seen.some(({ link }) =>
      clips.sheet === 'content' ? link : link.includes('/pages/think'),
    )
    const keeps = !isLinked || (await withLinks())
    const text = rowClipText(keeps ? seen : seen.map((cell) => ({ ...cell, link: '' })), clips.row)
    setStorage('copyData', text)
    await copy(text)
  }

  async function pasteOneRow(cells: readonly Cell[]) {
    if (!(await asks(rowQuestion ?? PASTE))) return
    const clip = readClip((await readClipboard()).text)
    if (clip?.type !== 'row') return toast('无可粘贴内容')
    await fill(pasteLine(cells, clip.cells))
  }

  return { copyBiao, pasteBiao, copyOneRow, pasteOneRow }
}
