import { connect, type AddressInfo } from 'node:net'
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import { expect, test, vi } from 'vitest'
import { inTurn } from './limits.ts'
import { addressOf } from './origin.ts'
import { watchAnswers } from './unsent.ts'

test('who takes no answers gets no more of them, until the first are dropped', async () => {
  const long = 'a'.repeat(45_000_000)
  let dropped = 0
  const droppedBefore: number[] = []
  const app = new Hono().use(watchAnswers(500)).get('/', (c) =>
    inTurn(addressOf(c), () => {
      droppedBefore.push(dropped)
      return c.text(long)
    }),
  )
  const server = serve({ fetch: app.fetch, port: 0 })
  await vi.waitFor(() => expect(server.address()).toBeTruthy())
  const { port } = server.address() as AddressInfo
  const sockets = Array.from({ length: 4 }, () => {
    const socket = connect(port, '127.0.0.1').pause()
    socket.write('GET / HTTP/1.1\r\nHost: a\r\nX-Forwarded-For: 203.0.113.9\r\n\r\n')
    return socket
  })
  server.on('connection', (socket) => socket.on('close', () => (dropped += 1)))
  await vi.waitFor(() => expect(droppedBefore).toHaveLength(4), 20_000)
  expect(droppedBefore.slice(0, 3)).toEqual([0, 0, 0])
  expect(droppedBefore[3]).toBeGreaterThan(0)
  for (const socket of sockets) socket.destroy()
  server.close()
})
