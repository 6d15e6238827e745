import { asSecure } from '@/platform/http'
import { loadPicture } from '@/platform/media'
import { qrPicture } from '@/platform/sharing'

const WIDTH = 800
const HEIGHT = 1422
const CODE = { x: 60, y: 1170, size: 200 }

/** Draws a picture so that it covers a rectangle; what stands out is cut off. */
function drawCover(
  context: CanvasRenderingContext2D,
  picture: HTMLImageElement,
  [x, y, width, height]: [number, number, number, number],
) {
  const { naturalWidth, naturalHeight } = picture
  const scale = Math.max(width / naturalWidth, height / naturalHeight)
  const [cutWidth, cutHeight] = [width / scale, height / scale]
  const [cutX, cutY] = [(naturalWidth - cutWidth) / 2, (naturalHeight - cutHeight) / 2]
  context.drawImage(picture, cutX, cutY, cutWidth, cutHeight, x, y, width, height)
}

/** A picture of the goods with the code of the link on it, as an address. */
export async function drawPoster(background: string, link: string): Promise<string> {
  const [picture, code] = await Promise.all([
    loadPicture(asSecure(background)),
    qrPicture(link, { width: CODE.size, margin: 0, dark: '#333333' }).then(loadPicture),
  ])
  const canvas = document.createElement('canvas')
  canvas.width = WIDTH
  canvas.height = HEIGHT
  const context = canvas.getContext('2d')!
  drawCover(context, picture, [0, 0, WIDTH, HEIGHT])
  drawCover(context, code, [CODE.x, CODE.y, CODE.size, CODE.size])
  return canvas.toDataURL('image/jpeg', 0.9)
}
