import { randomUUID } from 'node:crypto'
import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { streamSSE } from 'hono/streaming'
import { userOfToken } from '../access.ts'
import type { Server } from '../app.ts'
import { keepPace } from '../attempts.ts'
import { refuse, Refusal } from '../operation.ts'
import { demoAnswer } from './demoModel.ts'
import { storeFile } from './files.ts'
import { speak } from './speech.ts'

const MB = 1024 * 1024

/** Speech costs nothing, and a long text becomes a file of many megabytes. */
const SPEECHES = { atOnce: 20, every: 15_000 }

interface WorkflowRequest {
  inputs?: { input?: unknown }
  query?: unknown
  conversation_id?: unknown
}

/**
 * Stands in for the AI workflow service and the agents' file store. The phone sends its login or
 * agent token as the bearer; keys of a real service stay on a server. Texts become speech where a
 * speech engine is installed; nothing here looks at pictures or listens to recordings, so those
 * workflows finish without a result.
 */
export function mountWorkflow(app: Hono, server: Server): void {
  const tooBig = (maxSize: number) =>
    bodyLimit({ maxSize, onError: (c) => c.json(refuse(413, '内容过大'), 413) })

  function needUser(c: Context): number {
    const token = c.req.header('Authorization')?.replace(/^Bearer /, '') ?? ''
    const user = userOfToken(server.db, token) ?? userOfToken(server.db, token, 'agent')
    if (!user) throw new Refusal(2000, '请先登录')
    return user.id
  }
  const requestOf = async (c: Context) =>
    ((await c.req.json().catch(() => null)) as WorkflowRequest | null) ?? {}

  app.post('/v1/workflows/run', tooBig(MB), async (c) => {
    const uid = needUser(c)
    const text = (await requestOf(c)).inputs?.input
    const words = typeof text === 'string' ? text.trim() : ''
    if (words) keepPace(server.db, `workflow:${uid}`, SPEECHES)
    const sound = words ? await speak(words) : undefined
    const files = sound ? [{ url: (await storeFile(server, uid, sound)).url }] : []
    return streamSSE(c, async (events) => {
      const data = { outputs: { files } }
      await events.writeSSE({ data: JSON.stringify({ event: 'workflow_finished', data }) })
    })
  })

  app.post('/v1/chat-messages', tooBig(MB), async (c) => {
    needUser(c)
    const { query, conversation_id: known } = await requestOf(c)
    const content = typeof query === 'string' ? query : ''
    const ids = {
      conversation_id: typeof known === 'string' && known ? known : randomUUID(),
      message_id: randomUUID(),
      workflow_run_id: randomUUID(),
    }
    return streamSSE(c, async (events) => {
      const send = (event: string, more: object) =>
        events.writeSSE({ data: JSON.stringify({ event, ...ids, ...more }) })
      await send('workflow_started', { data: ids })
      const { pieces } = demoAnswer([{ role: 'user', content }])
      for (const answer of pieces) {
        if (events.aborted) return
        await send('message', { answer })
        await events.sleep(8)
      }
      const answer = pieces.join('')
      await send('workflow_finished', { data: { outputs: { answer } } })
      const usage = { prompt_tokens: content.length, completion_tokens: answer.length }
      const total = { total_tokens: content.length + answer.length }
      await send('message_end', { metadata: { usage: { ...usage, ...total } } })
      await events.writeSSE({ data: '[DONE]' })
    })
  })

  // Both services take files at this path; each reads its own fields of the answer.
  app.post('/v1/files/upload', tooBig(20 * MB), async (c) => {
    const uid = needUser(c)
    const { file } = await c.req.parseBody()
    if (!(file instanceof File)) throw new Refusal(400, '请选择文件')
    const { name, url } = await storeFile(server, uid, file)
    return c.json({ id: name, source_url: url, code: 0, msg: 'success', data: { id: name } })
  })
}
