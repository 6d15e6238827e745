import { copyText, readClipboard, type ClipContent } from '@/platform/clipboard'
import { confirmed, toast } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import { findCell } from '@/sheets/core/cells'
import { cellClipText, readClip } from '@/sheets/core/clipText'
import { gridHtml, gridText, selectedGrid } from '@/sheets/core/gridPaste'
import type { CellChange, CellChanges } from '@/sheets/core/model'
import { insertCell, insertCellWidening, lastOfRow, removeCell } from '@/sheets/core/ops'
import { isBlankHtml } from '@/text/html'
import { keptCell } from './keptCell'
import { pastedWithLook, type PasteWay } from './pastedCells'
import { copy, mayWrite, readable, type GridEditor } from './sheetEditor'
import { useSheetClipboard } from './useSheetClipboard'
import type { useSheetEdits } from './useSheetEdits'

const empty: CellChange = { html: '', link: '' }

/** Copying and pasting of sheets, rows and cells, also from and to spreadsheet programs. */
export function useGridClipboard(
  editor: GridEditor,
  { change, remove, write }: ReturnType<typeof useSheetEdits>,
  document: () => string,
  color: () => string,
  /** The link that a copied cell gets here; undefined when it can't have one. */
  linkForCopy: (link: string) => Promise<string | undefined>,
) {
  const { clips, cut, fullRow } = editor.ways
  const cellOf = (key: string) => findCell(readable(editor), key)!

  const whole = useSheetClipboard(editor, {
    color,
    fill: (cells) => write(cells, '已粘贴', true),
  })

  // ---- single cells ----

  /** Notes the cell, for the other editors too. */
  function remember(key: string, how: 'cut' | 'copied'): string {
    const text = cellClipText(cellOf(key), clips.sheet, document())
    keptCell.write({ how, text })
    return text
  }

  /** The cells with links of their own; undefined when one can't be copied. */
  async function relinked(cells: CellChanges): Promise<CellChanges | undefined> {
    const changes = new Map(cells)
    for (const [key, change] of cells) {
      if (!change.link) continue
      const link = await linkForCopy(change.link)
      if (link === undefined) return undefined
      changes.set(key, { ...change, link })
    }
    return changes
  }

  const copyCell = (key: string) => copy(remember(key, 'copied'))

  async function cutCell(key: string) {
    if (!mayWrite(editor, [key])) return
    const text = remember(key, 'cut')
    if (keptCell.read()?.text !== text) return toast('剪切失败，请重试')
    await copyText(text)
    if (cut === 'closes') await change(removeCell(key), '已剪切')
    else {
      const done = clips.sheet === 'content' ? '已剪切' : ''
      await write(new Map([[key, { ...empty, bg: '#fff' }]]), done)
    }
  }

  /**
   * Puts the kept cell where `put` does, with a link of its own if it is a copy. A cut cell waits on
   * when that failed; a copy whose flow can't be copied doesn't.
   */
  async function place(cells: CellChanges, put: (cells: CellChanges) => Promise<boolean>) {
    const isCopy = keptCell.read()?.how === 'copied'
    const own = isCopy ? await relinked(cells) : cells
    if (!own || (await put(own))) keptCell.clear()
  }

  /** What the menu pastes: in documents kept whole the kept cell, in others what was copied last, wherever. */
  async function clipOfMenu(): Promise<ClipContent> {
    const kept = { text: keptCell.read()?.text ?? '', html: '' }
    if (kept.text && clips.sheet === 'content') return kept
    const found = await readClipboard()
    return found.text.trim() || found.html ? found : kept
  }

  async function pasteCell(key: string, given?: ClipContent, way: PasteWay = 'menu') {
    const content = given ?? (await clipOfMenu())
    const keepsLink = clips.sheet === 'field'
    const pasted = await pastedWithLook(editor.sheet(), key, content, way, keepsLink)
    if (!pasted) return toast('无可粘贴内容')
    const put = (cells: CellChanges) => write(cells, pasted.done, true)
    if (content.text === keptCell.read()?.text) await place(pasted.cells, put)
    else await put(pasted.cells)
  }

  const delCell = (key: string) => remove(removeCell(key), '确定要删除吗？')

  async function insert(key: string) {
    const last = lastOfRow(editor.sheet(), key)
    if (fullRow === 'refuses' && last && !isBlankHtml(last.html)) {
      const content =
        '插入后本行最后一个单元格会被删除。检测到该单元格内容不为空，请先手动清除再插入'
      return confirmed({ content, showCancel: false })
    }
    const clip = readClip(keptCell.read()?.text ?? '')
    if (clip?.type !== 'cell') return toast('无可粘贴内容')
    // A link out of a document that is kept whole means nothing in another kind.
    const isForeign = clips.sheet === 'field' && clip.form === 'content'
    const given = isForeign ? { ...clip.cell, link: '' } : clip.cell
    await place(new Map([[key, given]]), (cells) => {
      const cell = cells.get(key)!
      const widens = fullRow === 'widens'
      const edit = widens ? insertCellWidening(key, cell, color()) : insertCell(key, cell)
      return change(edit, '已插入')
    })
  }

  // ---- selections ----

  async function copyCells(keys: ReadonlySet<string>): Promise<boolean> {
    const grid = selectedGrid(readable(editor), keys)
    return copyText(gridText(grid), gridHtml(grid, { webAddress: globalData.h5Domain }))
  }

  async function handleCopyEvent(keys: ReadonlySet<string>) {
    if (await copyCells(keys)) toast('复制成功', { icon: 'success' })
  }

  async function handleCutEvent(keys: ReadonlySet<string>): Promise<boolean> {
    if (!mayWrite(editor, keys)) return false
    if (!(await copyCells(keys))) {
      toast('剪切失败，请重试')
      return false
    }
    return write(new Map([...keys].map((key) => [key, empty])), '剪切成功')
  }

  /** Takes formats or links out of cells, after asking; `name` says what goes. */
  async function clearCustomContent(name: string, cells: () => CellChanges) {
    const question = { title: '确认清除', content: `确定要${name}吗？` }
    if (await confirmed(question)) await write(cells(), '已清除')
  }

  return {
    ...whole,
    copyCell,
    cutCell,
    pasteCell,
    delCell,
    insert,
    handleCopyEvent,
    handleCutEvent,
    clearCustomContent,
    /** True after a cell was copied or cut, until it has found its place. */
    holdsCell: () => !!keptCell.read(),
    /** It comes from another document. */
    isForeign: () => keptCell.read()?.text.startsWith(`${document()}#`) === false,
  }
}
