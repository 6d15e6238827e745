import type { Hono } from 'hono'
import { addressOf } from '../bounds/origin.ts'
import type { Server } from '../db.ts'
import { drawPictureCode } from '../people/codes.ts'

/** The picture whose letters somebody types before a code is sent to a phone. */
export function mountPictureCode(app: Hono, { db }: Server): void {
  app.get('/:tenant/verification/pic/get', (c) => {
    const key = (c.req.query('key') ?? '').slice(0, 64)
    c.header('Content-Type', 'image/svg+xml')
    c.header('Cache-Control', 'no-store')
    return c.body(drawPictureCode(db, key, addressOf(c)))
  })
}
