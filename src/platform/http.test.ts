/*
 * Runs `http` and `fetchAnswer` against a real local server that all the cases share. By default
 * it echoes method, path, content type and body as JSON, so a case can compare what was really
 * sent. A few special paths stay silent, break off, answer slowly or send something that isn't
 * JSON.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { fetchAnswer, http } from './http'

let server: Server
let url: string

beforeAll(async () => {
  server = createServer((request, response) => {
    let body = ''
    request.on('data', (piece) => (body += piece))
    request.on('end', () => {
      const path = request.url ?? ''
      if (path === '/never') return
      if (path === '/broken') return request.socket.destroy()
      // The headers and the first byte leave at once, the end 400 ms later, so a time-out can
      // strike between them.
      if (path === '/slow') {
        response.write('a')
        return setTimeout(() => response.end('b'), 400)
      }
      if (path === '/text') return response.writeHead(500).end('not {json')
      const type = request.headers['content-type'] ?? ''
      response.end(JSON.stringify({ method: request.method, path, type, body }))
    })
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  // Port 0 lets the system pick a free port, which is known only once the server listens.
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => {
  // Connections still open would otherwise keep the server from closing.
  server.closeAllConnections()
  server.close()
})

describe('http', () => {
  it.each([
    [{}, { method: 'GET', path: '/a?b=1', type: '', body: '' }],
    [
      { method: 'GET' as const, form: { c: '天&', d: undefined } },
      { method: 'GET', path: '/a?b=1&c=%E5%A4%A9%26', type: '', body: '' },
    ],
    [
      { form: { text: 'a+b &', none: undefined, empty: null, yes: true } },
      {
        method: 'POST',
        path: '/a?b=1',
        type: 'application/x-www-form-urlencoded;charset=UTF-8',
        body: 'text=a%2Bb+%26&empty=&yes=true',
      },
    ],
    [
      { json: { a: [1] } },
      { method: 'POST', path: '/a?b=1', type: 'application/json', body: '{"a":[1]}' },
    ],
  ])('sends %j', async (options, seen) => {
    // The address already has a query, so GET fields join it with `&`; a POST leaves it alone.
    // Undefined fields vanish, while null is sent as an empty value.
    expect((await http(`${url}/a?b=1`, options)).data).toEqual(seen)
  })

  it('gives the body whatever the status, as text when it is not JSON', async () => {
    expect(await http(`${url}/text`)).toMatchObject({ status: 500, data: 'not {json' })
  })

  it('rejects only when nobody answers, and says why', async () => {
    const stop = new AbortController()
    const stopped = http(`${url}/never`, { signal: stop.signal })
    stop.abort()
    await expect(stopped).rejects.toMatchObject({ reason: 'aborted' })
    await expect(http(`${url}/never`, { timeout: 30 })).rejects.toMatchObject({ reason: 'timeout' })
    // The headers arrive in time here, but `http` reads the whole body under the same time-out.
    await expect(http(`${url}/slow`, { timeout: 30 })).rejects.toMatchObject({ reason: 'timeout' })
    await expect(http(`${url}/broken`)).rejects.toMatchObject({ reason: 'no answer' })
  })

  it('lets a stream take longer than the time-out', async () => {
    // 200 ms is less than the 400 ms the body takes: the time-out ends once the response itself is
    // handed over.
    const response = await fetchAnswer(`${url}/slow`, { timeout: 200 })
    expect(await response.text()).toBe('ab')
  })
})
