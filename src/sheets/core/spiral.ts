import type { SheetEdit } from './model'
import { changeRow } from './ops'

const symbols = ['⒈', '⒉', '⒊', '⒋', '⒌', '⒍', '⒎', '⒏', '⒐', '10.']

const numbering = /^\s*(?:[⒈-⒐]|10\.(?!\d) ?)/

/** Puts the symbol of petal `number` (from 1) in front of its text, in place of an earlier one. */
export function addXuhao(html: string, number: number): string {
  const symbol = symbols[number - 1] ?? ''
  const first = /^((?:<[^>]*>)*)([^<]+)/.exec(html)
  if (!first) return html || symbol
  const [start, tags = '', text = ''] = first
  const bare = text.replace(numbering, '')
  // "10." and a number of the user's own stay two things.
  const gap = number === 10 && /^\d/.test(bare) ? ' ' : ''
  return tags + symbol + gap + bare + html.slice(start.length)
}

/** Numbers the petals of the circle that holds the cell `key` anew. */
export const numberPetals = (key: string): SheetEdit =>
  changeRow(key, (circle) =>
    circle.map((cell, at) => (at ? { ...cell, html: addXuhao(cell.html, at) } : cell)),
  )
