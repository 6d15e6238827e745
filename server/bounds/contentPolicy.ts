import type { MiddlewareHandler } from 'hono'
import { overseas, services, videoPlayerHost } from '../../src/settings/settings.ts'

const called = [...services, ...(overseas.proxy ? [`https://*.${overseas.proxy}`] : [])]

const policy = [
  "default-src 'self'",
  `connect-src 'self' data: blob: ${called.join(' ')}`,
  // People paste pictures from anywhere; sheets, boards and editors set styles of their own.
  'img-src * data: blob:',
  'media-src * data: blob:',
  "font-src 'self' data:",
  "style-src 'self' 'unsafe-inline'",
  `frame-src 'self' ${videoPlayerHost && `https://${videoPlayerHost}`}`,
  "object-src 'none'",
  "base-uri 'self'",
  "form-action 'self'",
  "frame-ancestors 'self'",
]

/** What pages of this server may load, and who may frame them. What a service says for itself stays. */
export function protectPages(): MiddlewareHandler {
  const headers = {
    'Content-Security-Policy':
      process.env.CONTENT_POLICY || policy.map((one) => one.trim()).join('; '),
    'X-Content-Type-Options': 'nosniff',
    'X-Frame-Options': 'SAMEORIGIN',
  }
  return async (c, next) => {
    await next()
    for (const [name, value] of Object.entries(headers)) {
      if (!c.res.headers.has(name)) c.header(name, value)
    }
  }
}
