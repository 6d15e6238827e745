import { extractTextFromHTML } from '@/text/html'
import type { Cell } from '../core/model'

/** A place on a circle, in percent of its width. */
export interface Box {
  readonly top: number
  readonly left: number
  readonly height: number
  readonly width: number
}

const readBox = (text: string): Box => {
  const [top = 0, left = 0, height = 0, width = 0] = text.split('/').map(Number)
  return { top, left, height, width }
}

export const themeBox = readBox('41.5/40/17/20')

// For one petal to ten: the box with the most room for text that lies within each of them.
const petalBoxes = `12/21/24/58
12/21/24/58 64/21/24/58
7/29/29/42 44/64/35/24 44/12/35/24
12/52/24/27 64/52/24/27 64/21/24/27 12/21/24/27
12/52/24/27 46/68/25/25 71/37/25/26 46/7/25/25 12/21/24/27
10/52/23/24 38/74/24/22 67/52/23/24 67/24/23/24 38/4/24/22 10/24/23/24
7/52/24/19 36/70/17/25 60/67/20/20 73/41/24/18 60/13/20/20 36/5/17/25 7/29/24/19
6/52/22/17 31/72/17/22 52/72/17/22 72/52/22/17 72/31/22/17 52/6/17/22 31/6/17/22 6/31/22/17
6/52/19/17 27/72/14/20 47/76/16/20 70/65/16/16 77/42/20/16 70/19/16/16 47/4/16/20 27/8/14/20 6/31/19/17
5/52/20/14 21/73/15/15 43/77/14/20 64/73/15/15 75/52/20/14 75/34/20/14 64/12/15/15 43/3/14/20 21/12/15/15 5/34/20/14`
  .split('\n')
  .map((circle) => circle.split(' ').map(readBox))

const rounded = (side: number) => +side.toFixed(1)

const point = (radius: number, angle: number) =>
  [rounded(50 + radius * Math.sin(angle)), rounded(50 - radius * Math.cos(angle))] as const

/** Where the texts of a circle's petals stand, clockwise, and their outlines on a field of 100 by 100. */
export function petalsOf(count: number) {
  const width = (2 * Math.PI) / count
  // Two or three petals stand upright; more of them meet at the top.
  const start = count < 4 ? -width / 2 : 0
  return Array.from({ length: count }, (_, index) => {
    const from = start + index * width
    const to = from + Math.min(width, 6.28) // an arc can't end where it begins
    const [x, y] = point(37, from + width / 2)
    const isWide = width > Math.PI ? 1 : 0
    return {
      box: petalBoxes[count - 1]?.[index] ?? { top: y - 6, left: x - 7, height: 12, width: 14 },
      shape:
        `M${point(13, from)}L${point(49, from)}A49 49 0 ${isWide} 1 ${point(49, to)}` +
        `L${point(13, to)}A13 13 0 ${isWide} 0 ${point(13, from)}Z`,
    }
  })
}

const sizes = [22, 18, 16, 14, 12, 11]
const LINE_HEIGHT = 1.3

/** About how many full letters of a Chinese font a text takes; Latin ones are half as wide. */
const lengthOf = (text: string) =>
  [...text].reduce((sum, letter) => sum + (letter < '\u2000' ? 0.55 : 1), 0)

/** No line begins with one of these: the letter before it comes down with it. */
const closing = /[，。：；、！？）》”’]/

/** How many lines of so many letters a text takes. */
function linesOf(html: string, letters: number) {
  const text = extractTextFromHTML(html)
  const length = lengthOf(text)
  if (length <= letters) return 1
  return Math.ceil(length / Math.max(1, closing.test(text) ? letters - 1 : letters))
}

/**
 * How a text stands in a box of a circle that is `circle` px wide: in letters of `letter` px or, where
 * that brings it in as a whole, in smaller ones; else in the smallest, with as many lines as there is
 * room for.
 */
export function fitText(html: string, box: Box, circle: number, letter: number) {
  const paragraphs = html.split(/<\/(?:p|li)>(?=.)/)
  const fits = [letter, ...sizes.filter((size) => size < letter)].map((size) => {
    const letters = Math.max(1, Math.floor((box.width * circle) / 100 / size))
    const lines = Math.max(1, Math.floor((box.height * circle) / 100 / (size * LINE_HEIGHT)))
    const needed = paragraphs.reduce((sum, one) => sum + linesOf(one, letters), 0)
    return { size, lines, isWhole: needed <= lines }
  })
  return fits.find(({ isWhole }) => isWhole) ?? fits.at(-1)!
}

export interface PlacedCell {
  readonly cell: Pick<Cell, 'html' | 'link'>
  readonly box: Box
}

/** The mark of a linked cell has a line of its own below the text. */
export const fitCell = ({ cell: { html, link }, box }: PlacedCell, circle: number, letter = 11) =>
  fitText(html, link ? { ...box, height: box.height - 2000 / circle } : box, circle, letter)

const WIDEST = 3000

/** How wide circles must be, from `least` on, to show each text as a whole. */
export function wideEnough(texts: readonly PlacedCell[], least: number): number {
  let circle = least
  while (circle < WIDEST && !texts.every((text) => fitCell(text, circle).isWhole)) circle += 100
  return circle
}
