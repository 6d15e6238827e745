// What the editors of all kinds of sheets have in common.
import { copyText } from '@/platform/clipboard'
import { confirmed, toast } from '@/platform/dialogs'
import { hasOthersPrivate, maskSheet } from '@/sheets/core/cellHtml'
import { allCells, mapCells } from '@/sheets/core/cells'
import type { Cell, ColumnSheet, GridSheet, Sheet } from '@/sheets/core/model'
import type { Outcome, SheetStore } from '@/sheets/store/sheetStore'
import type { Reader } from '@/sheets/ui/cellLook'
import { isElsewhere, pathHere } from '@/settings/settings'
import type { EditorWays, FlowWays, GridWays } from './editorWays'

/** A sheet on the screen and who looks at it. */
export interface ShownSheet<S extends Sheet = Sheet> {
  sheet: () => S
  store: () => SheetStore
  reader: () => Reader
  /** Only the document's owner deletes in it. */
  readonly isOwnersToDelete?: boolean
}

export interface SheetEditor<S extends Sheet = Sheet, W = EditorWays> extends ShownSheet<S> {
  mayEdit: () => boolean
  /** Why a cell stays closed for this person, in words; "" for those that open. */
  closed: (key: string) => string
  readonly ways: W
}

export type GridEditor = SheetEditor<GridSheet, GridWays>
export type FlowEditor = SheetEditor<ColumnSheet, FlowWays>

/** Says that something is done, or why not. */
export function tell({ ok, msg }: Outcome, text: string) {
  if (ok ? text : msg) toast(ok ? text : msg)
}

/** Puts a sheet from elsewhere in the place of this one, if it can be kept here. */
export const replaceSheet = async ({ sheet, store }: ShownSheet, next: Sheet): Promise<Outcome> =>
  store().holds(next.kind)
    ? store().replace(sheet().title.key, next)
    : { ok: false, msg: '暂不支持双层表' }

export const FOREIGN_PICTURE = '网上的图片请先保存，再上传到这里'

/** Texts with pictures from elsewhere that somebody copied or wrote in, by their document. */
const handled = new WeakMap<SheetStore, Set<string>>()

/** Notes what stands in these cells: within their document pictures may move, also after a cut. */
export function notePictures({ store }: Pick<ShownSheet, 'store'>, cells: Iterable<Cell>) {
  const texts = handled.get(store()) ?? new Set()
  for (const { html } of cells) if (/ src="(?:https?:)?\/\//.test(html)) texts.add(html)
  handled.set(store(), texts)
}

/** The back end takes no new picture from elsewhere into other people's documents. */
export function takesPicture(
  { reader, store }: Pick<ShownSheet, 'reader' | 'store'>,
  address: string,
): boolean {
  const { uid, owner } = reader()
  if (owner === uid || !isElsewhere(address)) return true
  const written = ` src="${address.replaceAll('&', '&amp;')}"`
  return [...(handled.get(store()) ?? [])].some((html) => html.includes(written))
}

/** Takes texts in without the pictures that can't stand here; `told` adds a word on them. */
export function takingTexts(editor: Pick<ShownSheet, 'reader' | 'store'>) {
  let isWhole = true
  function take(html: string): string {
    if (!/<(?:img|video|audio|source)\b/i.test(html)) return html
    const { body } = new DOMParser().parseFromString(html, 'text/html')
    let isChanged = false
    for (const media of body.querySelectorAll('img, video, audio, source')) {
      for (const name of ['src', 'poster']) {
        const address = media.getAttribute(name) ?? ''
        const path = pathHere(address)
        if (path !== address) media.setAttribute(name, path)
        const isTaken = takesPicture(editor, path)
        if (!isTaken) media.remove()
        isWhole &&= isTaken
        isChanged ||= !isTaken || path !== address
      }
    }
    return isChanged ? body.innerHTML : html
  }
  return { take, told: (done: string) => (isWhole ? done : `${done}，${FOREIGN_PICTURE}`) }
}

/** Puts a copied sheet in the place of this one. */
export async function pasteSheet(editor: ShownSheet, copied: Sheet) {
  const { take, told } = takingTexts(editor)
  const sheet = mapCells(copied, (cell) => ({ ...cell, html: take(cell.html) }))
  tell(await replaceSheet(editor, sheet), told('已粘贴'))
}

export const DELETE = '删除后不可恢复，确定要删除吗？'

export const asks = (content: string) =>
  confirmed({ title: '提示', content, confirmColor: '#ff0000' })

export async function copy(text: string, html = '') {
  toast((await copyText(text, html)) ? '已复制' : '复制失败')
}

/** The sheet as this person may see it: nobody copies what others keep private. */
export function readable<S extends Sheet>(editor: ShownSheet<S>): S {
  const { uid, owner } = editor.reader()
  const seen = maskSheet(editor.sheet(), uid, owner)
  notePictures(editor, allCells(seen))
  return seen
}

export const REFUSED = '不能修改其他人的内容'

/** One of the cells, or of all, holds private text of somebody else. */
function isLocked({ sheet, reader }: ShownSheet, keys?: Iterable<string>): boolean {
  const { uid, owner } = reader()
  const wanted = keys && new Set(keys)
  return allCells(sheet()).some(
    ({ key, html }) => (!wanted || wanted.has(key)) && hasOthersPrivate(html, uid, owner),
  )
}

/** False, with a word on it, when one of the cells holds private text of somebody else. */
export function mayWrite(editor: ShownSheet, keys?: Iterable<string>): boolean {
  if (!isLocked(editor, keys)) return true
  toast(REFUSED)
  return false
}

/**
 * Whether cells may go, by default all of the sheet. Where others keep private text, members are refused
 * and the document's owner is asked: else one private word would hold its row for ever. Without a
 * `question` nobody else is asked.
 */
export async function mayTake(
  editor: ShownSheet,
  question: string,
  keys?: Iterable<string>,
): Promise<boolean> {
  const { uid, owner } = editor.reader()
  if (editor.isOwnersToDelete && uid !== owner) {
    toast('只有创建者才能删除')
    return false
  }
  const hasPrivate = isLocked(editor, keys)
  if (hasPrivate && uid !== owner) {
    toast(REFUSED)
    return false
  }
  const asked = hasPrivate ? `里面有其他人的私密内容。${question || DELETE}` : question
  return !asked || asks(asked)
}
