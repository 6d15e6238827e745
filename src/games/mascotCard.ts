import { wrapWords } from '@/text/wrapWords'

// A mascot of one's own: its card is drawn as a picture as wide as the phone's window is high.

const WIDTH = 1299

/** The card has the window's shape, upright. */
export function cardSize(window: { width: number; height: number }) {
  const ratio = window.width > window.height ? 9 / 16 : window.width / window.height
  return { width: WIDTH, height: Math.round(WIDTH / ratio) }
}

export interface MascotWords {
  name: string
  meaning: string
}

/** Kept as "name||meaning"; a meaning may be there before the name. */
export function readWords(author: string): MascotWords {
  const at = author.indexOf('||')
  return at < 0
    ? { name: '', meaning: '' }
    : { name: author.slice(0, at), meaning: author.slice(at + 2) }
}
export const writeWords = ({ name, meaning }: MascotWords) => `${name}||${meaning}`

export interface CardPoint {
  title: string
  text: string
}

/** Three points out of what the AI wrote: a line as heading, the rest up to the next blank line as text. */
export const readPoints = (answer: string): CardPoint[] =>
  answer
    .replace(/[#*]/g, '')
    .split(/\n\s*\n/)
    .map((part) => part.trim().split('\n'))
    .filter(([title]) => title?.trim())
    .slice(0, 3)
    .map(([title = '', ...lines]) => ({ title: title.trim(), text: lines.join('').trim() }))

export const mascotPrompt = ({ name, meaning }: MascotWords) =>
  `吉祥物名称为${name}，寓意为${meaning}。请你发挥自己的知识和想象，不拘于这些寓意，把这个吉祥物的内涵展开为三个要点做进一步描述。直接回复三个描述就行了，不要加名字。每条要点100字左右，要点之间加一个空行，要点要有小标题并单独一行`

/** Draws a side of the card: the front has the meaning in a band, the back the points over the picture. */
export function drawMascotCard(
  canvas: HTMLCanvasElement,
  picture: HTMLImageElement,
  { name, meaning }: MascotWords,
  points?: CardPoint[],
) {
  const pen = canvas.getContext('2d')!
  const { width, height } = canvas
  const scale = Math.max(width / picture.naturalWidth, height / picture.naturalHeight)
  const [across, down] = [picture.naturalWidth * scale, picture.naturalHeight * scale]
  pen.drawImage(picture, (width - across) / 2, (height - down) / 2, across, down)
  pen.fillStyle = `rgb(255 255 255 / ${points ? 78 : 91}%)`
  pen.fillRect(0, 0, width, points ? height : 460)

  const family = 'PingFang SC, Noto Sans SC, Noto Sans CJK SC, sans-serif'
  const write = (text: string, size: number, top: number, lines: number, weight = '') => {
    pen.font = `${weight} ${size}px ${family}`
    const measure = (part: string) => pen.measureText(part).width
    const rows = wrapWords(text, width - 160, lines, measure)
    rows.forEach((row, at) => pen.fillText(row, width / 2, top + at * size * 1.5))
    return top + rows.length * size * 1.5
  }

  pen.textAlign = 'center'
  const pill = 67 * name.length + 120
  pen.fillStyle = '#111'
  pen.beginPath()
  pen.roundRect((width - pill) / 2, 75, pill, 110, 55)
  pen.fill()
  pen.fillStyle = '#fff'
  write(name, 65, 152, 1)
  pen.fillStyle = '#111'
  if (!points) return write(meaning, 54, 275, 3)
  const room = (height - 260) / 3
  points.forEach(({ title, text }, at) => {
    const top = write(title, 62, 290 + at * room, 1, 'bold')
    write(text, 56, top, Math.floor((room - 110) / 84))
  })
}
