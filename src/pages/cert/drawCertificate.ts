import { loadPicture } from '@/platform/media'
import { wrapWords } from '@/text/wrapWords'

const FONT = "'Microsoft YaHei','PingFang SC','Noto Sans CJK SC',sans-serif"

interface Words {
  text: string
  x: number
  y: number
  size: number
  bold?: boolean
  width: number
  lines?: number
  lineHeight?: number
  centred?: boolean
}

function drawWords(context: CanvasRenderingContext2D, words: Words) {
  const { text, x, y, size, bold, width, lines = 1, lineHeight = 22, centred } = words
  context.font = `${bold ? 'bold' : 'normal'} ${size}px ${FONT}`
  context.fillStyle = '#000000'
  context.textAlign = centred ? 'center' : 'left'
  wrapWords(text, width, lines, (part) => context.measureText(part).width).forEach((line, at) =>
    context.fillText(line, centred ? x + width / 2 : x, y + at * lineHeight),
  )
}

export interface CertificateFace {
  background: string
  name: string
  certNo: string
  /** Masked. */
  idcard: string
  /** "2024-03-05" */
  date: string
  issuer: string
  stamp: string
  photo: string
  code: string
}

/** How much finer the picture is than its measures: a phone must read the small code on it. */
const FINENESS = 3
const CODE_SIZE = 105
/** The code comes in just these pixels, so that its edges stay sharp. */
export const codeWidth = CODE_SIZE * FINENESS

/** Draws a certificate of 1123 by 794; gives the picture's address. */
export async function drawCertificate(face: CertificateFace): Promise<string> {
  const canvas = document.createElement('canvas')
  canvas.width = 1123 * FINENESS
  canvas.height = 794 * FINENESS
  const context = canvas.getContext('2d')!
  context.scale(FINENESS, FINENESS)
  const put = async (url: string, ...place: [number, number, number, number]) => {
    // A stamp that can't be read takes nothing from the rest.
    const picture = url ? await loadPicture(url).catch(() => undefined) : undefined
    if (picture) context.drawImage(picture, ...place)
  }
  context.fillStyle = '#ffffff'
  context.fillRect(0, 0, 1123, 794)
  await put(face.background, 0, 0, 1123, 794)
  const [year, month, day] = face.date.split('-')
  const line = { x: 440, size: 22, width: 410 }
  drawWords(context, {
    text: face.name,
    x: 190,
    y: 297,
    size: 26,
    bold: true,
    width: 540,
    centred: true,
  })
  drawWords(context, { ...line, text: face.certNo, y: 497 })
  drawWords(context, { ...line, text: face.idcard, y: 542 })
  drawWords(context, { ...line, text: `${year}年${month}月${day}日`, y: 586 })
  const place = { x: 755, y: 510, size: 24, width: 240, lines: 3, lineHeight: 35 }
  drawWords(context, { ...place, text: face.issuer, centred: true })
  await put(face.stamp, 770, 450, 220, 220)
  await put(face.photo, 815, 90, 130, 182)
  await put(face.code, 150, 505, CODE_SIZE, CODE_SIZE)
  return canvas.toDataURL('image/png')
}
