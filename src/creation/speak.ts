import { askMaker } from './askMaker'

/** How a text sounds in one of the person's voices. */
export interface Speech {
  url?: string
  seconds?: number
  /** A demo: tones in place of words. */
  isHummed?: boolean
}

const EVERY = 2000

/** Has a text spoken; gives the speech, or why there is none. */
export async function speak(wish: object, signal: AbortSignal): Promise<Speech | string> {
  const begun = await askMaker<{ data?: { id: string } }>('/voiceWordToTts', { ...wish })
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
