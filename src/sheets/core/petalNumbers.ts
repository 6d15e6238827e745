// In documents that are kept whole the petals of a circle carry their number in front of their text.
import { changeRow } from './cellOps'
import type { Cell, SheetEdit } from './model'

const signs = [...'⒈⒉⒊⒋⒌⒍⒎⒏⒐', '10.']
const firstText = /^((?:<[^>]*>)*)(⒈|⒉|⒊|⒋|⒌|⒍|⒎|⒏|⒐|10\.)?(?=[^<])/

/** The text with this number in front, in the place of another; paragraphs without words stay. */
export function addXuhao(html: string, number: number): string {
  const sign = signs[number - 1] ?? ''
  if (!html) return sign
  return html.replace(firstText, (_, tags: string) => tags + sign)
}

/** The number that a text written anew still lacks. What looks like a ten may be its own first word. */
export function withNumber(html: string, number: number): string {
  const sign = firstText.exec(html)?.[2]
  if (sign === signs[number - 1]) return html
  return sign === '10.'
    ? html.replace(sign, (signs[number - 1] ?? '') + sign)
    : addXuhao(html, number)
}

/** Numbers the petals of the circle whose theme, or one of whose petals, is `key`. */
export const numberPetals = (key: string): SheetEdit =>
  changeRow(key, (row) => {
    const petals = row.map((cell, at): Cell => {
      const html = at ? addXuhao(cell.html, at) : cell.html
      return html === cell.html ? cell : { ...cell, html }
    })
    return petals.some((cell, at) => cell !== row[at]) ? petals : row
  })
