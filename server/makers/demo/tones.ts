import { chanceOf } from './chance.ts'
import type { Sound } from './sound.ts'

const RATE = 22_050

interface Note {
  /** In seconds. */
  at: number
  long: number
  /** In half tones above the low A. */
  height: number
  loud: number
  /** How many overtones sound with it: more are sharper. */
  bright: number
  /** Whether it fades like a string or stands like a voice. */
  fades: boolean
}

const frequency = (height: number) => 110 * 2 ** (height / 12)

function play(notes: Note[], seconds: number): Sound {
  const sum = new Float32Array(Math.ceil(seconds * RATE))
  for (const { at, long, height, loud, bright, fades } of notes) {
    const start = Math.floor(at * RATE)
    const length = Math.min(Math.floor(long * RATE), sum.length - start)
    const turn = (2 * Math.PI * frequency(height)) / RATE
    for (let step = 0; step < length; step += 1) {
      const rise = Math.min(1, step / 400, (length - step) / 600)
      const strength = loud * rise * (fades ? Math.exp((-3 * step) / length) : 1)
      let wave = 0
      for (let tone = 1; tone <= bright; tone += 1)
        wave += Math.sin(turn * tone * step) / tone ** 1.5
      sum[start + step]! += strength * wave
    }
  }
  const top = sum.reduce((most, value) => Math.max(most, Math.abs(value)), 0.01)
  return { rate: RATE, samples: Int16Array.from(sum, (value) => (value / top) * 28_000) }
}

const isPause = (sign: string) => /[\s，。！？、；：,.!?;:…—]/.test(sign)

export interface Saying {
  text: string
  /** Whose voice it is: each has a height of its own. */
  voice: string
  rate: number
}

/** A text as a voice without words: a tone for each syllable, a rest for each stop. */
export function hum({ text, voice, rate }: Saying): Sound {
  const base = 4 + chanceOf(`voice:${voice}`)() * 14
  const notes: Note[] = []
  let at = 0.1
  for (const sign of text.slice(0, 5000)) {
    const long = (isPause(sign) ? 0.28 : 0.21) / rate
    if (!isPause(sign)) {
      const height = base + Math.floor(chanceOf(sign)() * 7)
      notes.push({ at, long: long * 1.1, height, loud: 1, bright: 5, fades: false })
    }
    at += long
  }
  return play(notes, at + 0.2)
}

export interface Tune {
  /** What is sung: its signs become the melody. */
  lyric: string
  tags: string
  /** Songs of one seed have the same key, pace and harmony. */
  seed: string
  seconds: number
}

/** Chords as steps of the scale. */
const harmonies = [
  [0, 5, 3, 4],
  [0, 3, 5, 4],
  [5, 3, 0, 4],
  [0, 4, 5, 3],
]
const scale = [0, 2, 4, 5, 7, 9, 11]
const stepHeight = (step: number) => scale[step % 7]! + 12 * Math.floor(step / 7)

/** A song without a singer: chords, a bass, and a melody that follows the words. */
export function compose({ lyric, tags, seed, seconds }: Tune): Sound {
  const chance = chanceOf(seed)
  const key = Math.floor(chance() * 8)
  const harmony = harmonies[Math.floor(chance() * harmonies.length)]!
  const isQuick = /摇滚|电子|舞|快|嘻哈|rock|dance/i.test(tags)
  const isCalm = /民谣|抒情|安静|慢|温暖|古风|钢琴/.test(tags)
  const beat = (isQuick ? 0.4 : isCalm ? 0.66 : 0.52) + chance() * 0.06
  const words = [...lyric].filter((sign) => !isPause(sign))
  const turns = chanceOf(`${seed}\n${lyric}`)
  const notes: Note[] = []
  const end = seconds - 1
  for (let bar = 0, word = 0; bar * beat * 4 < end; bar += 1) {
    const root = harmony[bar % harmony.length]!
    const start = bar * beat * 4
    for (const step of [0, 2, 4]) {
      const height = key + 12 + stepHeight(root + step)
      notes.push({ at: start, long: beat * 4, height, loud: 0.22, bright: 3, fades: true })
    }
    for (const half of [0, 2]) {
      const height = key + stepHeight(root) - (root > 3 ? 12 : 0)
      const at = start + half * beat
      notes.push({ at, long: beat * 1.8, height, loud: 0.5, bright: 2, fades: true })
    }
    for (let at = 0; at < 4;) {
      const long = [0.5, 1, 1, 1.5][Math.floor(turns() * 4)]!
      const sign = words.length ? words[word++ % words.length]! : String(bar)
      const near = [0, 2, 4, 1, 5][Math.floor(chanceOf(sign)() * 5)]!
      const height = key + 24 + stepHeight(root + near) - (root + near > 6 ? 12 : 0)
      notes.push({
        at: start + at * beat,
        long: long * beat,
        height,
        loud: 0.6,
        bright: 4,
        fades: true,
      })
      at += long
    }
  }
  return play(
    notes.filter(({ at }) => at < end),
    seconds,
  )
}
