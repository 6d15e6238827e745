import type { MiddlewareHandler } from 'hono'
import { env, overseas, videoPlayerHost } from '../src/settings/settings.ts'

/** Every service that the app was built to call. */
export const services = Object.entries(env)
  .filter(([name, value]) => name.startsWith('VITE_') && value && URL.canParse(value))
  .map(([, value]) => new URL(value!).origin)
if (overseas.proxy) services.push(`https://*.${overseas.proxy}`)

const policy = [
  "default-src 'self'",
  `connect-src 'self' data: blob: ${services.join(' ')}`,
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
