import { Busboy } from '@fastify/busboy'
import type { Context } from 'hono'
import { Refusal, type User } from '../operation.ts'

const MB = 1024 * 1024
/** So much is taken in of an upload that hasn't said yet whose it is. */
const STRANGERS = MB
/** The largest file, and what stands around it. */
const LARGEST = 201 * MB
/** A file, and what is said about it. */
const limits = { parts: 20, fieldSize: 10_000, headerPairs: 20, headerSize: 10_000 }

const wrong = () => new Refusal(400, '上传格式不正确')

function openForm(c: Context) {
  try {
    return new Busboy({ headers: { 'content-type': c.req.header('Content-Type') ?? '' }, limits })
  } catch {
    throw wrong()
  }
}

/**
 * Reads the file of a form piece by piece, so that nobody waits for a film or for a million empty fields.
 * Whose it is may stand in a field: `ownerOf` gives null for a token that opens nothing.
 */
export async function readUpload(
  c: Context,
  fileField: string,
  owner: number | ((field: string, value: string) => User | null | undefined),
) {
  const reader = (c.req.raw.body as ReadableStream<Uint8Array> | null)?.getReader()
  const form = openForm(c)
  const pieces: Buffer[] = []
  let uid = typeof owner === 'number' ? owner : 0
  let name: string | undefined
  let refusal: Refusal | undefined
  form.on('field', (field, value) => {
    const found = typeof owner === 'number' ? undefined : owner(field, value)
    if (found === null) refusal = new Refusal(2000, '请先登录')
    uid ||= found?.id ?? 0
  })
  form.on('file', (field, file, filename) => {
    if (field !== fileField || name !== undefined) return void file.resume()
    name = filename ?? ''
    file.on('data', (piece: Buffer) => pieces.push(piece))
  })
  form.on('partsLimit', () => (refusal = wrong()))
  const isRead = new Promise<void>((done) => {
    form.on('finish', done)
    form.on('error', () => {
      refusal ??= wrong()
      done()
    })
  })

  for (let size = 0; ;) {
    const { value } = (await reader?.read()) ?? {}
    if (!value) break
    size += value.length
    await Promise.race([new Promise((done) => form.write(value, done)), isRead])
    if (!uid && size > STRANGERS) refusal ??= new Refusal(2000, '请先登录')
    if (size > LARGEST) refusal ??= new Refusal(413, '文件过大')
    // The rest is left unread: whoever sends it still hears the refusal before the line closes.
    if (refusal) throw refusal
  }
  form.end()
  await isRead
  if (refusal) throw refusal
  if (!uid) throw new Refusal(2000, '请先登录')
  if (name === undefined) throw new Refusal(400, '请选择文件')
  return { uid, file: { name, pieces } }
}
