import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { keepPace } from '../bounds/attempts.ts'
import { readAnswer } from '../bounds/serviceAnswer.ts'
import { sql, type Server } from '../db.ts'
import { Refusal } from '../operation.ts'
import { configuredProvider } from './provider.ts'

/** The assistant that writes down what is said. */
export const TRANSCRIBER = 'transcribe'

/** A piece of speech is five seconds long. */
const PIECES = { atOnce: 30, every: 4000 }
/** Bytes of what the service says of one. */
const MOST_WORDS = 100_000

/** Sends a recording that this person has uploaded to the service that knows speech. It isn't kept. */
export async function transcribe({ db, dataDir }: Server, uid: number, name: string) {
  const file = sql<{ type: string }>(
    db,
    "SELECT type FROM storedFile WHERE name = ? AND uid = ? AND kind IN ('audio', 'video')",
  ).get(name, uid)
  if (!file) throw new Refusal(404, '没有这段录音')
  const path = join(dataDir, 'files', name)
  try {
    const provider = configuredProvider()
    if (!provider) throw new Refusal(501, '这里没有语音识别服务，请用键盘上的话筒')
    keepPace(db, `transcribe:${uid}`, PIECES)
    const body = new FormData()
    body.append('file', new File([await readFile(path)], name, { type: file.type }))
    body.append('model', process.env.AI_SPEECH_MODEL || 'whisper-1')
    const answer = await fetch(`${provider.baseUrl}/audio/transcriptions`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${provider.apiKey}` },
      body,
      signal: AbortSignal.timeout(60_000),
    }).catch(() => undefined)
    const said = await readAnswer(answer?.body ?? null, MOST_WORDS)
      .then((json) => JSON.parse(String(json)) as { text?: unknown } | null)
      .catch(() => undefined)
    if (!answer?.ok || typeof said?.text !== 'string') throw new Refusal(502, '语音识别没有成功')
    return said.text
  } finally {
    sql(db, 'DELETE FROM storedFile WHERE name = ?').run(name)
    await rm(path, { force: true })
  }
}
