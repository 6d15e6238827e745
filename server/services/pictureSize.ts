/** Frames of a photo begin with these marks; the others between them are tables. */
const isFrame = (mark: number) => mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark)

/** These have no table behind them. */
const isAlone = (mark: number) => mark <= 1 || (mark >= 0xd0 && mark <= 0xd9)

function photo(bytes: Buffer): number {
  for (let at = 2; ;) {
    // As browsers do, over whatever stands between two marks.
    at = bytes.indexOf(0xff, at)
    while (bytes.readUInt8(at) === 0xff) at += 1
    const mark = bytes[at]!
    if (isFrame(mark)) return bytes.readUInt16BE(at + 4) * bytes.readUInt16BE(at + 6)
    at += 1 + (isAlone(mark) ? 0 : bytes.readUInt16BE(at + 1))
  }
}

/** Its first picture may be larger than the whole says it is. */
function gif(bytes: Buffer): number {
  const flags = bytes.readUInt8(10)
  let at = 13 + (flags & 0x80 ? 6 << (flags & 7) : 0)
  while (bytes.readUInt8(at) === 0x21) {
    at += 2
    while (bytes.readUInt8(at)) at += bytes[at]! + 1
    at += 1
  }
  const side = (whole: number, from: number, long: number) =>
    Math.max(
      bytes.readUInt16LE(whole),
      bytes.readUInt16LE(at + from) + bytes.readUInt16LE(at + long),
    )
  return side(6, 1, 5) * side(8, 3, 7)
}

function webp(bytes: Buffer): number {
  const kind = bytes.toString('latin1', 12, 16)
  if (kind === 'VP8X') return (bytes.readUIntLE(24, 3) + 1) * (bytes.readUIntLE(27, 3) + 1)
  if (kind === 'VP8 ') return (bytes.readUInt16LE(26) & 0x3fff) * (bytes.readUInt16LE(28) & 0x3fff)
  const sides = bytes.readUInt32LE(21)
  return ((sides & 0x3fff) + 1) * (((sides >>> 14) & 0x3fff) + 1)
}

/** Such a file may put its picture together from several; each says its size. */
function container(bytes: Buffer): number {
  let most = 0
  for (let at = bytes.indexOf('ispe'); at >= 0; at = bytes.indexOf('ispe', at + 4)) {
    if (at + 16 > bytes.length) break
    most = Math.max(most, bytes.readUInt32BE(at + 8) * bytes.readUInt32BE(at + 12))
  }
  return most
}

const sizes: Record<string, (bytes: Buffer) => number> = {
  png: (bytes) => bytes.readUInt32BE(16) * bytes.readUInt32BE(20),
  gif,
  bmp: (bytes) =>
    bytes.readUInt32LE(14) === 12
      ? bytes.readUInt16LE(18) * bytes.readUInt16LE(20)
      : Math.abs(bytes.readInt32LE(18) * bytes.readInt32LE(22)),
  jpg: photo,
  webp,
  avif: container,
  heic: container,
}

/** How many pixels a picture says it has; 0 for one that is cut off, which nobody sees. */
export function pixelsOf(bytes: Buffer, extension: string): number {
  try {
    return sizes[extension]?.(bytes) ?? 0
  } catch (error) {
    if (error instanceof RangeError) return 0
    throw error
  }
}
