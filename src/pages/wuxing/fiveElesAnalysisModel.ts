/*
 * Turns five places, one for each element's column, into an ordered list of drawing steps, and
 * paints such a list on a canvas. `gridDrawing` touches no canvas, so its result can be checked as
 * plain data. `AnalysisModel` asks it for the steps and multiplies their coordinates by the scale
 * while painting.
 */
import { cellAt, elementGrid, elements, type Element } from '@/settings/fiveElements'

// The personality grid as a list of drawing steps in a space 280 wide; a few lines below paint them.

export const elementColours: Record<Element, string> = {
  火: '#a02f3a',
  水: '#59a4d1',
  金: '#d7b836',
  土: '#c69465',
  木: '#759165',
}

export type Step =
  | { do: 'frame'; x: number; y: number; width: number; height: number }
  | { do: 'line'; from: [x: number, y: number]; to: [x: number, y: number] }
  | { do: 'fill'; x: number; y: number; width: number; height: number; colour: string }
  | { do: 'text'; text: string; x: number; y: number; size: number; colour: string }

const line = (x1: number, y1: number, x2: number, y2: number): Step => ({
  do: 'line',
  from: [x1, y1],
  to: [x2, y2],
})
const text = (words: string, x: number, y: number, size: number, colour: string): Step => ({
  do: 'text',
  text: words,
  x,
  y,
  size,
  colour,
})

const rows = Array.from({ length: 9 }, (_, row) => row)
/**
 * Left edges of the five columns, each 40 wide, so the last one ends at 280, the frame's right
 * side.
 */
const edges = [80, 120, 160, 200, 240]
const heads = [92, 131, 171, 210, 250]
const letters = [95.5, 134.5, 175.5, 214, 253]
const names = [89, 128, 167, 210, 250]
const numbers = [105, 144, 183, 225, 267]

/** What is painted for somebody whose place in each column this is, in order: later steps lie on top. */
export function gridDrawing(positions: readonly (string | number)[]): Step[] {
  // Places may come as text. Whatever doesn't parse, or is missing, becomes NaN, which equals no
  // row and so marks no cell.
  const places = elements.map((_, at) => Number.parseInt(String(positions[at]), 10))
  // Places count upwards while rows count down from the top: place 9 is row 0, place 1 is row 8.
  const isChosen = (column: number, row: number) => places[column] === 9 - row
  const cells = elementGrid.flatMap((cellsOf, column) =>
    cellsOf.map((cell, row) => ({ ...cell, column, row })),
  )
  const colourOf = (column: number, row: number) => (isChosen(column, row) ? '#fff' : '#333')
  // The fills come after the lines and before the elements and numbers of the cells; placed later
  // they would cover that text.
  return [
    { do: 'frame', x: 0, y: 0, width: 280, height: 365 },
    ...[35, 305, 365].map((y) => line(0, y, 280, y)),
    line(77, 335, 280, 335),
    ...rows.map((row) => line(36, 35 + 30 * row, 280, 35 + 30 * row)),
    line(36, 35, 36, 305),
    ...edges.map((x) => line(x, 35, x, 365)),
    ...elements.map((name, at) => text(name, heads[at]!, 326, 16, elementColours[name])),
    ...rows.flatMap((row) => {
      // A baseline within the row: row 0 spans 35 to 65 and gets 54.5, row 8 gets 294.5.
      const y = 54.5 + 30 * row
      return [
        text('第', 40, y, 13, '#999'),
        text('位', 62, y, 13, '#999'),
        text(String(9 - row), 54.5, y + 0.5, 12, '#999'),
      ]
    }),
    ...letters.map((x, at) => text('ABCDE'[at]!, x, 356, 12, '#999')),
    text('注：实底色块为个人思维排序', 60, 410, 12, '#999'),
    text('五行性格分析模型', 80, 23, 14, '#333'),
    ...[...'个人位'].map((sign, at) => text(sign, 11, 152.5 + 25 * at, 14, '#333')),
    text('本位', 25.5, 342, 14, '#333'),
    ...places.flatMap((place, column): Step[] => {
      // A place outside the grid has no cell, so its column gets no fill.
      const cell = cellAt(column, place)
      // The first column's colour begins beside its line.
      const x = column ? edges[column]! : 80.5
      // The top of the cell: place 9 gives 35, place 2 gives 245, place 1 gives 275.
      const y = 35 + 30 * (9 - place)
      return cell
        ? [{ do: 'fill', x, y, width: 40, height: 30, colour: elementColours[cell.element] }]
        : []
    }),
    ...cells.map(({ element, column, row }) =>
      text(element, names[column]!, 55 + 30 * row, 14, colourOf(column, row)),
    ),
    ...cells.map(({ number, column, row }) =>
      text(String(number), numbers[column]!, 50 + 30 * row, 14, colourOf(column, row)),
    ),
  ]
}

/** Paints the grid; places grow with the scale, letters and lines don't. */
export function AnalysisModel(
  canvas: HTMLCanvasElement,
  positions: readonly (string | number)[],
  s: number,
) {
  const context = canvas.getContext('2d')!
  const { devicePixelRatio: ratio } = window
  // Setting the size of a canvas also resets its context, so the scaling and the line style have
  // to follow. At a ratio of 2, a canvas shown 320 wide gets 640 pixels.
  canvas.width = canvas.clientWidth * ratio
  canvas.height = canvas.clientHeight * ratio
  context.scale(ratio, ratio)
  context.strokeStyle = '#e0e0e0'
  context.lineWidth = 1
  for (const step of gridDrawing(positions)) {
    if (step.do === 'line') {
      context.beginPath()
      context.moveTo(step.from[0] * s, step.from[1] * s)
      context.lineTo(step.to[0] * s, step.to[1] * s)
      context.stroke()
    } else if (step.do === 'text') {
      // The size is not multiplied by `s`, which is why letters keep their size while their places
      // move.
      context.font = `${step.size}px "Heiti SC", Arial, "Noto Sans SC", sans-serif`
      context.fillStyle = step.colour
      context.fillText(step.text, step.x * s, step.y * s)
    } else {
      const box = [step.x * s, step.y * s, step.width * s, step.height * s] as const
      if (step.do === 'frame') context.strokeRect(...box)
      else {
        context.fillStyle = step.colour
        context.fillRect(...box)
      }
    }
  }
}
