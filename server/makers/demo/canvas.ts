import { crc32, deflateSync } from 'node:zlib'

export type Colour = readonly [red: number, green: number, blue: number]
export type Point = readonly [x: number, y: number]

/** Where a shape covers a line: pairs of left and right. */
type Spans = (y: number) => number[]

/** Lines looked at within each row of pixels, which makes edges smooth. */
const FINE = 4

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data])
  const frame = Buffer.alloc(8)
  frame.writeUInt32BE(data.length, 0)
  frame.writeUInt32BE(crc32(body), 4)
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)])
}

/** A picture in plain colours. Shapes lie on a field one high, so the same drawing fits any size. */
export class Canvas {
  readonly pixels: Uint8Array
  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    this.pixels = new Uint8Array(width * height * 3)
  }

  /** How wide the field is; its height is 1. */
  get breadth(): number {
    return this.width / this.height
  }

  /** Fills everything, from one colour above to another one below. */
  shade(top: Colour, bottom: Colour): void {
    for (let y = 0; y < this.height; y += 1) {
      const share = y / this.height
      const colour = top.map((part, at) => Math.round(part + (bottom[at]! - part) * share))
      const row = this.pixels.subarray(y * this.width * 3, (y + 1) * this.width * 3)
      row.set(colour)
      for (let done = 3; done < row.length; done *= 2) row.copyWithin(done, 0, done)
    }
  }

  private fill(top: number, bottom: number, colour: Colour, spans: Spans): void {
    const { width, height, pixels } = this
    const cover = new Float32Array(width + 1)
    const last = Math.min(height - 1, Math.ceil(bottom * height))
    for (let row = Math.max(0, Math.floor(top * height)); row <= last; row += 1) {
      let [from, to] = [width, 0]
      cover.fill(0)
      for (let line = 0; line < FINE; line += 1) {
        const ends = spans((row + (line + 0.5) / FINE) / height)
        for (let at = 0; at + 1 < ends.length; at += 2) {
          const left = Math.max(0, ends[at]! * height)
          const right = Math.min(width, ends[at + 1]! * height)
          if (right <= left) continue
          const [first, end] = [Math.floor(left), Math.floor(right)]
          for (let x = first; x <= end && x < width; x += 1) {
            cover[x]! += (Math.min(right, x + 1) - Math.max(left, x)) / FINE
          }
          from = Math.min(from, first)
          to = Math.max(to, end)
        }
      }
      for (let x = from; x <= to && x < width; x += 1) {
        const share = Math.min(1, cover[x]!)
        const at = (row * width + x) * 3
        for (let part = 0; part < 3; part += 1) {
          pixels[at + part]! += Math.round((colour[part]! - pixels[at + part]!) * share)
        }
      }
    }
  }

  ellipse(x: number, y: number, across: number, down: number, colour: Colour): void {
    this.fill(y - down, y + down, colour, (line) => {
      const half = 1 - ((line - y) / down) ** 2
      return half > 0 ? [x - across * Math.sqrt(half), x + across * Math.sqrt(half)] : []
    })
  }

  circle(x: number, y: number, radius: number, colour: Colour): void {
    this.ellipse(x, y, radius, radius, colour)
  }

  polygon(points: readonly Point[], colour: Colour): void {
    const heights = points.map(([, y]) => y)
    this.fill(Math.min(...heights), Math.max(...heights), colour, (line) =>
      points
        .flatMap(([x, y], at) => {
          const [nextX, nextY] = points[(at + 1) % points.length]!
          const isCrossed = y <= line !== nextY <= line
          return isCrossed ? [x + ((line - y) / (nextY - y)) * (nextX - x)] : []
        })
        .sort((one, other) => one - other),
    )
  }

  /** Everything below a line that runs over the whole breadth. */
  ground(crest: (x: number) => number, colour: Colour): void {
    const steps = 240
    const line = Array.from({ length: steps + 1 }, (_, at): Point => {
      const x = (at / steps) * this.breadth
      return [x, crest(x)]
    })
    this.polygon([...line, [this.breadth, 1.01], [0, 1.01]], colour)
  }

  png(): Buffer {
    const { width, height, pixels } = this
    const line = width * 3
    const rows = Buffer.alloc((line + 1) * height)
    for (let y = 0; y < height; y += 1) {
      // Each row holds its difference to the one above, which packs well.
      rows[y * (line + 1)] = 2
      for (let at = 0; at < line; at += 1) {
        const above = y ? pixels[(y - 1) * line + at]! : 0
        rows[y * (line + 1) + 1 + at] = pixels[y * line + at]! - above
      }
    }
    const header = Buffer.alloc(13)
    header.writeUInt32BE(width, 0)
    header.writeUInt32BE(height, 4)
    header.set([8, 2], 8) // eight bits for each of red, green and blue
    return Buffer.concat([
      Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
      chunk('IHDR', header),
      chunk('IDAT', deflateSync(rows, { level: 6 })),
      chunk('IEND', Buffer.alloc(0)),
    ])
  }
}
