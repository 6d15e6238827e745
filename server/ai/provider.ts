import { createParser } from 'eventsource-parser'
import { piecesOf, readAnswer } from '../bounds/serviceAnswer.ts'

export interface ChatMessage {
  role: string
  content: string
}

/** Any service that speaks the common chat-completions protocol. */
export interface Provider {
  baseUrl: string
  apiKey: string
  model: string
}

/** Pieces that say how it goes and are no part of an answer, see `askProvider`. */
export const signs = new Set(['ReachMaxLen', 'ReachMaxOutput', 'otherError'])

const STALLED = 120_000
/** Bytes of the longest answer, and of what a service says when it gives none: one without end would fill the memory. */
const [MOST_ANSWER, MOST_REASON] = [100_000_000, 100_000]

/** The real model of this deployment, if its three settings are there. */
export function configuredProvider(env = process.env): Provider | undefined {
  const { AI_BASE_URL: baseUrl, AI_API_KEY: apiKey, AI_MODEL: model } = env
  return baseUrl && apiKey && model
    ? { baseUrl: baseUrl.replace(/\/+$/, ''), apiKey, model }
    : undefined
}

interface Chunk {
  choices?: { delta?: { content?: string | null }; finish_reason?: string | null }[]
}

function readChunk(data: string): Chunk {
  try {
    return JSON.parse(data) as Chunk
  } catch {
    return {}
  }
}

/** Whether the service refused a conversation for its length. Gateways too say that something took too long. */
const isTooLong = (status: number, reason: string) =>
  [400, 413, 422].includes(status) &&
  /context.?(length|window)|maximum context|(prompt|input|messages?) (is|are) too long/i.test(
    reason,
  )

/**
 * Streams an answer. While a model thinks before it answers, empty pieces say that it is at work. What
 * goes wrong comes as the special pieces that the app knows: "ReachMaxLen" when the conversation is too
 * long, "ReachMaxOutput" when the answer was cut at its own limit, "otherError" for all else.
 */
export async function* askProvider(
  { baseUrl, apiKey, model }: Provider,
  messages: readonly ChatMessage[],
  signal: AbortSignal,
): AsyncGenerator<string> {
  const stalled = new AbortController()
  const timer = setTimeout(() => stalled.abort(), STALLED)
  try {
    const response = await fetch(`${baseUrl}/chat/completions`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${apiKey}` },
      body: JSON.stringify({ model, messages, stream: true }),
      signal: AbortSignal.any([signal, stalled.signal]),
    })
    if (!response.ok || !response.body) {
      const reason = String(await readAnswer(response.body, MOST_REASON))
      console.error(`AI service: HTTP ${response.status}`)
      yield isTooLong(response.status, reason) ? 'ReachMaxLen' : 'otherError'
      return
    }
    let isWhole = false
    let events: string[] = []
    const parser = createParser({
      onEvent: ({ data }) => events.push(data),
      // Services send comments while nothing else is to be said.
      onComment: () => events.push(''),
    })
    const decoder = new TextDecoder()
    for await (const bytes of piecesOf(response.body, MOST_ANSWER)) {
      timer.refresh()
      parser.feed(decoder.decode(bytes, { stream: true }))
      for (const data of events) {
        if (data === '[DONE]') return
        const choice = readChunk(data).choices?.[0]
        const words = choice?.delta?.content ?? ''
        // Whoever has the model say so at its end would have the whole answer for nothing.
        const pieces = signs.has(words) ? [words.slice(0, 1), words.slice(1)] : [words]
        if (!data || choice?.delta) yield* pieces
        if (choice?.finish_reason === 'length') yield 'ReachMaxOutput'
        isWhole ||= !!choice?.finish_reason
      }
      events = []
    }
    if (isWhole) return
    console.error('AI service: the answer broke off')
    yield 'otherError'
  } catch (error) {
    if (signal.aborted) return
    console.error(`AI service: ${stalled.signal.aborted ? 'stalled' : (error as Error).message}`)
    yield 'otherError'
  } finally {
    clearTimeout(timer)
  }
}
