import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'

/** This server's address as the caller reached it. Behind a proxy `PUBLIC_URL` says it. */
export function originOf(c: Context): string {
  return process.env.PUBLIC_URL?.replace(/\/+$/, '') || new URL(c.req.url).origin
}

/** Whether the caller sits at this very machine. */
export function isLocalRequest(c: Context): boolean {
  // What a proxy on this machine hands on comes from elsewhere.
  if (c.req.header('x-forwarded-for') ?? c.req.header('forwarded')) return false
  // Without a socket the call comes from this very process.
  if (!(c.env as { incoming?: unknown } | undefined)?.incoming) return true
  const address = getConnInfo(c).remote.address ?? ''
  return address === '::1' || address.replace('::ffff:', '').startsWith('127.')
}
