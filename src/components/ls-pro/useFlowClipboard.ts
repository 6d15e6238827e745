import { confirmed, toast } from '@/platform/dialogs'
import { copyText, readClipboard } from '@/platform/clipboard'
import { setStorage } from '@/platform/storage'
import { hasOthersPrivate, maskSheet } from '@/sheets/core/cellHtml'
import { findCell, isGrid, placeOf } from '@/sheets/core/cells'
import {
  flowClipText,
  lineOf,
  pasteLine,
  readCellClip,
  readClip,
  rowClipText,
  sheetClipText,
  type Line,
} from '@/sheets/core/clipText'
import { convertTextHtmlToArray, convertTextPlainToArray, pasteGrid } from '@/sheets/core/gridPaste'
import type { CellChanges, ColumnSheet } from '@/sheets/core/model'
import { setCells } from '@/sheets/core/ops'
import type { Outcome, SheetStore } from '@/sheets/store/sheetStore'
import type { Reader } from '@/sheets/ui/cellLook'

const parseHtml = (html: string) => new DOMParser().parseFromString(html, 'text/html')

/** Says that something is done, or why not. */
export function tell({ ok, msg }: Outcome, text: string) {
  if (ok || msg) toast(ok ? text : msg)
}

export interface FlowEditor {
  sheet: () => ColumnSheet
  store: () => SheetStore
  reader: () => Reader
}

/** Copying and pasting whole flow sheets, their rows and single cells. */
export function useFlowClipboard({ sheet, store, reader }: FlowEditor) {
  /** The sheet as this person may see it: nobody copies what others keep private. */
  const readable = () => maskSheet(sheet(), reader().uid, reader().owner) as ColumnSheet

  const isLocked = (key: string) => {
    const { uid, owner } = reader()
    return hasOthersPrivate(findCell(sheet(), key)?.html ?? '', uid, owner)
  }

  async function copy(text: string) {
    toast((await copyText(text)) ? '已复制' : '复制失败')
  }

  /** Writes texts into cells, unless that would wipe what somebody keeps private there. */
  async function fill(changes: CellChanges) {
    if ([...changes.keys()].some(isLocked)) return toast('不能修改其他人的内容')
    tell(await store().change(sheet().title.key, setCells(changes)), '已粘贴')
  }

  async function copyBiao() {
    const text = sheetClipText(readable(), 'field')
    setStorage('copyData', text)
    await copy(text)
  }

  async function pasteBiao() {
    const question = { title: '提示', content: '确认要粘贴吗？', confirmColor: '#ff0000' }
    if (!(await confirmed(question))) return
    const clip = readClip((await readClipboard()).text)
    if (clip?.type !== 'sheet') return toast('无可粘贴内容')
    if (isGrid(clip.sheet)) return toast('不能粘贴分层分类表')
    tell(await store().replace(sheet().title.key, clip.sheet), '已粘贴')
  }

  async function copyOneRow(line: Line) {
    const text = rowClipText(lineOf(readable(), line), 'content')
    setStorage('copyData', text)
    await copy(text)
  }

  async function pasteOneRow(line: Line) {
    const clip = readClip((await readClipboard()).text)
    if (clip?.type !== 'row') return toast('无可粘贴内容')
    const changes = pasteLine(lineOf(sheet(), line), clip.cells)
    await fill(new Map([...changes].map(([key, { html }]) => [key, { html }])))
  }

  const copyCell = (key: string) => copy(flowClipText(findCell(readable(), key)!))

  /** A copied cell, plain text, or a piece of a table, which fills the cells from here on. */
  async function pasteCell(key: string) {
    const { text, html } = await readClipboard()
    const place = placeOf(sheet(), key)
    if (place && text.includes('\t') && !readClip(text)) {
      const table = convertTextHtmlToArray(html, parseHtml)
      return fill(pasteGrid(sheet(), place, table.length ? table : convertTextPlainToArray(text)))
    }
    const cell = readCellClip(text)
    if (!cell) return toast('无可粘贴内容')
    await fill(new Map([[key, { html: cell.html }]]))
  }

  return { isLocked, copyBiao, pasteBiao, copyOneRow, pasteOneRow, copyCell, pasteCell }
}
