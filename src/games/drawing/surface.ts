import { boxOf, drawStroke, PAD, type Box, type Stroke } from './strokes'

/** Memory for what lies under the last strokes, in pixels. */
const MEMORY = 12_000_000
/** So many strokes can be undone at once after all were drawn anew. */
const AGAIN = 300
/** With fewer left, earlier ones are got ready, some ms at a time. */
const FEW = 100
const SLICE = 6

interface Patch extends Box {
  pixels: ImageData
}

/** Pixels of small areas go back and forth: that is quick only where the phone's main processor draws. */
const penOf = (canvas: HTMLCanvasElement) => canvas.getContext('2d', { willReadFrequently: true })!

const blankPen = (width: number, height: number) =>
  penOf(Object.assign(document.createElement('canvas'), { width, height }))

/**
 * A canvas that knows its strokes. Undoing puts back the pixels that lay under the last one: it costs the
 * same after five strokes and after five thousand, and what stays looks exactly as before.
 */
export function createSurface(
  canvas: HTMLCanvasElement,
  /** Lays on a blank canvas what the finger scratches off. */
  cover?: (pen: CanvasRenderingContext2D) => void,
) {
  const pen = penOf(canvas)
  let strokes: Stroke[] = []
  let patches: Patch[] = []
  /** The drawing without the stroke under the finger. */
  let before = blankPen(1, 1)
  let growing: Stroke | undefined
  let drawn = 0

  const scale = () => canvas.width / PAD
  const middle = () => ({ x: PAD / 2, y: canvas.height / scale() / 2 })
  const measure = (target = pen) => target.setTransform(scale(), 0, 0, scale(), 0, 0)

  /** Whole pixels inside the canvas. */
  function pixelsOf(stroke: Stroke): Box | undefined {
    const box = boxOf(stroke, middle())
    const x = Math.max(0, Math.floor(box.x * scale()))
    const y = Math.max(0, Math.floor(box.y * scale()))
    const width = Math.min(canvas.width, Math.ceil((box.x + box.width) * scale())) - x
    const height = Math.min(canvas.height, Math.ceil((box.y + box.height) * scale())) - y
    return width > 0 && height > 0 ? { x, y, width, height } : undefined
  }

  const take = (from: CanvasRenderingContext2D, { x, y, width, height }: Box) =>
    from.getImageData(x, y, width, height)

  /** Keeps what a finished stroke has covered. */
  function commit(stroke: Stroke) {
    patches.push(patchOf(stroke, pen, before))
    let room = MEMORY
    const full = patches.findLastIndex(({ width, height }) => (room -= width * height) < 0)
    if (full >= 0) patches = patches.slice(full + 1)
  }

  /** What a stroke on `drawnOn` has covered; `under` then shows it, too. */
  function patchOf(
    stroke: Stroke,
    drawnOn: CanvasRenderingContext2D,
    under: CanvasRenderingContext2D,
  ): Patch {
    const box = pixelsOf(stroke) ?? { x: 0, y: 0, width: 1, height: 1 }
    const pixels = take(under, box)
    under.putImageData(take(drawnOn, box), box.x, box.y)
    return { ...box, pixels }
  }

  const all = () => ({ x: 0, y: 0, width: canvas.width, height: canvas.height })
  const settle = () => before.putImageData(take(pen, all()), 0, 0)

  function wipe(target = pen) {
    target.setTransform(1, 0, 0, 1, 0, 0)
    target.clearRect(0, 0, canvas.width, canvas.height)
    cover?.(target)
  }

  let refilling: ReturnType<typeof setTimeout> | undefined

  /** Long before the undos come to the end of memory, earlier patches are made beside the drawing. */
  function refill() {
    const end = strokes.length - patches.length
    if (refilling || !end || patches.length > FEW) return
    const start = Math.max(0, end - AGAIN)
    const newest = strokes[end - 1]
    const made: Patch[] = []
    let side: CanvasRenderingContext2D | undefined
    let under: CanvasRenderingContext2D | undefined
    let place = 0
    const goOn = () => {
      refilling = undefined
      if (strokes[end - 1] !== newest) return
      if (!side) {
        side = blankPen(canvas.width, canvas.height)
        wipe(side)
        return void (refilling = setTimeout(goOn))
      }
      under ??= blankPen(canvas.width, canvas.height)
      for (const until = performance.now() + SLICE; place < end; place++) {
        if (performance.now() > until) return void (refilling = setTimeout(goOn))
        if (place === start) under.putImageData(take(side, all()), 0, 0)
        measure(side)
        drawStroke(side, strokes[place]!, middle())
        if (place >= start) made.push(patchOf(strokes[place]!, side, under))
      }
      if (strokes.length - patches.length === end) patches = [...made, ...patches]
    }
    refilling = setTimeout(goOn)
  }

  /** Draws all strokes anew: for another drawing, another size, or undos beyond memory. */
  function show(list: Stroke[]) {
    clearTimeout(refilling)
    refilling = undefined
    strokes = [...list]
    patches = []
    before = blankPen(canvas.width, canvas.height)
    wipe()
    settle()
    measure()
    const remembered = Math.max(0, strokes.length - AGAIN)
    for (const [place, stroke] of strokes.entries()) {
      if (place === remembered && place) settle()
      drawStroke(pen, stroke, middle())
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
      measure()
      drawStroke(pen, growing, middle(), drawn, ready)
      drawn = ready
    },
    end() {
      if (!growing) return
      measure()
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
      for (const target of [pen, before]) target.putImageData(patch.pixels, patch.x, patch.y)
      refill()
    },
    clear: () => show([]),
  }
}

export type Surface = ReturnType<typeof createSurface>
