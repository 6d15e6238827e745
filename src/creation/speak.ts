import { uuid } from '@/text/ids'
import { askMaker } from './askMaker'
import type { WorkRecord } from './works'

/** How a text sounds in one of the person's voices. */
export interface Speech {
  url?: string
  seconds?: number
  /** A demo: tones in place of words. */
  isHummed?: boolean
}

/** What is said, in which voice and how fast. */
export interface Saying {
  text: string
  voice: WorkRecord
  speed: number
}

const EVERY = 2000

/** A voice of high fidelity speaks at once, and through a service of its own. */
export const isFine = (voice?: WorkRecord) => voice?.mode === 3

export async function speakFinely({ text, voice, speed }: Saying): Promise<Speech | string> {
  const wish = { id: voice._id, speedRatio: speed, text }
  const told = await askMaker<{ data?: string }>('/voiceWordToTtsHuoshan', wish)
  const url = told?.code === 0 ? told.result.data : undefined
  return url ? { url } : told?.message || '生成失败，请重试'
}

/** Has a text spoken; gives the speech, or why there is none. */
export async function speak(saying: Saying, signal: AbortSignal): Promise<Speech | string> {
  const { text: msg, voice, speed: speechRate } = saying
  const wish = { msg, user_voice_id: voice._id, speechRate, pageKey: uuid(16) }
  const begun = await askMaker<{ data?: { id: string } }>('/voiceWordToTts', wish)
  const id = begun?.code === 0 ? begun.result.data?.id : undefined
  if (!id) return begun?.message || '生成失败，请重试'
  for (;;) {
    await new Promise((done) => setTimeout(done, EVERY))
    if (signal.aborted) return ''
    const told = await askMaker<{ data: Speech; failure?: string }>('/soundDetail', { id })
    if (!told) continue
    if (told.code !== 0) return told.message
    const { data, failure } = told.result
    if (data.url || failure) return failure || data
  }
}
