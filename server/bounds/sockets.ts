import type { Server as HttpServer } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import type { Server } from '../db.ts'
import { answerSocket } from '../services/relay.ts'
import { takePlace } from './limits.ts'
import { callerOf } from './origin.ts'

/** What answers a web socket, by its path. */
const services: Record<string, (server: Server, socket: WebSocket) => void> = {
  '/relay': (server, socket) => answerSocket(server, socket),
}

/** Opens the web sockets of all services on the port of the HTTP server. */
export function attachSockets(http: HttpServer, server: Server): void {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 1024 * 1024 })
  http.on('upgrade', (request, socket, head) => {
    const path = request.url?.split('?')[0] ?? ''
    const open = Object.hasOwn(services, path) ? services[path] : undefined
    const { remoteAddress = '' } = request.socket
    const caller = callerOf(remoteAddress, String(request.headers['x-forwarded-for'] ?? ''))
    if (open && takePlace(caller, socket))
      sockets.handleUpgrade(request, socket, head, (client) => open(server, client))
    else socket.destroy()
  })
}
