/*
 * Feeds made-up samples through the resampler and the collector and measures what comes out; no
 * microphone is needed.
 */
import { describe, expect, it } from 'vitest'
import { collectSound, createResampler } from './recorder'

describe('sound for speech recognition', () => {
  it.each([48_000, 44_100, 16_000, 8_000])('a tone at %i Hz keeps its length and pitch', (rate) => {
    const resample = createResampler(rate)
    const tone = Float32Array.from({ length: rate }, (_, i) =>
      Math.sin((2 * Math.PI * 200 * i) / rate),
    )
    const samples: number[] = []
    // At 48000 Hz a step is 3 samples, so pieces of 128 end between steps and the position must
    // carry over.
    for (let at = 0; at < tone.length; at += 128)
      samples.push(...resample(tone.slice(at, at + 128)))

    expect(Math.abs(samples.length - 16_000)).toBeLessThanOrEqual(2)
    // A 200 Hz tone rises through zero 200 times in its second; the very first sample has none
    // before it, hence the slack of one.
    const rises = samples.filter((value, i) => i > 0 && samples[i - 1]! < 0 && value >= 0).length
    expect(Math.abs(rises - 200)).toBeLessThanOrEqual(1)
    expect(Math.max(...samples)).toBeGreaterThan(30_000)
  })

  it('is handed over in equal pieces, and nothing of it is lost', () => {
    const sizes: number[] = []
    const sound = collectSound(({ length }) => sizes.push(length), 960)
    for (let piece = 0; piece < 50; piece++) sound.add(new Int16Array(43))
    sound.rest()
    // 50 pieces of 43 make 2150 samples: twice 960, and 230 from `rest`.
    expect(sizes).toEqual([960, 960, 230])
  })

  it('cuts off what is too loud instead of turning it over', () => {
    // Without the limit 2 would become 65534, which 16 bits hold as -2.
    expect([...createResampler(16_000)(Float32Array.from([2, 2, -2, -2]))]).toContain(32767)
    expect([...createResampler(16_000)(Float32Array.from([-2, -2, -2]))].every((v) => v <= 0)).toBe(
      true,
    )
  })
})
