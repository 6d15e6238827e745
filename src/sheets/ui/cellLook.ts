import type { CSSProperties } from 'vue'
import { escapeHtml } from '@/text/html'
import { textOn } from '@/text/textOn'
import { cleanHtml } from '@/ui/cleanHtml'
import { maskPrivate } from '../core/cellHtml'
import type { Cell } from '../core/model'
// Readers never load the editor that a cell looks like.
import './richText.css'

/** The colours in which words can be marked. */
export const RED = '#c00000'
export const AMBER = '#ffc000'

/** Who looks at a sheet: private text shows to its author only. */
export interface Reader {
  uid: string
  /** Whose document it is. */
  owner: string
}

const linkMark = (link: string) =>
  `<a class="opens" href="${escapeHtml(link)}" aria-label="打开关联的思考"></a>`

/** A cell's text, fit to stand on the page. */
export function shownHtml(cell: Cell, reader?: Reader): string {
  const html = cell.html.includes('<s')
    ? maskPrivate(cell.html, reader?.uid ?? '', reader?.owner ?? '')
    : cell.html
  return cell.link ? cleanHtml(html) + linkMark(cell.link) : cleanHtml(html)
}

/** Words that nobody coloured have to be read on a dark ground, too. */
const inkOn = (bg: string, color: string) =>
  /^(#333)?$/.test(color) && /^#(\w{3}){1,2}$/.test(bg) && textOn(bg) === 'white' ? 'white' : color

const LONG = 5000

/**
 * A long text of hardly anything but marks or foreign letters: a browser looks for minutes where its lines may
 * end, unless they may end anywhere.
 */
const isEndless = (html: string) =>
  html.length > LONG && html.replace(/[\s\w<>"=/\u3400-\u9fff]+/g, '').length > html.length / 4

const looks = new Map<string, CSSProperties>()

/** Colours and weight; most cells of a sheet share a few looks. */
export function lookOf({ bg, color, weight, html }: Cell): CSSProperties {
  const lineBreak = isEndless(html) ? 'anywhere' : undefined
  const name = `${bg}|${color}|${weight}|${lineBreak}`
  let look = looks.get(name)
  if (!look) {
    look = { background: bg || undefined, color: inkOn(bg, color) || undefined, lineBreak }
    if (weight && weight !== 'normal') look.fontWeight = weight
    looks.set(name, look)
  }
  return look
}
