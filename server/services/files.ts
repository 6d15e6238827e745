import { randomInt } from 'node:crypto'
import { mkdir, open, rename } from 'node:fs/promises'
import { join } from 'node:path'
import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { fileAnswer } from '../bounds/fileAnswer.ts'
import { disk } from '../bounds/limits.ts'
import { addressOf, originOf } from '../bounds/origin.ts'
import { insertRow, localTime, sql, type Server } from '../db.ts'
import { ok, refuse, Refusal } from '../operation.ts'
import { issueToken, userOfToken, type TokenKind } from '../people/access.ts'
import { fieldsOf } from './fields.ts'
import { fileTypeOf, type FileType } from './fileTypes.ts'
import { pixelsOf } from './pictureSize.ts'
import { readUpload } from './uploads.ts'

const MB = 1024 * 1024
const largest: Record<FileType['kind'], number> = {
  image: 20 * MB,
  audio: 50 * MB,
  document: 50 * MB,
  video: 200 * MB,
}
const VIDEOS_A_DAY = 100
/** Phones photograph up to 108 million pixels. All others are unpacked whole wherever they show. */
const mostPixels = (extension: string) => (extension === 'jpg' ? 120_000_000 : 50_000_000)

interface StoredFile {
  name: string
  kind: FileType['kind']
  type: string
}

const letters = 'abcdefghijklmnopqrstuvwxyz0123456789'

/** Eleven characters, the length of the video ids that cells hold. */
const newName = () => Array.from({ length: 11 }, () => letters[randomInt(letters.length)]).join('')

/** A file as it came: joined, a film would hold everybody while it is copied. */
export interface Sent {
  name: string
  pieces: readonly Uint8Array[]
}

const sizeOf = ({ pieces }: Sent) => pieces.reduce((sum, { length }) => sum + length, 0)

/** Stores a file under a name of our own; the answer is its address on this server. */
export async function storeFile({ db, dataDir }: Server, uid: number, file: Sent) {
  const size = sizeOf(file)
  if (!size) throw new Refusal(400, '文件是空的')
  const found = fileTypeOf(Buffer.concat(file.pieces, Math.min(size, 4096)), file.name)
  if (!found) throw new Refusal(415, '不支持这种文件')
  if (size > largest[found.kind]) {
    throw new Refusal(413, `文件大小不能超过${largest[found.kind] / MB}MB`)
  }
  const { extension, kind, type } = found
  // A few kilobytes can unpack to gigabytes in the phone of whoever sees the picture.
  if (kind === 'image' && pixelsOf(Buffer.concat(file.pieces), extension) > mostPixels(extension)) {
    throw new Refusal(413, '图片的尺寸过大')
  }
  const name = `${newName()}.${extension}`
  const folder = join(dataDir, 'files')
  await mkdir(folder, { recursive: true })
  // Written beside its place first, so that a stop halfway leaves no half file under the name.
  const part = await open(join(folder, `${name}.part`), 'w')
  try {
    await part.writev(file.pieces)
  } finally {
    await part.close()
  }
  await rename(join(folder, `${name}.part`), join(folder, name))
  insertRow(db, 'storedFile', { name, uid, kind, type, size, dateAdd: localTime() })
  return { name, url: `/files/${name}`, type: found }
}

/** As `storeFile`, for what somebody sends or asks for at once. */
export function storeSent(c: Context, server: Server, uid: number, file: Sent) {
  disk.add(addressOf(c), sizeOf(file))
  return storeFile(server, uid, file)
}

/** Uploads, stored files, and the stand-in for the video service. */
export function mountFiles(app: Hono, server: Server): void {
  const { db, dataDir } = server

  async function upload(c: Context, fileField: string, tokenField: string, kind?: TokenKind) {
    const { uid, file } = await readUpload(c, fileField, (field, value) =>
      field === tokenField ? userOfToken(db, value, kind) : undefined,
    )
    return storeSent(c, server, uid, file)
  }

  const uploadPicture = async (c: Context) => {
    const { url } = await upload(c, 'upfile', 'token')
    return c.json(ok({ url }))
  }
  app.post('/upload2', uploadPicture)
  app.post('/:tenant/dfs/upload/file', uploadPicture)

  // The video service takes a signature in place of the login token.
  app.on(['GET', 'POST'], '/maker/tcVodSignature', (c) => {
    const from = c.req.query('token') ?? ''
    const user = userOfToken(db, from)
    if (!user) return c.json(refuse(2000, '请先登录'))
    const today = sql<number>(
      db,
      "SELECT count(*) FROM storedFile WHERE uid = ? AND dateAdd >= ? AND kind = 'video'",
    )
      .pluck()
      .get(user.id, localTime().slice(0, 10))
    if (today! >= VIDEOS_A_DAY) return c.json(refuse(20020, '今天上传的视频已达上限'))
    return c.json(ok(issueToken(db, user.id, { seconds: 3600, kind: 'video', from })))
  })
  app.post('/vod/upload', async (c) => {
    const { name, url } = await upload(c, 'file', 'signature', 'video')
    return c.json(ok({ fileId: name.slice(0, 11), video: { url } }))
  })

  /** Where the video with an id of eleven characters plays, in the words of the video site. */
  app.post('/getVideoUrl', bodyLimit({ maxSize: 10_000 }), async (c) => {
    const vid = String((await fieldsOf(c)).vid)
    const video = sql<string>(
      db,
      "SELECT name FROM storedFile WHERE name IN (@vid || '.mp4', @vid || '.webm', @vid || '.mov')",
    )
      .pluck()
      .get({ vid })
    const place = { ul: { ui: [{ url: `${originOf(c)}/files/` }] }, fn: video, fvkey: '', wh: 1.78 }
    const info = video ? { msg: '', vl: { vi: [place] } } : { msg: 'vid status wrong' }
    return c.json({ result: `QZOutputJson=${JSON.stringify(info)};` })
  })

  app.get('/files/:name', async (c, next) => {
    const file = sql<StoredFile>(db, 'SELECT name, kind, type FROM storedFile WHERE name = ?').get(
      c.req.param('name'),
    )
    if (!file) return next()

    const answer = await fileAnswer(c, join(dataDir, 'files', file.name), {
      'Content-Type': file.type,
      'X-Content-Type-Options': 'nosniff',
      'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
      'Content-Disposition': file.kind === 'document' ? 'attachment' : 'inline',
      'Access-Control-Allow-Origin': '*',
      'Cross-Origin-Resource-Policy': 'cross-origin',
      'Cache-Control': 'public, max-age=31536000, immutable',
    })
    return answer ?? next()
  })
}
