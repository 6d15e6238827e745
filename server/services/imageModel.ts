/*
 * Draws a small landscape from a prompt and packs it as a PNG without any image library. A
 * checksum of the prompt picks the palette, the place of the sun and the shape of the hills, so
 * the same prompt and size give the same picture. `drawPicture` hands `writePng` a function that
 * colours one pixel at a time, and `writePng` wraps the resulting rows in chunks.
 */
import { crc32, deflateSync } from 'node:zlib'

type Colour = readonly [red: number, green: number, blue: number]

/** Sky above, sky below, sun, and three hills from far to near. */
const palettes: Colour[][] = [
  [
    [255, 214, 165],
    [255, 241, 224],
    [255, 140, 105],
    [186, 200, 211],
    [120, 150, 165],
    [62, 92, 110],
  ],
  [
    [160, 205, 240],
    [236, 246, 252],
    [255, 225, 130],
    [170, 210, 190],
    [110, 170, 145],
    [55, 115, 95],
  ],
  [
    [70, 80, 140],
    [240, 170, 160],
    [255, 240, 215],
    [130, 110, 160],
    [85, 75, 125],
    [45, 42, 85],
  ],
  [
    [200, 230, 225],
    [250, 250, 240],
    [245, 170, 120],
    [200, 215, 180],
    [145, 175, 130],
    [85, 120, 85],
  ],
]

/**
 * The length counts only the data, while the checksum covers the name too. Both are written into
 * one frame, whose halves then go before and after the body.
 */
function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data])
  const frame = Buffer.alloc(8)
  frame.writeUInt32BE(data.length, 0)
  frame.writeUInt32BE(crc32(body), 4)
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)])
}

function writePng(width: number, height: number, colourAt: (x: number, y: number) => Colour) {
  // Three bytes a pixel and one more for each row: 256 by 256 takes 769 * 256 = 196,864 bytes.
  const rows = Buffer.alloc((width * 3 + 1) * height)
  let at = 0
  for (let y = 0; y < height; y += 1) {
    at += 1 // each row begins with its filter: none
    for (let x = 0; x < width; x += 1) {
      for (const part of colourAt(x, y)) {
        rows[at] = part
        at += 1
      }
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 2], 8) // eight bits for each of red, green and blue
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** A quiet landscape as a PNG file: its colours and hills follow the prompt. Size as "256x256". */
export function drawPicture(prompt: string, size = ''): Buffer {
  // A size that doesn't match falls back to 256 by 256. Sides are held between 64 and 1024, which
  // bounds the work: "2000x10" becomes 1024 by 64.
  const [width = 256, height = 256] = (/^(\d+)x(\d+)$/.exec(size)?.slice(1) ?? []).map((side) =>
    Math.min(Math.max(Number(side), 64), 1024),
  )
  const seed = crc32(prompt)
  const [top, bottom, sun, ...hills] = palettes[seed % palettes.length]!
  const sunX = width * (0.25 + ((seed >>> 4) % 50) / 100)
  const sunY = height * 0.3
  const crest = (hill: number, x: number) => {
    // Each hill reads the seed from other bits, so the crests don't run in parallel. The shift
    // goes from 0 to 6.2, nearly a full turn of the sine.
    const turn = ((seed >>> (hill * 5)) % 63) / 10
    const wave =
      Math.sin((x / width) * (3 + hill) + turn) + Math.sin((x / width) * 9 + turn * 2) / 3
    return height * (0.58 + hill * 0.14 + wave * 0.07)
  }
  return writePng(width, height, (x, y) => {
    // y grows downwards and later hills are nearer, so the last match wins. Hills are tried before
    // the sun, which can therefore set behind them.
    const hill = hills.findLastIndex((_, index) => y > crest(index, x))
    if (hill >= 0) return hills[hill]!
    if (Math.hypot(x - sunX, y - sunY) < width * 0.09) return sun!
    // The first crest never lies lower than about 0.67 of the height, so in the sky this share
    // stays below 1.
    const share = y / (height * 0.7)
    return [0, 1, 2].map((part) =>
      Math.min(255, Math.round(top![part]! + (bottom![part]! - top![part]!) * share)),
    ) as unknown as Colour
  })
}
