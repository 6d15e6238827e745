import { serveStatic } from '@hono/node-server/serve-static'
import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { userOfToken } from './access.ts'
import { operations } from './api/index.ts'
import type { Db } from './db.ts'
import { Form, Refusal, refuse, type Call } from './operation.ts'
import { isLocalRequest, originOf } from './origin.ts'
import { mountServices } from './services/index.ts'

export interface Server {
  db: Db
  dataDir: string
}

async function fieldsOf(c: Context): Promise<Map<string, string>> {
  const fields = new Map(new URL(c.req.url).searchParams)
  if (c.req.method === 'POST') {
    for (const [name, value] of new URLSearchParams(await c.req.text())) fields.set(name, value)
  }
  return fields
}

/** Finds the operation behind a path, with or without its leading tenant segment. */
function findOperation(path: string) {
  const cut = path.indexOf('/', 1)
  const name = [path, cut > 0 ? path.slice(cut) : ''].find((one) => Object.hasOwn(operations, one))
  return name === undefined ? undefined : operations[name]
}

/** The whole back end and the built app, behind one address. */
export function createApp(server: Server): Hono {
  const app = new Hono()
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json(refuse(error.code, error.message, error.data))
    console.error(`${c.req.method} ${c.req.path}: ${error.stack ?? error.message}`)
    return c.json(refuse(500, '服务器出错，请稍后再试'))
  })
  mountServices(app, server)
  app.use(
    '*',
    bodyLimit({ maxSize: 20 * 1024 * 1024, onError: (c) => c.json(refuse(413, '内容过大')) }),
  )
  app.use('*', async (c, next) => {
    const run = findOperation(c.req.path)
    if (!run) return next()
    const form = new Form(await fieldsOf(c))
    const user = userOfToken(server.db, form.text('token'))
    const call: Call = {
      db: server.db,
      form,
      user,
      origin: originOf(c),
      isLocal: isLocalRequest(c),
      adminToken: c.req.header('X-Token') ?? '',
      needUser() {
        if (!user) throw new Refusal(2000, '请先登录')
        return user
      },
    }
    return c.json(await run(call))
  })
  // Parts of the app carry their content's hash in their name: kept for good, and sent small.
  app.use('/assets/*', compress(), async (c, next) => {
    await next()
    if (c.res.ok) c.header('cache-control', 'public, max-age=31536000, immutable')
  })
  app.use('*', serveStatic({ root: './dist' }))
  app.get('/', serveStatic({ path: './dist/index.html' }))
  app.get('/pages/*', serveStatic({ path: './dist/index.html' }))
  app.notFound((c) => c.json(refuse(404, '没有这个地址'), 404))
  return app
}
