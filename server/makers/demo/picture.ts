/*
 * Answers a wish with two drawings of one text, a thumbnail first and then the full size, each
 * drawn in a worker and kept before the next begins.
 */
import type { Made, Making } from '../maker.ts'
import { inWorker } from './studio.ts'

export interface PictureWish {
  prompt: string
  width: number
  height: number
  /** Addresses of pictures to go by. */
  images: string[]
}

/** Draws a PNG of this size and keeps it; gives its address. */
export async function keepDrawing(
  { keep }: Making<never>,
  text: string,
  width: number,
  height: number,
) {
  return keep(await inWorker('drawPng', { text, width, height }), 'picture.png')
}

export async function makePicture(making: Making<PictureWish>): Promise<Made> {
  const { prompt, width, height, images } = making.wish
  const text = [prompt, ...images].join('\n')
  // Brings the longer side to 400: 1600 by 900 gives 0.25, so 400 by 225. Smaller wishes are
  // enlarged.
  const small = 400 / Math.max(width, height)
  making.report(10)
  const thumb = await keepDrawing(
    making as never,
    text,
    Math.round(width * small),
    Math.round(height * small),
  )
  making.report(30)
  const url = await keepDrawing(making as never, text, width, height)
  return { made: { pictures: [{ url, thumb }] } }
}
