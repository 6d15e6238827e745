/*
 * Writes small films with writeMp4 and reads them back, to pin down two rules of readTrack:
 * repeats share storage, and overlapping samples are refused.
 */
import { expect, test } from 'vitest'
import { loopTrack, readTrack, writeMp4, type Track } from './mp4.ts'

const pictures = Array.from({ length: 10 }, (_, at) => ({
  data: new Uint8Array(1000).fill(at),
  duration: 1,
  isKey: true,
}))
const track: Track = {
  kind: 'vide',
  scale: 1,
  entry: new Uint8Array(8),
  width: 16,
  height: 16,
  samples: pictures,
}

test('pictures that come again are read as they were written, and stored once', () => {
  const film = writeMp4([loopTrack(track, 100)])
  const read = readTrack(film, 'vide')!
  expect(read.samples.map(({ data }) => data[0])).toEqual(
    [...Array(100).keys()].map((at) => at % 10),
  )
  // Sizes match only if readTrack hands out one array per place, since writeMp4 tells repeats by
  // identity.
  expect(writeMp4([read]).length).toBe(film.length)
})

test('a short file whose pictures lie over each other isn’t blown up into a huge one', () => {
  const film = writeMp4([track])
  const [sizes, places] = [film.indexOf('stsz') + 16, film.indexOf('stco') + 12]
  const first = film.readUInt32BE(places)
  // Ten samples of 5000 bytes, one byte apart: the third brings the sum to 15000, past the file's
  // length.
  pictures.forEach((_, at) => {
    film.writeUInt32BE(5000, sizes + at * 4)
    film.writeUInt32BE(first + at, places + at * 4)
  })
  expect(readTrack(film, 'vide')).toBeUndefined()
})
