import { oneByOne } from '../../src/text/oneByOne.ts'
import { Refusal } from '../operation.ts'
import { inWorker } from './demo/studio.ts'

// How long a film lasts decides on its price, whoever makes it.

export async function secondsOf(sound: Uint8Array) {
  const seconds = await inWorker('soundLength', sound)
  if (!seconds) throw new Refusal(400, '读不出这段音频，请上传 MP3、M4A 或 WAV 文件')
  return seconds
}

/** Seconds for one character, at the very most: speech engines take a third, and half of one where many sentences end. */
const SLOWEST = 0.5

interface Spoken {
  speech?: { text: string; rate: number }
  audio?: string
}

/** How many minutes a film may last: how long its words take shows only when they are spoken. */
export async function mostMinutes(
  { speech, audio }: Spoken,
  read: (address: string) => Promise<Uint8Array>,
) {
  const seconds = speech
    ? (speech.text.length * SLOWEST) / speech.rate + 1
    : // Sounds are large: they are looked at one after the other.
      await oneByOne('sound length', async () => secondsOf(await read(audio!)))
  return Math.ceil(seconds / 60)
}
