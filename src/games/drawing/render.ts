import type { Stroke } from './strokes'
import { createSurface } from './surface'

/** Strokes as a clear picture that lies over others. */
export function renderStrokes(strokes: readonly Stroke[], ratio: number): string {
  const canvas = document.createElement('canvas')
  canvas.width = 800
  canvas.height = Math.round(800 * ratio)
  createSurface(canvas).show([...strokes])
  return canvas.toDataURL('image/png')
}
