import type { Canvas } from './canvas.ts'
import { box, u16, u32, u8, type Sample, type Track } from './mp4.ts'

const BLOCK = 16
/** An even number: the colours lie half as close, and would blur between two places. */
const STEP = 2

/** Bits as H.264 writes them. */
class Bits {
  private readonly bytes: number[] = []
  private rest = 0
  private count = 0

  put(value: number, length: number): this {
    for (let bit = length - 1; bit >= 0; bit -= 1) {
      this.rest = (this.rest << 1) | ((value >>> bit) & 1)
      this.count += 1
      if (this.count < 8) continue
      this.bytes.push(this.rest)
      this.rest = this.count = 0
    }
    return this
  }

  /** Small numbers take few bits. */
  number(...values: number[]): this {
    for (const value of values) {
      const length = 32 - Math.clz32(value + 1)
      this.put(0, length - 1).put(value + 1, length)
    }
    return this
  }

  signed(value: number): this {
    return this.number(value > 0 ? value * 2 - 1 : -value * 2)
  }

  align(): this {
    while (this.count) this.put(0, 1)
    return this
  }

  end(): number[] {
    this.put(1, 1).align()
    return this.bytes
  }

  take(): number[] {
    return this.align().bytes
  }
}

/** Marks where the bytes of a unit would look like its end. */
function unit(head: number, body: ArrayLike<number>): Buffer {
  const out = Buffer.alloc(Math.ceil(body.length * 1.5) + 1)
  out[0] = head
  let size = 1
  let zeros = 0
  for (let at = 0; at < body.length; at += 1) {
    const byte = body[at]!
    if (zeros >= 2 && byte <= 3) {
      out[size++] = 3
      zeros = 0
    }
    out[size++] = byte
    zeros = byte ? 0 : zeros + 1
  }
  return out.subarray(0, size)
}

/** The picture as it is, block after block, in brightness and two colours. */
function wholePicture({ width, height, pixels }: Canvas): Buffer {
  // Whole picture, first of its kind, written plainly and without smoothing.
  const head = new Bits().number(0, 7, 0).put(0, 8).number(0).put(0, 2).signed(0).number(1)
  const first = head.number(25).take()
  const blocks = (width / BLOCK) * (height / BLOCK)
  const out = Buffer.alloc(first.length + blocks * 386)
  out.set(first)
  let at = first.length
  for (let block = 0; block < blocks; block += 1) {
    if (block) {
      out[at++] = 0x0d // again a plain block
      out[at++] = 0
    }
    const left = (block % (width / BLOCK)) * BLOCK
    const top = Math.floor(block / (width / BLOCK)) * BLOCK
    const weigh = (x: number, y: number, [red, green, blue, base]: readonly number[]) => {
      const pixel = ((top + y) * width + left + x) * 3
      const sum = red! * pixels[pixel]! + green! * pixels[pixel + 1]! + blue! * pixels[pixel + 2]!
      return Math.round(base! + sum / 256)
    }
    for (let y = 0; y < 16; y += 1) {
      for (let x = 0; x < 16; x += 1) out[at++] = weigh(x, y, [66, 129, 25, 16])
    }
    for (const colour of [
      [-38, -74, 112, 128],
      [112, -94, -18, 128],
    ]) {
      for (let y = 0; y < 16; y += 2) {
        for (let x = 0; x < 16; x += 2) out[at++] = weigh(x, y, colour)
      }
    }
  }
  out[at++] = 0x80
  return unit(0x65, out.subarray(0, at))
}

/** The picture before, moved sideways by whole pixels. */
function movedPicture(number: number, columns: number, rows: number): Buffer {
  const bits = new Bits()
    .number(0, 5, 0)
    .put(number % 256, 8)
    .put(0, 3)
    .signed(0)
    .number(1)
  for (let block = 0; block < columns * rows; block += 1) {
    // Not left out, moved as one piece; how far is told once, and followed by all the others.
    bits
      .number(0, 0)
      .signed(block ? 0 : STEP * 4)
      .signed(0)
      .number(0)
  }
  return unit(0x41, bits.end())
}

/** How much wider than the film the picture must be. */
export const panRoom = (frames: number) => frames * STEP

/** A film that wanders slowly over a picture, from its left edge to the right one. */
export function panOver(canvas: Canvas, frames: number, rate: number): Track {
  const { width, height } = canvas
  const [columns, rows] = [width / BLOCK, height / BLOCK]
  const shown = width - panRoom(frames)
  const sequence = new Bits()
    .put(66, 8)
    .put(0xc0, 8)
    .put(31, 8)
    .number(0, 4, 2, 1)
    .put(0, 1)
    .number(columns - 1, rows - 1)
    .put(0b111, 3)
    .number(0, panRoom(frames) / 2, 0, 0) // cut off at the right: some players know no other side
    .put(0, 1)
  const pictures = new Bits().number(0, 0).put(0, 2).number(0, 0, 0).put(0, 3)
  pictures.signed(0).signed(0).signed(0).put(0b100, 3)
  const [sps, pps] = [unit(0x67, sequence.end()), unit(0x68, pictures.end())]

  const sample = (data: Buffer, isKey: boolean): Sample => ({
    data: Buffer.concat([u32(data.length), data]),
    duration: 1,
    isKey,
  })
  const moves = Array.from({ length: frames - 1 }, (_, at) =>
    sample(movedPicture(at + 1, columns, rows), false),
  )
  const config = [u8(1, sps[1]!, sps[2]!, sps[3]!, 0xff, 0xe1), u16(sps.length), sps]
  const entry = box(
    'avc1',
    u16(0, 0, 0, 1),
    u32(0, 0, 0, 0),
    u16(shown, height),
    u32(0x480000, 0x480000, 0),
    u16(1),
    Buffer.alloc(32),
    u16(24, 0xffff),
    box('avcC', ...config, u8(1), u16(pps.length), pps),
  )
  const samples = [sample(wholePicture(canvas), true), ...moves]
  return { kind: 'vide', scale: rate, entry, width: shown, height, samples }
}
