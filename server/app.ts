import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { HTTPException } from 'hono/http-exception'
import { merchants } from '../src/settings/deployment.ts'
import { ownMerchant, ownTenant } from '../src/settings/settings.ts'
import { operations } from './api/index.ts'
import { protectPages } from './bounds/contentPolicy.ts'
import { formFields, needLengths } from './bounds/fieldLengths.ts'
import { builtApp } from './bounds/fileAnswer.ts'
import { disk, inTurn, LONGEST_FORM, shareMemory, slowDown } from './bounds/limits.ts'
import { addressOf, originOf } from './bounds/origin.ts'
import { watchAnswers } from './bounds/unsent.ts'
import type { Server } from './db.ts'
import { Form, Refusal, refuse, type Call } from './operation.ts'
import { userOfToken } from './people/access.ts'
import { mountServices } from './services/index.ts'

/** Only people write forms longer than this; what strangers send is hardly looked at. */
const STRANGERS_FORM = 1024 * 1024

function fieldsOf(c: Context, { db }: Server, text: string): Map<string, string> {
  const fields = new Map(new URL(c.req.url).searchParams)
  if (text.length > STRANGERS_FORM) {
    const token = /(?:^|&)token=(\w+)/.exec(text)?.[1] ?? fields.get('token') ?? ''
    const admin = c.req.header('X-Token') ?? ''
    if (!userOfToken(db, token) && !userOfToken(db, admin, 'admin')) {
      throw new Refusal(2000, '请先登录')
    }
  }
  for (const [name, value] of formFields(text)) fields.set(name, value)
  return fields
}

/** The name of the operation behind a path, with or without its leading tenant segment. */
function findOperation(path: string) {
  // No tenant: the app's own pages, some of which are called like operations.
  if (path.startsWith('/pages/')) return undefined
  const cut = path.indexOf('/', 1)
  return [path, cut > 0 ? path.slice(cut) : ''].find((one) => Object.hasOwn(operations, one))
}

/** The tenant that a path names, by its name or its merchant number; "" for the app's own. */
function tenantOf(path: string): string {
  const segment = path.split('/', 2)[1]!
  if ([ownTenant, String(ownMerchant)].includes(segment)) return ''
  const named = Object.entries(merchants).find(([name, id]) => [name, String(id)].includes(segment))
  return named?.[0] ?? ''
}

function answer(c: Context, server: Server, operation: string, text: string) {
  const fields = fieldsOf(c, server, text)
  needLengths(operation, fields)
  const form = new Form(fields)
  const token = form.text('token')
  const user = userOfToken(server.db, token)
  // Whose login ended elsewhere is told so: a guest's answer would look as if nothing were there.
  if (token && !user) return refuse(2000, '登录已失效，请重新登录')
  const call: Call = {
    ...server,
    form,
    user,
    tenant: tenantOf(c.req.path),
    origin: originOf(c),
    address: addressOf(c),
    adminToken: c.req.header('X-Token') ?? '',
    needUser() {
      if (!user) throw new Refusal(2000, '请先登录')
      return user
    },
  }
  return operations[operation]!(call)
}

/** JSON may hold objects where texts and numbers belong, even ones that nothing can be made of. */
const isNoValue = (error: Error) => /object to primitive value/.test(error.message)

/** The whole back end and the built app, behind one address. */
export function createApp(server: Server): Hono {
  const app = new Hono()
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json(refuse(error.code, error.message, error.data))
    if (error instanceof HTTPException) return c.json(refuse(error.status, '内容过大')) // `bodyLimit`
    if (isNoValue(error)) return c.json(refuse(400, '参数格式不正确'))
    console.error(`${c.req.method} ${c.req.path}: ${error.stack ?? error.message}`)
    return c.json(refuse(500, '服务器出错，请稍后再试'))
  })
  app.use('*', watchAnswers(), slowDown(), shareMemory(), protectPages())
  mountServices(app, server)
  // The texts and menus that everybody reads are long; other answers may hold secrets beside what a
  // caller wrote, which compression would help to guess.
  app.use('/:tenant/cms/page/*', compress())
  const onError = (c: Context) => c.json(refuse(413, '内容过大，请减少一些再试'), 413)
  app.use('*', bodyLimit({ maxSize: LONGEST_FORM, onError }))
  app.use('*', async (c, next) => {
    const operation = findOperation(c.req.path)
    if (!operation) return next()
    const text = c.req.method === 'POST' ? await c.req.text() : ''
    const address = addressOf(c)
    // Reading a form and writing the answer take their time, too.
    return inTurn(address, () => {
      const run = () => answer(c, server, operation, text)
      const said = disk.counting(server.db, address, run)
      return said instanceof Promise ? said.then((one) => c.json(one)) : c.json(said)
    })
  })
  // Parts of the app carry their content's hash in their name: kept for good, and sent small.
  app.use('/assets/*', compress(), async (c, next) => {
    await next()
    if (c.res.ok) c.header('cache-control', 'public, max-age=31536000, immutable')
  })
  app.use('*', builtApp())
  app.get('/', builtApp('index.html'))
  app.get('/pages/*', builtApp('index.html'))
  app.notFound((c) => c.json(refuse(404, '没有这个地址'), 404))
  return app
}
