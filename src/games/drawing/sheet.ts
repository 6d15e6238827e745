import { loadPicture } from '@/platform/media'

// What lies under a drawing, and the finished picture of all.

/** A colour, or several that run into each other. */
export type SheetGround = string | string[]

/** Several colours turn around a point up on the left, on the screen as in the finished picture. */
const TURN = { from: 20, x: 0.3, y: 0.3 }

export const groundCss = (ground: SheetGround): string =>
  Array.isArray(ground)
    ? `conic-gradient(from ${TURN.from}deg at ${TURN.x * 100}% ${TURN.y * 100}%, ${ground})`
    : ground

function paintGround(pen: CanvasRenderingContext2D, ground: SheetGround) {
  const { width: w, height: h } = pen.canvas
  if (Array.isArray(ground)) {
    // A canvas counts from the right, CSS from the top.
    const start = ((TURN.from - 90) * Math.PI) / 180
    const turning = pen.createConicGradient(start, w * TURN.x, h * TURN.y)
    for (const [at, one] of ground.entries()) turning.addColorStop(at / (ground.length - 1), one)
    pen.fillStyle = turning
  } else pen.fillStyle = ground
  pen.fillRect(0, 0, w, h)
}

/** As large as fits, in the middle. */
export function paintPicture(pen: CanvasRenderingContext2D, image: HTMLImageElement) {
  const { width: w, height: h } = pen.canvas
  const size = Math.min(w / image.naturalWidth, h / image.naturalHeight)
  const [across, down] = [image.naturalWidth * size, image.naturalHeight * size]
  pen.drawImage(image, (w - across) / 2, (h - down) / 2, across, down)
}

/** A drawing with what lies under it as a file; without a ground what nobody drew on stays clear. */
export async function paintSheet(
  drawing: HTMLCanvasElement,
  pictures: readonly string[],
  ground?: SheetGround,
): Promise<Blob> {
  const sheet = document.createElement('canvas')
  const height = Math.round((drawing.height * 800) / drawing.width)
  Object.assign(sheet, { width: 800, height })
  const pen = sheet.getContext('2d')!
  if (ground) paintGround(pen, ground)
  for (const url of pictures) {
    const image = await loadPicture(url).catch(() => undefined)
    if (image) paintPicture(pen, image)
  }
  pen.drawImage(drawing, 0, 0, sheet.width, sheet.height)
  const type = ground ? 'image/jpeg' : 'image/png'
  return new Promise((done, fail) =>
    sheet.toBlob((blob) => (blob ? done(blob) : fail(new Error('no picture'))), type, 0.85),
  )
}
