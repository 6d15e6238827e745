import type { Server as HttpServer } from 'node:http'
import { join, resolve } from 'node:path'
import { serve } from '@hono/node-server'
import { createApp } from './app.ts'
import { limitSockets } from './bounds/limits.ts'
import { removeOrphanFiles } from './bounds/orphanFiles.ts'
import { attachSockets } from './bounds/sockets.ts'
import { openDatabase } from './db.ts'
import { makers } from './makers/index.ts'
import { startJobs } from './makers/run.ts'
import { seed } from './seed/seed.ts'
import { endOrders } from './shop/orders.ts'

const port = Number(process.env.PORT ?? 8080)
const dataDir = resolve(process.env.DATA_DIR ?? './data')
const db = openDatabase(join(dataDir, 'moravel.db'))
await seed(db)

// Whoever begins to ask and doesn't go on is let go soon.
const serverOptions = { headersTimeout: 15_000, connectionsCheckingInterval: 5000 }
const { fetch } = createApp({ db, dataDir })
const http = serve({ fetch, port, serverOptions }, (address) => {
  // Port 0 means any free one: what is printed is the one it got.
  console.log(`Moravel: http://localhost:${address.port}`)
  console.log(`Codes sent by SMS and mail: http://localhost:${address.port}/outbox`)
  console.log(`After-sale cases of the shop: http://localhost:${address.port}/backoffice`)
})
http.on('error', (error: NodeJS.ErrnoException) => {
  const isTaken = error.code === 'EADDRINUSE'
  console.error(isTaken ? `Port ${port} is taken: set PORT to another one.` : error.message)
  process.exit(1)
})
limitSockets(http as HttpServer)
attachSockets(http as HttpServer, { db, dataDir })
startJobs({ db, dataDir }, makers)

// What fails while nobody waits for it, such as one job or one file, doesn't end the server for everybody.
process.on('unhandledRejection', (error) => console.error(error))
void removeOrphanFiles({ db, dataDir })
endOrders(db)
setInterval(() => endOrders(db), 60_000).unref()
