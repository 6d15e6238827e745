import type { Hono } from 'hono'
import type { Server } from '../app.ts'

/** The services beside the operation table; each has a file of its own. */
export function mountServices(_app: Hono, _server: Server): void {}
