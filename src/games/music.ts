// Quiet music of our own: bells over a slow chord, written as numbers and played by the phone.

const RATE = 16_000

export interface Piece {
  /** The deepest tone, in Hz. */
  root: number
  /** Steps of the scale above it, in half tones. */
  scale: number[]
  /** Seconds between two bells. */
  pace: number
  seconds: number
  /** Another number gives another melody. */
  seed: number
}

const pentatonic = [0, 2, 4, 7, 9]
const sad = [0, 3, 5, 7, 10]

export const pieces = {
  moon: { root: 110, scale: pentatonic, pace: 2.4, seconds: 120, seed: 7 },
  hope: { root: 130.8, scale: pentatonic, pace: 1.6, seconds: 60, seed: 21 },
  breath: { root: 98, scale: sad, pace: 3, seconds: 60, seed: 5 },
} satisfies Record<string, Piece>

/** One for each of the seven colours, from the deep red to the high violet. */
export const colourPieces: Piece[] = Array.from({ length: 7 }, (_, place) => ({
  root: 98 * 2 ** (place / 7),
  scale: place % 2 ? sad : pentatonic,
  pace: 2.6 - place * 0.2,
  seconds: 40,
  seed: 31 + place,
}))

/** The same numbers each time: a melody can be heard again. */
function dice(seed: number) {
  let state = seed
  return () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
}

/** Adds a tone that fades; a turning point gives its sine without asking for one at each sample. */
function ring(sound: Float32Array, from: number, pitch: number, loudness: number, length: number) {
  const count = Math.min(Math.round(length * RATE), sound.length)
  const turn = 2 * Math.cos((2 * Math.PI * pitch) / RATE)
  let [before, now] = [0, Math.sin((2 * Math.PI * pitch) / RATE)]
  const attack = RATE * Math.min(0.4, length / 20)
  for (let at = 0; at < count; at++) {
    const swell = Math.min(1, at / attack) * (1 - at / count) ** 2
    // What rings beyond the end sounds at the beginning, so that the piece repeats without a seam.
    sound[(from + at) % sound.length]! += now * loudness * swell
    ;[before, now] = [now, turn * now - before]
  }
}

export function compose({ root, scale, pace, seconds, seed }: Piece): Float32Array {
  const sound = new Float32Array(Math.round(seconds * RATE))
  const random = dice(seed)
  const tone = (step: number) =>
    root * 2 ** (Math.floor(step / scale.length) + scale[step % scale.length]! / 12)
  let step = scale.length * 2
  for (let time = 0; time < seconds; time += pace) {
    step = Math.max(scale.length, Math.min(scale.length * 3, step + Math.round(random() * 4 - 2)))
    const from = Math.round(time * RATE)
    ring(sound, from, tone(step), 0.16, 5)
    ring(sound, from, tone(step) * 2.01, 0.04, 2.5)
    if (Math.round(time / pace) % 4 === 0) {
      const low = Math.floor(random() * 3)
      ring(sound, from, tone(low), 0.18, pace * 5)
      ring(sound, from, tone(low + 2), 0.1, pace * 5)
    }
  }
  return sound
}

/** A sound file that the phone's player takes. */
export function soundFile(sound: Float32Array): Blob {
  const data = new DataView(new ArrayBuffer(44 + sound.length * 2))
  const text = (at: number, words: string) =>
    [...words].forEach((sign, place) => data.setUint8(at + place, sign.charCodeAt(0)))
  text(0, 'RIFF')
  data.setUint32(4, 36 + sound.length * 2, true)
  text(8, 'WAVEfmt ')
  data.setUint32(16, 16, true)
  data.setUint16(20, 1, true)
  data.setUint16(22, 1, true)
  data.setUint32(24, RATE, true)
  data.setUint32(28, RATE * 2, true)
  data.setUint16(32, 2, true)
  data.setUint16(34, 16, true)
  text(36, 'data')
  data.setUint32(40, sound.length * 2, true)
  sound.forEach((value, at) =>
    data.setInt16(44 + at * 2, Math.max(-1, Math.min(1, value)) * 32767, true),
  )
  return new Blob([data], { type: 'audio/wav' })
}
