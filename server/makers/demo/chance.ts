import { createHash } from 'node:crypto'

/** Numbers from 0 up to 1 that a text decides: always the same for one, others for another. */
export function chanceOf(text: string): () => number {
  let block = Buffer.alloc(0)
  let at = 0
  let round = 0
  return () => {
    if (at >= block.length) {
      block = createHash('sha256').update(`${round}:${text}`).digest()
      round += 1
      at = 0
    }
    at += 4
    return block.readUInt32BE(at - 4) / 2 ** 32
  }
}
