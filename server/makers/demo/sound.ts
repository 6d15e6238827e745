/*
 * Turns plain 16-bit sound into WAV bytes and back, and makes tracks for writeMp4 out of such
 * sound or out of an MP3. Both readers walk through the file piece by piece and answer undefined
 * when it doesn't fit. Both kinds of track count time in sound samples: the scale is the rate, and
 * a frame lasts as many units as it holds samples. Every frame is a key, so playing can begin at
 * any of them.
 */
import { box, u16, u32, u8, type Sample, type Track } from './mp4.ts'

/** One channel of 16 bits. */
export interface Sound {
  samples: Int16Array
  rate: number
}

export const soundSeconds = ({ samples, rate }: Sound) => samples.length / rate

export function writeWav({ samples, rate }: Sound): Buffer {
  const head = Buffer.alloc(44)
  head.write('RIFF', 0)
  // Counts what follows this field: the header of 44 bytes less the first 8, and two bytes a
  // sample.
  head.writeUInt32LE(36 + samples.length * 2, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(rate, 24)
  head.writeUInt32LE(rate * 2, 28)
  head.writeUInt16LE(2, 32)
  head.writeUInt16LE(16, 34)
  head.write('data', 36)
  head.writeUInt32LE(samples.length * 2, 40)
  // Takes the bytes as they lie in memory, which is the little-endian order WAV wants on machines
  // that work that way. Offset and length matter when samples is a part of a larger buffer.
  return Buffer.concat([head, Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)])
}

/** The first channel of a WAV file with 16 bits; undefined for all other files. */
export function readWav(file: Buffer): Sound | undefined {
  if (file.toString('latin1', 0, 4) !== 'RIFF' || file.toString('latin1', 8, 12) !== 'WAVE') return
  let [rate, channels, bits] = [0, 0, 0]
  for (let at = 12; at + 8 <= file.length;) {
    const type = file.toString('latin1', at, at + 4)
    const size = file.readUInt32LE(at + 4)
    // A size beyond the end of the file is cut to what is there, so a recording that breaks off is
    // still read.
    const body = file.subarray(at + 8, at + 8 + size)
    if (type === 'fmt ' && body.length >= 16) {
      channels = body.readUInt16LE(2)
      rate = body.readUInt32LE(4)
      bits = body.readUInt16LE(14)
    }
    if (type === 'data') {
      // The format must come before the data; otherwise bits is still 0 and the file is refused.
      if (bits !== 16 || !channels || rate < 4000 || rate > 192_000) return undefined
      // An incomplete last group is dropped: 10 bytes in two channels give 2 samples.
      const samples = new Int16Array(Math.floor(body.length / 2 / channels))
      for (let one = 0; one < samples.length; one += 1) {
        samples[one] = body.readInt16LE(one * 2 * channels)
      }
      return samples.length ? { samples, rate } : undefined
    }
    // Chunks begin at even places, so one of 5 bytes is followed by a filler: 8 + 5 + 1.
    at += 8 + size + (size % 2)
  }
  return undefined
}

/**
 * Works out the checksum of each single byte, highest bit first, so that the sums below need one
 * lookup a byte. For 8 bits, byte 1 is shifted up to 0x80, and the last shift drops that bit and
 * leaves the polynomial, 0x07.
 */
function sumTable(polynomial: number, bits: number): number[] {
  const [high, mask] = [1 << (bits - 1), bits === 8 ? 0xff : 0xffff]
  return Array.from({ length: 256 }, (_, byte) => {
    let sum = byte << (bits - 8)
    for (let bit = 0; bit < 8; bit += 1) {
      sum = (sum & high ? (sum << 1) ^ polynomial : sum << 1) & mask
    }
    return sum
  })
}
const short = sumTable(0x07, 8)
const long = sumTable(0x8005, 16)
const shortSum = (bytes: Uint8Array) => bytes.reduce((sum, byte) => short[sum ^ byte]!, 0)
const longSum = (bytes: Uint8Array) =>
  bytes.reduce((sum, byte) => ((sum << 8) & 0xffff) ^ long[(sum >> 8) ^ byte]!, 0)

const FRAME = 4096

/** A sound as a track that browsers play in a film: as it is, in frames of FLAC. */
export function soundTrack({ samples, rate }: Sound): Track {
  const frames: Sample[] = []
  for (let from = 0; from < samples.length; from += FRAME) {
    const part = samples.subarray(from, from + FRAME)
    // The number of the frame is written as letters are in UTF-8.
    const number = Buffer.from(String.fromCodePoint(frames.length % 0xd800))
    const head = Buffer.concat([u8(0xff, 0xf8, 0x70, 0x08), number, u16(part.length - 1)])
    const body = Buffer.alloc(part.length * 2)
    part.forEach((value, at) => body.writeInt16BE(value, at * 2))
    // The short sum covers the head alone, the long one the whole frame with the short sum in it,
    // so they must be made in this order. 0x02 marks samples stored uncompressed.
    const frame = Buffer.concat([head, u8(shortSum(head), 0x02), body])
    const data = Buffer.concat([frame, u16(longSum(frame))])
    frames.push({ data, duration: part.length, isKey: true })
  }
  const info = Buffer.concat([
    u16(FRAME, FRAME),
    Buffer.alloc(6),
    // 20 bits for the rate, 3 for the channels less one, 5 for the bits less one, 36 for the length
    u32(((rate << 12) | (15 << 4)) >>> 0, samples.length),
    Buffer.alloc(16),
  ])
  const entry = box(
    'fLaC',
    u16(0, 0, 0, 1),
    u32(0, 0),
    u16(1, 16, 0, 0),
    u32((rate & 0xffff) * 65536),
    box('dfLa', u32(0), u8(0x80, 0, 0, info.length), info),
  )
  return { kind: 'soun', scale: rate, entry, width: 0, height: 0, samples: frames }
}

const bitRates = {
  first: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  second: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
}

/** An MP3 file as a track; undefined for all other files. */
export function mp3Track(file: Buffer): Track | undefined {
  const hasTag = file.toString('latin1', 0, 3) === 'ID3'
  // An ID3 tag gives its length in 7 bits a byte, without its own head of 10: 0, 0, 2, 1 means
  // 257, so the sound starts at 267.
  const tag = hasTag ? 10 + ((file[6]! << 21) | (file[7]! << 14) | (file[8]! << 7) | file[9]!) : 0
  const samples: Sample[] = []
  let rate = 0
  for (let at = tag; at + 4 <= file.length;) {
    const [first, second, third] = [file[at]!, file[at + 1]!, file[at + 2]!]
    // Anything but a layer III frame ends the walk, such as a tag at the end; the frames found so
    // far stay.
    if (first !== 0xff || (second & 0xe6) !== 0xe2) break
    const version = (second >> 3) & 3 // 3 is the first, 2 the second, 0 a half of that
    const speed = bitRates[version === 3 ? 'first' : 'second'][third >> 4]
    const wanted = [44_100, 48_000, 32_000][(third >> 2) & 3]
    if (!speed || !wanted || version === 1) break
    rate = wanted / (version === 3 ? 1 : version === 2 ? 2 : 4)
    // 128 kbit at 44100 gives 417 bytes, or 418 when the padding bit is set.
    const size = Math.floor(((version === 3 ? 144 : 72) * speed * 1000) / rate) + ((third >> 1) & 1)
    if (at + size > file.length) break
    const duration = version === 3 ? 1152 : 576
    samples.push({ data: file.subarray(at, at + size), duration, isKey: true })
    at += size
  }
  // A few bytes can look like a frame by accident, so it takes four in a row.
  if (samples.length < 4) return undefined
  const config = Buffer.concat([u8(0x6b, 0x15, 0, 0, 0), u32(0, 0)])
  // Each length counts just what comes after it: 13 for config, and 18 + 3 in the box below. A
  // single byte holds such a length only below 128.
  const described = Buffer.concat([u8(0x04, config.length), config, u8(0x06, 1, 2)])
  const entry = box(
    'mp4a',
    u16(0, 0, 0, 1),
    u32(0, 0),
    u16(2, 16, 0, 0),
    u32(rate * 65536),
    box('esds', u32(0), u8(0x03, described.length + 3), u16(1), u8(0), described),
  )
  return { kind: 'soun', scale: rate, entry, width: 0, height: 0, samples }
}
