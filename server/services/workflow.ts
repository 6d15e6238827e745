import type { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { streamSSE } from 'hono/streaming'
import { keepPace } from '../bounds/attempts.ts'
import type { Server } from '../db.ts'
import { refuse } from '../operation.ts'
import { needBearer } from './assistants.ts'
import { fieldsOf } from './fields.ts'
import { storeSent } from './files.ts'
import { speak } from './speech.ts'
import { readUpload } from './uploads.ts'

const MB = 1024 * 1024

/** Speech costs nothing, and a long text becomes a file of many megabytes. */
const SPEECHES = { atOnce: 20, every: 15_000 }

/**
 * Stands in for the workflows of the AI workflow service and the agents' file store. Texts become speech where a
 * speech engine is installed; nothing here looks at pictures or listens to recordings, so those
 * workflows finish without a result.
 */
export function mountWorkflow(app: Hono, server: Server): void {
  const tooBig = (maxSize: number) =>
    bodyLimit({ maxSize, onError: (c) => c.json(refuse(413, '内容过大'), 413) })

  app.post('/v1/workflows/run', tooBig(MB), async (c) => {
    const uid = needBearer(server, c)
    const { inputs } = await fieldsOf(c)
    const text = (inputs as { input?: unknown } | undefined)?.input
    const words = typeof text === 'string' ? text.trim() : ''
    if (words) keepPace(server.db, `workflow:${uid}`, SPEECHES)
    const sound = words ? await speak(words) : undefined
    const files = sound ? [{ url: (await storeSent(c, server, uid, sound)).url }] : []
    return streamSSE(c, async (events) => {
      const data = { outputs: { files } }
      await events.writeSSE({ data: JSON.stringify({ event: 'workflow_finished', data }) })
    })
  })

  // Both services take files at this path; each reads its own fields of the answer.
  app.post('/v1/files/upload', tooBig(20 * MB), async (c) => {
    const { uid, file } = await readUpload(c, 'file', needBearer(server, c))
    const { name, url } = await storeSent(c, server, uid, file)
    return c.json({ id: name, source_url: url, code: 0, msg: 'success', data: { id: name } })
  })
}
