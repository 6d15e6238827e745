import { open, stat } from 'node:fs/promises'
import type { Context } from 'hono'
import { serveStatic } from 'hono/serve-static'
import { getMimeType } from 'hono/utils/mime'

/** The part of a file that a "Range" header asks for; players jump with it. */
export function rangeOf(header: string | undefined, size: number) {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!from && !to) return undefined
  const start = from ? Number(from) : Math.max(size - Number(to), 0)
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return { start, end, possible: start <= end && start < size }
}

const PIECE = 256 * 1024

/** Opens the file for each piece anew: whoever reads slowly, or has gone, holds none. */
function piecesOf(path: string, start: number, end: number) {
  let at = start
  async function pull(body: ReadableStreamDefaultController<Uint8Array<ArrayBuffer>>) {
    const file = await open(path)
    try {
      const piece = Buffer.alloc(Math.min(PIECE, end + 1 - at))
      const { bytesRead } = await file.read(piece, { position: at })
      at += bytesRead
      if (bytesRead) body.enqueue(piece.subarray(0, bytesRead))
      if (!bytesRead || at > end) body.close()
    } finally {
      await file.close()
    }
  }
  return new ReadableStream<Uint8Array<ArrayBuffer>>({ pull }, { highWaterMark: 0 })
}

/** Answers with a file, or with the part of it that is asked for; undefined when there is none. */
export async function fileAnswer(
  c: Context,
  path: string,
  headers: Record<string, string>,
): Promise<Response | undefined> {
  const found = await stat(path).catch(() => undefined)
  if (!found?.isFile()) return undefined
  const { size } = found
  for (const [name, value] of Object.entries(headers)) c.header(name, value)
  c.header('Accept-Ranges', 'bytes')
  const range = rangeOf(c.req.header('Range'), size)
  if (range && !range.possible) {
    c.header('Content-Range', `bytes */${size}`)
    return c.body(null, 416)
  }
  const { start, end } = range ?? { start: 0, end: size - 1 }
  if (range) c.header('Content-Range', `bytes ${start}-${end}/${size}`)
  c.header('Content-Length', String(end - start + 1))
  const status = range ? 206 : 200
  if (c.req.method === 'HEAD' || !size) return c.body(null, status)
  return c.body(piecesOf(path, start, end), status)
}

/** The built app; with `path` always that file of it. */
export const builtApp = (path?: string) =>
  serveStatic({
    root: './dist',
    path,
    getContent: async (file, c) =>
      (await fileAnswer(c, file, {
        'Content-Type': getMimeType(file) ?? 'application/octet-stream',
      })) ?? null,
  })
