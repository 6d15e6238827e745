import { loopTrack, readTrack, secondsOf, writeMp4, type Track } from './mp4.ts'
import { panOver, panRoom } from './pan.ts'
import { drawScene } from './scene.ts'
import { mp3Track, readWav, soundSeconds, soundTrack, writeWav, type Sound } from './sound.ts'
import { compose, hum, type Saying, type Tune } from './tones.ts'

const RATE = 12

export interface Shot {
  text: string
  width: number
  height: number
  seconds: number
}

function shoot({ text, width, height, seconds }: Shot): Track {
  const frames = seconds * RATE
  const canvas = drawScene(text, width + panRoom(frames), height)
  return panOver(canvas, frames, RATE)
}

const bytes = (file: Buffer) => new Uint8Array(file)

/** A silent film over the picture that its text calls for. */
export const shootFilm = (shot: Shot) => bytes(writeMp4([shoot(shot)]))

export const humText = (saying: Saying) => bytes(writeWav(hum(saying)))

/** A song as a sound, and as a film over the picture that its words call for. */
function publish(sound: Sound, text: string) {
  const seconds = soundSeconds(sound)
  const picture = shoot({ text, width: 480, height: 480, seconds: 8 })
  const video = writeMp4([loopTrack(picture, seconds), soundTrack(sound)])
  return { sound: bytes(writeWav(sound)), video: bytes(video), seconds }
}

export const makeSong = ({ title, ...tune }: Tune & { title: string }) =>
  publish(compose(tune), title + tune.lyric)

interface Joint {
  first: Uint8Array
  /** Where the first one is left. */
  seconds: number
  second: Uint8Array
  title: string
}

export function joinSongs({ first, seconds, second, title }: Joint) {
  const [head, tail] = [first, second].map((file) => readWav(Buffer.from(file)))
  if (!head || !tail || head.rate !== tail.rate) return undefined
  const kept = head.samples.subarray(0, Math.round(seconds * head.rate))
  const samples = new Int16Array(kept.length + tail.samples.length)
  samples.set(kept)
  samples.set(tail.samples, kept.length)
  return publish({ rate: head.rate, samples }, title)
}

const soundOf = (file: Buffer): Track | undefined => {
  const wav = readWav(file)
  return wav ? soundTrack(wav) : (readTrack(file, 'soun') ?? mp3Track(file))
}

/** How long a sound is; undefined when it can't be read. */
export function soundLength(file: Uint8Array): number | undefined {
  const track = soundOf(Buffer.from(file))
  return track && secondsOf(track)
}

/** Whether a film's pictures can be used here. */
export const hasPictures = (file: Uint8Array) => !!readTrack(Buffer.from(file), 'vide')

/** The pictures of a film beside another sound, again and again until that ends. */
export function dub({ film, sound }: { film: Uint8Array; sound: Uint8Array }) {
  const pictures = readTrack(Buffer.from(film), 'vide')
  const speech = soundOf(Buffer.from(sound))
  if (!pictures || !speech) return undefined
  return bytes(writeMp4([loopTrack(pictures, secondsOf(speech)), speech]))
}
