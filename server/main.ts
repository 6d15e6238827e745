import type { Server as HttpServer } from 'node:http'
import { join, resolve } from 'node:path'
import { serve } from '@hono/node-server'
import { createApp } from './app.ts'
import { openDatabase } from './db.ts'
import { seed } from './seed/seed.ts'
import { attachSockets } from './sockets.ts'

const port = Number(process.env.PORT ?? 8080)
const dataDir = resolve(process.env.DATA_DIR ?? './data')
const db = openDatabase(join(dataDir, 'moravel.db'))
await seed(db)

const http = serve({ fetch: createApp({ db, dataDir }).fetch, port }, (address) => {
  // Port 0 means any free one: what is printed is the one it got.
  console.log(`Moravel: http://localhost:${address.port}`)
  console.log(`Codes sent by SMS and mail: http://localhost:${address.port}/outbox`)
})
http.on('error', (error: NodeJS.ErrnoException) => {
  const isTaken = error.code === 'EADDRINUSE'
  console.error(isTaken ? `Port ${port} is taken: set PORT to another one.` : error.message)
  process.exit(1)
})
attachSockets(http as HttpServer, { db, dataDir })
