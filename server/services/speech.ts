import type { Sent } from './files.ts'
import { spawn } from 'node:child_process'

const LONGEST = 5000

export interface Manner {
  /** 0 to 99, 50 in the middle */
  pitch?: number
  /** 1 as people speak */
  rate?: number
}

/** The text as spoken Chinese in a WAV file; undefined where no speech engine is installed. */
export function speak(text: string, manner: Manner = {}): Promise<Sent | undefined> {
  const { pitch = 50, rate = 1 } = manner
  const voice = ['-v', 'cmn', '-p', String(pitch), '-s', String(Math.round(175 * rate))]
  return new Promise((resolve) => {
    const engine = spawn('espeak-ng', [...voice, '--stdin', '--stdout'], {
      stdio: ['pipe', 'pipe', 'ignore'],
      timeout: 30_000,
    })
    const parts: Buffer[] = []
    engine.on('error', () => resolve(undefined))
    engine.stdin.on('error', () => {})
    engine.stdout.on('data', (part: Buffer) => parts.push(part))
    engine.on('close', (code) => {
      const sound = Buffer.concat(parts)
      if (code !== 0 || sound.length <= 44) return resolve(undefined)
      // Written as a stream, the file doesn't know its length yet.
      sound.writeUInt32LE(sound.length - 8, 4)
      sound.writeUInt32LE(sound.length - 44, 40)
      resolve({ name: 'speech.wav', pieces: [sound] })
    })
    engine.stdin.end(text.slice(0, LONGEST))
  })
}
