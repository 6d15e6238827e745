/*
 * Exercises what becomes of an uploaded file: how its kind is told from its bytes, how byte ranges
 * are read, and how it is stored, served, refused and finally removed. The two tables at the top
 * call plain functions. The rest send real requests through the app's own `request`, with no port
 * opened, against a server made anew for each test together with its data folder. Refusals of an
 * upload are read from `code` in the JSON body, those of a plain download from the HTTP status.
 */
import { readdirSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { rangeOf } from '../bounds/fileAnswer.ts'
import { removeOrphanFiles } from '../bounds/orphanFiles.ts'
import { testServer } from '../testing.ts'
import { fileTypeOf } from './fileTypes.ts'

/**
 * Latin-1 turns each character up to \xff into exactly one byte. A UTF-8 encoder would make two
 * bytes of \x89 and spoil the signature.
 */
const latin = (text: string) => Uint8Array.from(Buffer.from(text, 'latin1'))
/**
 * Eight bytes of signature, then ten digits. There is no real picture behind it, as nothing here
 * decodes one.
 */
const png = latin('\x89PNG\r\n\x1a\n0123456789')

test.each([
  ['x.html', png, 'png'],
  ['x', latin('\xff\xd8\xff\xe0'), 'jpg'],
  ['x', latin('RIFF\0\0\0\0WEBPVP8 '), 'webp'],
  ['x', latin('RIFF\0\0\0\0WAVEfmt '), 'wav'],
  ['x', latin('\0\0\0\x20ftypisom'), 'mp4'],
  ['x', latin('\0\0\0\x14ftypM4A '), 'm4a'],
  ['x', latin('\xff\xfb\x90\x00'), 'mp3'],
  ['x', latin('\x1a\x45\xdf\xa3\x01'), 'webm'],
  ['表.xlsx', latin('PK\x03\x04'), 'xlsx'],
  ['x.exe', latin('PK\x03\x04'), 'docx'],
  ['说明.txt', new TextEncoder().encode('第一步'), 'txt'],
  ['x.txt', new TextEncoder().encode('<?xml version="1.0"?>\n<svg onload="x()">'), 'svg'],
  ['x.html', new TextEncoder().encode('<script>alert(1)</script>'), undefined],
  ['x.png', latin('MZ\x90\0\x03'), undefined],
  ['x.txt', latin('\xff\xfea\0b\0'), undefined],
])('%s is told by its content', (name, bytes, extension) => {
  // The optional chaining lets a refused kind come out as undefined, which the last three rows
  // expect.
  expect(fileTypeOf(bytes, name)?.extension).toBe(extension)
})

test.each([
  ['bytes=2-4', { start: 2, end: 4, possible: true }],
  ['bytes=7-', { start: 7, end: 9, possible: true }],
  ['bytes=-3', { start: 7, end: 9, possible: true }],
  ['bytes=0-99', { start: 0, end: 9, possible: true }],
  ['bytes=5-2', { start: 5, end: 2, possible: false }],
  ['bytes=10-', { start: 10, end: 9, possible: false }],
  ['bytes=1-2,4-5', undefined],
  [undefined, undefined],
])('"%s" of ten bytes', (header, range) => {
  // Both ends count, so ten bytes end at 9. "-3" means the last three, from 10 - 3 = 7, and an end
  // of 99 is cut to 9. Several ranges at once give undefined, just as a missing header does, while
  // a range that can't be met keeps its numbers with `possible: false`.
  expect(rangeOf(header, 10)).toEqual(range)
})

describe('uploads', () => {
  let server: ReturnType<typeof testServer>
  beforeEach(() => {
    server = testServer()
  })
  afterEach(() => rm(server.dataDir, { recursive: true, force: true }))

  // Parts are appended in the order of the object's keys, so most callers here send the file ahead
  // of the token. The cast checks nothing: after a refusal only `code` should be read.
  async function send(path: string, parts: Record<string, string | File>) {
    const body = new FormData()
    for (const [name, part] of Object.entries(parts)) body.append(name, part)
    const answer = await server.app.request(path, { method: 'POST', body })
    return (await answer.json()) as { code: number; data: { url: string; video: { url: string } } }
  }

  test('a picture comes back as it was, under a name of our own', async () => {
    const { token } = server.person()
    // Neither this name nor this type may show in the answer: the address gets random characters
    // and the ending that the bytes call for.
    const upfile = new File([png], '../../etc/<b>.html', { type: 'text/html' })
    const { data } = await send('/upload2', { upfile, token, subDomain: 'kestweb' })
    expect(data.url).toMatch(/^\/files\/[a-z0-9]{11}\.png$/)
    const file = await server.app.request(data.url)
    expect(file.headers.get('Content-Type')).toBe('image/png')
    expect(file.headers.get('X-Content-Type-Options')).toBe('nosniff')
    expect(new Uint8Array(await file.arrayBuffer())).toEqual(png)
    // Byte 0 is \x89, so bytes 1 to 3 are the letters PNG.
    const part = await server.app.request(data.url, { headers: { Range: 'bytes=1-3' } })
    expect([part.status, await part.text()]).toEqual([206, 'PNG'])
    // Whoever asks and never reads the answer keeps no file open.
    const open = () => readdirSync('/dev/fd').length
    // Listing the folder takes a descriptor itself, but it does so in both counts.
    const before = open()
    for (let count = 0; count < 30; count++) await server.app.request(data.url)
    await (await server.app.request(data.url)).text()
    // One file left open per unread answer would add 30. The margin of ten leaves room for
    // descriptors that have nothing to do with it.
    expect(open()).toBeLessThan(before + 10)
  })

  test('documents are downloads; strangers and foreign kinds are refused', async () => {
    const { token } = server.person()
    const text = new File(['a,b'], 'x.csv')
    const { data } = await send('/kestweb/dfs/upload/file', { upfile: text, token })
    const file = await server.app.request(data.url)
    expect(file.headers.get('Content-Disposition')).toBe('attachment')
    expect((await send('/upload2', { upfile: text, token: 'x' })).code).toBe(2000)
    // An ending that is allowed doesn't help when the bytes are of a foreign kind.
    const program = new File([latin('\x7fELF\x02\0')], 'x.png')
    expect((await send('/upload2', { upfile: program, token })).code).toBe(415)
    // The encoded slash keeps this one path segment, so it reaches the handler as a name. No row
    // of `storedFile` has that name, and a path on disk is built only from a row.
    expect((await server.app.request('/files/..%2Fmoravel.db')).status).toBe(404)
  })

  test.each([
    ['png', '\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x2e\xe0\0\0\x2e\xe0'],
    ['jpg', '\xff\xd8\xff\xe0\0\x04ab_\xff\xff\xc2\0\x0b\b\x2e\xe0\x2e\xe0'],
    ['gif', 'GIF89a\x01\0\x01\0\0\0\0!\xf9\x01a\0,\0\0\0\0\xe0\x2e\xe0\x2e'],
    ['webp', 'RIFF\0\0\0\0WEBPVP8 \0\0\0\0\0\0\0\0\0\0\xe0\x2e\xe0\x2e'],
    ['avif', '\0\0\0\x10ftypavif\0\0\0\x14ispe\0\0\0\0\0\0\x2e\xe0\0\0\x2e\xe0'],
  ])('no picture unpacks to gigabytes where it shows: %s', async (name, head) => {
    const { token } = server.person()
    // Each head claims 12000 by 12000, as 0x2ee0 is 12000; GIF and WebP store the low byte first.
    // That makes 144 million pixels, over the 120 million allowed for jpg and the 50 million for
    // the others. The GIF gives its screen as 1 by 1 and the big size only in its frame, so
    // reading the screen alone would let it through.
    const upfile = new File([latin(head)], `a.${name}`)
    expect((await send('/upload2', { upfile, token })).code).toBe(413)
  })

  test("a stranger's big file isn't read to its end", async () => {
    // The token comes ahead of any file part, so the sender can be turned down before the bulk
    // arrives.
    const head = '--x\r\nContent-Disposition: form-data; name="token"\r\n\r\nnobody\r\n--x\r\n'
    let read = 0
    const body = new ReadableStream({
      pull(stream) {
        // The first pull gives the head, each later one 64 KB of zeros. The stream closes after
        // 1000 of those, about 65 MB, so the test would end even if everything were read.
        stream.enqueue(read++ ? new Uint8Array(65_536) : latin(head))
        if (read > 1000) stream.close()
      },
    })
    const headers = { 'Content-Type': 'multipart/form-data; boundary=x' }
    // Node takes a stream as a request body only with `duplex: 'half'`, a field that the type may
    // not know; hence the cast.
    const init = { method: 'POST', body, headers, duplex: 'half' } as RequestInit
    const answer = await server.app.request('/upload2', init)
    expect(((await answer.json()) as { code: number }).code).toBe(2000)
    // Some chunks are pulled ahead into buffers, so the bound is loose: 50 pulls are about 3 MB of
    // the 65.
    expect(read).toBeLessThan(50)
  })

  test('a video goes in with a signature and is found by its id', async () => {
    const { token } = server.person()
    const signed = await server.app.request(`/maker/tcVodSignature?token=${token}`)
    const { data: signature } = (await signed.json()) as { data: string }
    const file = new File([latin('\0\0\0\x20ftypisom')], 'a.mov')
    const { data } = await send('/vod/upload', { file, signature })
    expect(data.video.url).toMatch(/\.mp4$/)
    // The login token is of another kind than the signature, and `/vod/upload` asks for the kind
    // 'video'.
    expect((await send('/vod/upload', { file, signature: token })).code).toBe(2000)
    const look = async (vid: string) => {
      const body = new URLSearchParams({ vid })
      const answer = await server.app.request('/getVideoUrl', { method: 'POST', body })
      return ((await answer.json()) as { result: string }).result
    }
    // '/files/' takes seven characters, so 7 to 18 is the id of eleven and everything from 7 on is
    // the name with its ending.
    expect(await look(data.video.url.slice(7, 18))).toContain(data.video.url.slice(7))
    expect(await look('a0123456789')).toBe('QZOutputJson={"msg":"vid status wrong"};')
  })

  test('they go with their account, but for those that others show', async () => {
    const [gone, friend] = [server.person(), server.person()]
    const picture = async (token: string) => {
      const upfile = new File([png], 'a.png')
      return (await send('/upload2', { upfile, token })).data.url
    }
    // The same bytes four times still make four files, since each upload gets a name of its own.
    const [own, shared, named, foreign] = [
      await picture(gone.token),
      await picture(gone.token),
      await picture(gone.token),
      await picture(friend.token),
    ]
    const write = (token: string, content: string) =>
      server.call('/7/cms/news/put', { token, title: '一', content })
    await write(gone.token, `<img src="${own}">`)
    await write(friend.token, `<img src="${shared}">`)
    // Only the bare id is mentioned here, without folder or ending. JSON writes the line break as
    // a backslash and an n, so a letter stands right before the id, and a search that wants a word
    // to begin there would miss it.
    await write(friend.token, JSON.stringify({ text: `\n${named.slice(7, 18)}` }))
    // A picture kept as text was more than a pattern could hold, and the next start failed over it.
    await write(friend.token, 'a'.repeat(14_000_000))
    await server.call('/kestweb/user/delete', { token: gone.token })
    const status = async (url: string) => (await server.app.request(url)).status
    // The file may go some time after the account's deletion is answered, so its address is asked
    // until it gives 404.
    await vi.waitFor(async () => expect(await status(own)).toBe(404), { timeout: 10_000 })
    // Four were stored and only `own` goes. Counting the folder shows that the file itself is
    // gone, not just its row.
    expect(await readdir(join(server.dataDir, 'files'))).toHaveLength(3)
    expect([await status(shared), await status(named), await status(foreign)]).toEqual([
      200, 200, 200,
    ])
  })
  test('many accounts that go at once cost two looks through what others wrote', async () => {
    const first = removeOrphanFiles(server)
    await Promise.resolve()
    const later = Array.from({ length: 20 }, () => removeOrphanFiles(server))
    // A set tells promises apart by identity: two means that the twenty later calls share one
    // promise, and that it isn't the first one, whose look had already been asked for.
    expect(new Set([first, ...later]).size).toBe(2)
    await Promise.all(later)
  })
})
