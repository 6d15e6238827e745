import { confirmed } from '@/platform/dialogs'
import { loadPicture } from '@/platform/media'
import type { Sheet } from '@/sheets/core/model'
import { extractTextFromHTML } from '@/text/html'
import { wrapWords } from '@/text/wrapWords'
import { matrixLayouts, type Slot } from './matrixLayouts'

const SIDE = 750
const FONTS = "'PingFang SC',tahoma,arial,'helvetica neue','hiragino sans gb',sans-serif"
/** Stands between the two lines of a sheet's title where they are kept as one text. */
const BREAK = '~!'

/** The two lines of a sheet's title, what happens and what answers it; undefined when it has only one. */
export function matrixLines(title: string): [impact: string, answer: string] | undefined {
  const end = ['</p><p>', '<br>', '<br />', '</li>'].find((sign) => title.indexOf(sign) > 0)
  if (!end) return undefined
  const at = title.indexOf(end)
  return [extractTextFromHTML(title.slice(0, at)), extractTextFromHTML(title.slice(at))]
}

/** Breaks a text into lines; dots stand for what doesn't fit. */
export function wrapText(
  text: string,
  { width, lines: most, longest }: Pick<Slot, 'width' | 'lines' | 'longest'>,
  measure: (text: string) => number,
): string[] {
  const lines = wrapWords(text.slice(0, longest), width, Infinity, measure)
  const isCut = longest !== undefined && text.length > longest
  if (!isCut && lines.length <= most) return lines
  const shown = lines.slice(0, most)
  const last = [...shown.pop()!]
  while (last.length > 1 && measure(`${last.join('')}...`) > width) last.pop()
  return [...shown, `${last.join('')}...`]
}

function drawMatrix(
  canvas: CanvasRenderingContext2D,
  title: string,
  sheets: readonly (readonly string[])[],
) {
  const { size, lineHeight, centre, sheets: slots } = matrixLayouts[sheets.length - 1]!
  canvas.textAlign = 'center'
  canvas.textBaseline = 'middle'
  const write = (text: string, slot: Slot, weight = 'normal') => {
    canvas.font = `${weight} ${size}px ${FONTS}`
    const lines = wrapText(text, slot, (part) => canvas.measureText(part).width)
    const top = slot.y - (lines.length * lineHeight) / 2
    lines.forEach((line, at) => canvas.fillText(line, slot.x, top + (at + 0.5) * lineHeight))
  }
  write(title, centre, 'bold')
  sheets.forEach((lines, at) => lines.forEach((line, part) => write(line, slots[at]![part]!)))
}

export interface Matrix {
  readonly picture: File
  /** The titles as lists of matrices keep them. */
  readonly text: string
}

/**
 * Draws the titles of up to nine sheets around that of their document. Undefined, with a word on it, when
 * a title lacks its second line.
 */
export async function responseMatrix(
  title: string,
  sheets: readonly Sheet[],
): Promise<Matrix | undefined> {
  const titles = sheets.map((sheet) => matrixLines(sheet.title.html))
  const short = titles.findIndex((lines) => !lines?.[1])
  if (short >= 0) {
    // In the table, "标题" labels the row of heads: whoever wrote two lines there would be refused again.
    const content = `应变矩阵的第${short + 1}张表的标题只有一行（标题应为两行，第一行是冲击事项，第二行是模型或标尺）。请写在“主题”那一格。`
    await confirmed({ title: '提示', content, showCancel: false })
    return undefined
  }
  const complete = titles as [string, string][]
  const drawn = complete.slice(0, matrixLayouts.length)
  const element = Object.assign(document.createElement('canvas'), { width: SIDE, height: SIDE })
  const canvas = element.getContext('2d')!
  canvas.drawImage(await loadPicture(`/static/juzhen/${drawn.length}.jpg`), 0, 0, SIDE, SIDE)
  drawMatrix(canvas, title, drawn)
  const picture = await new Promise<Blob | null>((done) => element.toBlob(done, 'image/jpeg', 0.9))
  if (!picture) throw new Error('no picture of the matrix')
  return {
    picture: new File([picture], '应变矩阵.jpg', { type: picture.type }),
    text: [title, ...complete.map((lines) => lines.join(BREAK))].join(),
  }
}
