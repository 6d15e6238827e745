import type { Context } from 'hono'
import { userOfToken, type TokenKind } from '../access.ts'
import type { Server } from '../db.ts'
import { Refusal } from '../operation.ts'

const MB = 1024 * 1024
/** So much is read of an upload that hasn't said yet whose it is. */
const STRANGERS = MB
/** The largest file, and what stands around it. */
const LARGEST = 201 * MB

const tokenIn = (head: Buffer, field: string) => {
  const name = head.indexOf(`name="${field}"`)
  const start = name < 0 ? -1 : head.indexOf('\r\n\r\n', name) + 4
  const end = start < 4 ? -1 : head.indexOf('\r\n', start)
  return end < 0 ? undefined : head.toString('latin1', start, end)
}

/** Reads an upload whose token stands before its file, so that a stranger's file isn't taken in. */
export async function readUpload(c: Context, { db }: Server, tokenField: string, kind?: TokenKind) {
  const reader = c.req.raw.body?.getReader()
  if (!reader) throw new Refusal(400, '上传格式不正确')
  let head = Buffer.alloc(0)
  let token: string | undefined
  while (token === undefined && head.length < STRANGERS) {
    const { value } = await reader.read()
    if (!value) break
    head = Buffer.concat([head, value as Uint8Array])
    token = tokenIn(head, tokenField)
  }
  const user = userOfToken(db, token ?? '', kind)
  // The rest is left unread: whoever sends it still hears the refusal before the line closes.
  if (!user) throw new Refusal(2000, '请先登录')
  let size = head.length
  const whole = new ReadableStream({
    start: (body) => body.enqueue(new Uint8Array(head)),
    async pull(body) {
      const { value } = await reader.read()
      size += value?.length ?? 0
      if (size > LARGEST) throw new Error('too big')
      if (value) body.enqueue(value)
      else body.close()
    },
    cancel: (reason) => reader.cancel(reason),
  })
  const headers = { 'Content-Type': c.req.header('Content-Type') ?? '' }
  const form = await new Response(whole, { headers }).formData().catch(() => {
    throw size > LARGEST ? new Refusal(413, '文件过大') : new Refusal(400, '上传格式不正确')
  })
  return { user, form }
}
