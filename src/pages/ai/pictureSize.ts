/** The shapes to choose from, as width to height, and the size of the box that shows each. */
export const shapes = [
  { name: '自动', ratio: [7, 5], box: [35, 25] },
  { name: '1:1', ratio: [1, 1], box: [35, 35] },
  { name: '3:4', ratio: [3, 4], box: [26, 35] },
  { name: '4:3', ratio: [4, 3], box: [35, 26] },
  { name: '9:16', ratio: [9, 16], box: [20, 35] },
  { name: '16:9', ratio: [16, 9], box: [35, 20] },
] as const

/** The makers know a level by its old name, whatever it costs today. */
export const levels = [
  { name: '1K', sent: '1K（4积分）', pixels: 1024 * 1024 },
  { name: '2K', sent: '2K（12积分）', pixels: 2048 * 2048 },
  { name: '4K', sent: '4K（24积分）', pixels: 3840 * 2160 },
] as const

/** Sides of a picture with about so many pixels, in whole blocks of 16. */
export function pictureSize([width, height]: readonly [number, number], pixels: number) {
  const side = (share: number) => Math.max(16, Math.round(Math.sqrt(pixels * share) / 16) * 16)
  return { width: side(width / height), height: side(height / width) }
}
