import { boxOf, drawStroke, PAD, type Box, type Stroke } from './strokes'

/** Memory for what lies under the last strokes, in pixels. */
const MEMORY = 12_000_000

interface Patch extends Box {
  pixels: HTMLCanvasElement
}

const blank = (width: number, height: number) => {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas
}

/**
 * A canvas that knows its strokes. Undoing puts back the pixels that lay under the last one: it costs the
 * same after five strokes and after five thousand, and what stays looks exactly as before.
 */
export function createSurface(canvas: HTMLCanvasElement, cover?: string) {
  const pen = canvas.getContext('2d')!
  let strokes: Stroke[] = []
  let patches: Patch[] = []
  /** The drawing without the stroke under the finger. */
  let before = blank(0, 0)
  let growing: Stroke | undefined
  let drawn = 0

  const scale = () => canvas.width / PAD
  const middle = () => ({ x: PAD / 2, y: canvas.height / scale() / 2 })
  const scaled = (context: CanvasRenderingContext2D) =>
    context.setTransform(scale(), 0, 0, scale(), 0, 0)

  const remember = () => before.getContext('2d')!

  /** Whole pixels inside the canvas. */
  function pixelsOf(stroke: Stroke): Box | undefined {
    const box = boxOf(stroke, middle())
    const x = Math.max(0, Math.floor(box.x * scale()))
    const y = Math.max(0, Math.floor(box.y * scale()))
    const width = Math.min(canvas.width, Math.ceil((box.x + box.width) * scale())) - x
    const height = Math.min(canvas.height, Math.ceil((box.y + box.height) * scale())) - y
    return width > 0 && height > 0 ? { x, y, width, height } : undefined
  }

  function copy(
    from: HTMLCanvasElement,
    to: CanvasRenderingContext2D,
    { x, y, width, height }: Box,
    at = { x, y },
    source = { x, y },
  ) {
    to.setTransform(1, 0, 0, 1, 0, 0)
    to.clearRect(at.x, at.y, width, height)
    to.drawImage(from, source.x, source.y, width, height, at.x, at.y, width, height)
  }

  /** Keeps what a finished stroke has covered. */
  function commit(stroke: Stroke) {
    const box = pixelsOf(stroke)
    const pixels = blank(box?.width ?? 0, box?.height ?? 0)
    if (box) {
      copy(before, pixels.getContext('2d')!, box, { x: 0, y: 0 })
      copy(canvas, remember(), box)
    }
    patches.push({ ...(box ?? { x: 0, y: 0, width: 0, height: 0 }), pixels })
    let room = MEMORY
    const kept = patches.findLastIndex(({ width, height }) => (room -= width * height) < 0)
    if (kept >= 0) patches = patches.slice(kept + 1)
  }

  function wipe() {
    pen.setTransform(1, 0, 0, 1, 0, 0)
    pen.clearRect(0, 0, canvas.width, canvas.height)
    if (cover) {
      pen.fillStyle = cover
      pen.fillRect(0, 0, canvas.width, canvas.height)
    }
    before = blank(canvas.width, canvas.height)
    if (canvas.width)
      copy(canvas, remember(), { x: 0, y: 0, width: canvas.width, height: canvas.height })
    patches = []
  }

  /** Draws all strokes anew: for another drawing, another size, or undos beyond memory. */
  function show(list: Stroke[]) {
    strokes = [...list]
    wipe()
    const remembered = Math.max(0, strokes.length - 200)
    for (const [place, stroke] of strokes.entries()) {
      scaled(pen)
      drawStroke(pen, stroke, middle())
      if (place === remembered - 1)
        copy(canvas, remember(), { x: 0, y: 0, width: canvas.width, height: canvas.height })
      if (place >= remembered) commit(stroke)
    }
  }

  return {
    show,
    get strokes(): readonly Stroke[] {
      return strokes
    },

    begin(stroke: Stroke) {
      growing = stroke
      drawn = 0
    },
    /** Draws what has come since; the newest point waits for its neighbour. */
    follow() {
      if (!growing) return
      const ready = growing.points.length / 2 - 1
      if (ready <= drawn) return
      scaled(pen)
      drawStroke(pen, growing, middle(), drawn, ready)
      drawn = ready
    },
    end() {
      if (!growing) return
      scaled(pen)
      drawStroke(pen, growing, middle(), drawn)
      strokes.push(growing)
      commit(growing)
      growing = undefined
    },

    undo() {
      if (growing || !strokes.length) return
      strokes.pop()
      const patch = patches.pop()
      if (!patch) return show(strokes)
      if (!patch.width) return
      for (const target of [pen, remember()])
        copy(patch.pixels, target, patch, patch, { x: 0, y: 0 })
    },
    clear: () => show([]),
  }
}

export type Surface = ReturnType<typeof createSurface>
