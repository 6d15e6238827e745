/*
 * Draws the scene for a text and copies its PNG into plain bytes.
 */
import { drawScene } from './scene.ts'

export interface Drawing {
  text: string
  width: number
  height: number
}

export const drawPng = ({ text, width, height }: Drawing) =>
  new Uint8Array(drawScene(text, width, height).png())
