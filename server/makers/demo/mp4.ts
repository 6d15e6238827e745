/** A picture of a film, or a short stretch of its sound. */
export interface Sample {
  data: Uint8Array
  /** In the units of its track. */
  duration: number
  /** How much later it is shown than read. */
  delay?: number
  /** Whether one can begin to play here. */
  isKey: boolean
}

export interface Track {
  kind: 'vide' | 'soun'
  /** Units to a second. */
  scale: number
  /** What a player must know to read the samples, as it stands in the file. */
  entry: Uint8Array
  width: number
  height: number
  /** How the phone was held. */
  matrix?: Uint8Array
  samples: Sample[]
}

export const u8 = (...values: number[]) => Buffer.from(values)
export function u16(...values: number[]): Buffer {
  const bytes = Buffer.alloc(values.length * 2)
  values.forEach((value, at) => bytes.writeUInt16BE(value, at * 2))
  return bytes
}
export function u32(...values: number[]): Buffer {
  const bytes = Buffer.alloc(values.length * 4)
  values.forEach((value, at) => bytes.writeUInt32BE(value >>> 0, at * 4))
  return bytes
}
export function box(type: string, ...parts: Uint8Array[]): Buffer {
  const body = Buffer.concat(parts)
  return Buffer.concat([u32(body.length + 8), Buffer.from(type, 'latin1'), body])
}

const upright = u32(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000)
const lengthOf = ({ samples }: Track) => samples.reduce((sum, { duration }) => sum + duration, 0)
export const secondsOf = (track: Track) => lengthOf(track) / track.scale

/** Values one after the other as pairs of count and value. */
function runs(values: number[]): Buffer {
  const pairs: number[] = []
  for (const value of values) {
    if (pairs.length && pairs.at(-1) === value) pairs[pairs.length - 2]! += 1
    else pairs.push(1, value)
  }
  return Buffer.concat([u32(0, pairs.length / 2), u32(...pairs)])
}

function trackBox(track: Track, id: number, places: Map<Uint8Array, number>, start: number) {
  const { kind, scale, entry, width, height, matrix = upright, samples } = track
  const isVideo = kind === 'vide'
  const keys = samples.flatMap(({ isKey }, at) => (isKey ? [at + 1] : []))
  const delays = samples.map(({ delay = 0 }) => delay)
  const long = Math.round(secondsOf(track) * 1000)
  const table = box(
    'stbl',
    box('stsd', u32(0, 1), entry),
    box('stts', runs(samples.map(({ duration }) => duration))),
    ...(delays.some(Boolean) ? [box('ctts', runs(delays))] : []),
    ...(keys.length < samples.length ? [box('stss', u32(0, keys.length, ...keys))] : []),
    // Each sample lies by itself, so that one that is shown again is stored once.
    box('stsc', u32(0, 1, 1, 1, 1)),
    box('stsz', u32(0, 0, samples.length, ...samples.map(({ data }) => data.length))),
    box('stco', u32(0, samples.length, ...samples.map(({ data }) => start + places.get(data)!))),
  )
  return box(
    'trak',
    box(
      'tkhd',
      u32(3, 0, 0, id, 0, long, 0, 0),
      u16(0, 0, isVideo ? 0 : 0x100, 0),
      matrix,
      u32(width * 65536, height * 65536),
    ),
    box(
      'mdia',
      box('mdhd', u32(0, 0, 0, scale, lengthOf(track)), u16(0x55c4, 0)),
      box('hdlr', u32(0, 0), Buffer.from(kind), u32(0, 0, 0), u8(0)),
      box(
        'minf',
        isVideo ? box('vmhd', u32(1, 0, 0)) : box('smhd', u32(0, 0)),
        box('dinf', box('dref', u32(0, 1), box('url ', u32(1)))),
        table,
      ),
    ),
  )
}

/** A film of these tracks, which players can begin before they have it all. */
export function writeMp4(tracks: Track[]): Buffer {
  const places = new Map<Uint8Array, number>()
  let size = 0
  for (const { samples } of tracks) {
    for (const { data } of samples) {
      if (places.has(data)) continue
      places.set(data, size)
      size += data.length
    }
  }
  const long = Math.max(...tracks.map((track) => Math.round(secondsOf(track) * 1000)))
  const head = (start: number) =>
    Buffer.concat([
      box('ftyp', Buffer.from('isom'), u32(512), Buffer.from('isomiso2avc1mp41')),
      box(
        'moov',
        box(
          'mvhd',
          u32(0, 0, 0, 1000, long, 0x10000),
          u16(0x100, 0),
          u32(0, 0),
          upright,
          u32(0, 0, 0, 0, 0, 0, tracks.length + 1),
        ),
        ...tracks.map((track, at) => trackBox(track, at + 1, places, start)),
      ),
    ])
  const start = head(0).length + 8
  return Buffer.concat([head(start), u32(size + 8), Buffer.from('mdat'), ...places.keys()])
}

/** An hour that was recorded in pieces has some thousands; empty ones would fill the memory. */
const MOST_BOXES = 100_000

/** The boxes that lie in a stretch of a file. */
function boxesIn(bytes: Buffer): { type: string; body: Buffer }[] {
  const found = []
  for (let at = 0; at + 8 <= bytes.length;) {
    let size = bytes.readUInt32BE(at)
    const type = bytes.toString('latin1', at + 4, at + 8)
    let head = 8
    if (size === 1) {
      size = Number(bytes.readBigUInt64BE(at + 8))
      head = 16
    }
    if (size === 0) size = bytes.length - at
    if (size < head) break
    if (found.length >= MOST_BOXES) throw new RangeError('too many boxes')
    found.push({ type, body: bytes.subarray(at + head, at + size) })
    at += size
  }
  return found
}

const inside = (bytes: Buffer, ...path: string[]): Buffer =>
  path.reduce((outer, type) => {
    const found = boxesIn(outer).find((one) => one.type === type)
    if (!found) throw new RangeError(`no ${type} in this file`)
    return found.body
  }, bytes)

const MOST_SAMPLES = 500_000

/** Counted pairs, spread out to one value for each sample. */
function spread(table: Buffer, count: number): number[] {
  const values: number[] = []
  for (let pair = 0; pair < table.readUInt32BE(4) && values.length < count; pair += 1) {
    const times = Math.min(table.readUInt32BE(8 + pair * 8), count - values.length)
    const value = table.readUInt32BE(12 + pair * 8)
    for (let time = 0; time < times; time += 1) values.push(value)
  }
  return values
}

function samplesOf(file: Buffer, table: Buffer): Sample[] {
  const sizes = inside(table, 'stsz')
  const [same, count] = [sizes.readUInt32BE(4), sizes.readUInt32BE(8)]
  if (!count || count > MOST_SAMPLES) throw new RangeError('too many samples')
  const parts = new Map(boxesIn(table).map(({ type, body }) => [type, body]))
  const durations = spread(inside(table, 'stts'), count)
  const delays = parts.has('ctts') ? spread(parts.get('ctts')!, count) : []
  const stss = parts.get('stss')
  const keys = new Set<number>()
  for (let key = Math.min(stss?.readUInt32BE(4) ?? 0, count); key > 0; key -= 1) {
    keys.add(stss!.readUInt32BE(4 + key * 4) - 1)
  }
  const wide = parts.get('co64')
  const chunks = wide ?? inside(table, 'stco')
  const groups = inside(table, 'stsc')
  const samples: Sample[] = []
  const known = new Map<number, Uint8Array>()
  let used = 0
  for (let chunk = 0, group = 0; samples.length < count; chunk += 1) {
    if (chunk >= chunks.readUInt32BE(4)) throw new RangeError('the file ends too early')
    const isNext = () =>
      group + 1 < groups.readUInt32BE(4) && groups.readUInt32BE(8 + (group + 1) * 12) <= chunk + 1
    while (isNext()) group += 1
    let at = wide ? Number(wide.readBigUInt64BE(8 + chunk * 8)) : chunks.readUInt32BE(8 + chunk * 4)
    const inChunk = Math.min(groups.readUInt32BE(12 + group * 12), count - samples.length)
    for (let one = 0; one < inChunk; one += 1) {
      const index = samples.length
      const size = same || sizes.readUInt32BE(12 + index * 4)
      if (at + size > file.length) throw new RangeError('the file ends too early')
      let data = known.get(at)
      if (data?.length !== size) {
        data = file.subarray(at, at + size)
        known.set(at, data)
        used += size
        // Parts that lie over each other would make a short file as large as anybody wants.
        if (used > file.length) throw new RangeError('more samples than the file holds')
      }
      samples.push({
        data,
        duration: durations[index] ?? 0,
        delay: delays[index],
        isKey: !stss || keys.has(index),
      })
      at += size
    }
  }
  return samples
}

/** The first track of this kind in an MP4, MOV or M4A file; undefined for all other files. */
export function readTrack(file: Buffer, kind: Track['kind']): Track | undefined {
  try {
    for (const { type, body } of boxesIn(inside(file, 'moov'))) {
      if (type !== 'trak') continue
      const media = inside(body, 'mdia')
      if (inside(media, 'hdlr').toString('latin1', 8, 12) !== kind) continue
      const times = inside(media, 'mdhd')
      const scale = times.readUInt32BE(times[0] === 1 ? 20 : 12)
      const head = inside(body, 'tkhd')
      const end = head.length
      const table = inside(media, 'minf', 'stbl')
      const track: Track = {
        kind,
        scale,
        entry: inside(table, 'stsd').subarray(8),
        width: head.readUInt32BE(end - 8) / 65536,
        height: head.readUInt32BE(end - 4) / 65536,
        matrix: head.subarray(end - 44, end - 8),
        samples: samplesOf(file, table),
      }
      return scale && lengthOf(track) ? track : undefined
    }
  } catch (error) {
    if (!(error instanceof RangeError)) throw error
  }
  return undefined
}

/** The track from its beginning again and again, until it is this long. */
export function loopTrack(track: Track, seconds: number): Track {
  const samples: Sample[] = []
  const wanted = seconds * track.scale
  for (let long = 0, at = 0; long < wanted && samples.length < MOST_SAMPLES; at += 1) {
    const sample = track.samples[at % track.samples.length]!
    samples.push(sample)
    long += sample.duration
  }
  return { ...track, samples }
}
