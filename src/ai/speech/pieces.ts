/*
 * Turns speech into text by recording it in short files, each of which is uploaded and then
 * written down by a streamed answer. The files are worked on side by side, so a later one may be
 * ready first; `texts` keeps them in the order of speaking. Stopping ends the recording, then
 * waits a limited time for the answers still due.
 */
import { answerStream, bearerOf } from '@/ai/answerStream'
import { toast } from '@/platform/dialogs'
import { http, NoAnswer } from '@/platform/http'
import { recordPieces } from '@/platform/recorder'
import { TRANSCRIBER_KEY, WORKFLOW_BASE_URL } from '@/settings/settings'
import { uuid } from '@/text/ids'

const PIECE = 5000
/** How long a piece waits for a line, again and again. */
const PAUSES = [1000, 4000, 10_000]
/** How long the last words may take. */
const LAST_WORDS = 15_000

const transcriber = { service: 'dify', key: TRANSCRIBER_KEY } as const

async function transcribe(file: File, grow: (text: string) => void): Promise<void> {
  const body = new FormData()
  body.append('file', file)
  const headers = { Authorization: `Bearer ${await bearerOf(transcriber)}` }
  const { data } = await http(`${WORKFLOW_BASE_URL}/v1/files/upload`, { headers, body })
  const { id, source_url: url } = data as { id?: string; source_url?: string }
  if (!id) throw new Error('录音没有上传')
  const Files = { type: 'audio', transfer_method: 'local_file', url, upload_file_id: id }
  const question = { ...transcriber, turn: uuid(24), text: '1', inputs: { Files } }
  const { ending, message } = await answerStream(question, grow)
  if (ending !== 'done') throw new Error(message)
}

/** A tunnel doesn't cost what was said in it. */
async function transcribeSurely(file: File, grow: (text: string) => void): Promise<void> {
  // Three tries, each followed by a longer pause, and a last one below whose error goes to the
  // caller. Only `NoAnswer` is worth another try.
  for (const pause of PAUSES) {
    try {
      return await transcribe(file, grow)
    } catch (error) {
      if (!(error instanceof NoAnswer)) throw error
    }
    await new Promise((done) => setTimeout(done, pause))
  }
  return transcribe(file, grow)
}

/** Writes down what is said from now on, five seconds at a time. Rejects without a microphone. */
export async function hearInPieces(tell: (text: string) => void, deaf: () => void) {
  const texts: string[] = []
  const waiting: Promise<void>[] = []
  let hasFailed = false
  const recording = await recordPieces(
    PIECE,
    (file) => {
      // The place is taken before any answer comes: `push` returns the new length, so the first
      // piece gets 0. `grow` replaces what stands there, so another try doubles no words.
      const at = texts.push('') - 1
      const grow = (text: string) => {
        texts[at] = text
        tell(texts.join(''))
      }
      // Caught here, so that one failed piece can't reject `Promise.all` in `stop`; only the first
      // failure is shown.
      const written = transcribeSurely(file, grow).catch((error: Error) => {
        if (!hasFailed) toast(error.message)
        hasFailed = true
      })
      waiting.push(written)
    },
    deaf,
  )
  return {
    async stop() {
      await recording.stop()
      // When time runs out, unfinished pieces count with the words they have so far.
      await Promise.race([
        Promise.all(waiting),
        new Promise((done) => setTimeout(done, LAST_WORDS)),
      ])
      return texts.join('')
    },
  }
}
