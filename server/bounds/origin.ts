import { isIPv4 } from 'node:net'
import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'

/** This server's address as the caller reached it. Behind a proxy `PUBLIC_URL` says it. */
export function originOf(c: Context): string {
  return process.env.PUBLIC_URL?.replace(/\/+$/, '') || new URL(c.req.url).origin
}

/** Anybody can have a name that begins so. */
const isLoopback = (address: string) =>
  address === '::1' || (isIPv4(address) && address.startsWith('127.'))
/** Speaks for others: a proxy on this machine, or the one that `PROXY_ADDRESS` names. */
export const isProxy = (address: string) =>
  isLoopback(address) || address === process.env.PROXY_ADDRESS

/** The address that limits count by. Only a proxy is believed when it names its caller, which comes last. */
export function callerOf(socket: string, forwarded = ''): string {
  const near = socket.replace('::ffff:', '')
  const address = (isProxy(near) && forwarded.split(',').at(-1)!.trim()) || near
  if (!address.includes(':') || isLoopback(address)) return address
  // Whoever has one address of the sixth version has a whole net of them.
  return [...address.split('::')[0]!.split(':'), 0, 0, 0, 0].slice(0, 4).join(':')
}

/** Where the socket of a call comes from; without one the call comes from this very process. */
const socketOf = (c: Context) =>
  (c.env as { incoming?: unknown } | undefined)?.incoming
    ? (getConnInfo(c).remote.address ?? '')
    : '127.0.0.1'

export const addressOf = (c: Context) => callerOf(socketOf(c), c.req.header('x-forwarded-for'))

/** Whether the caller sits at this very machine. */
export function isLocalRequest(c: Context): boolean {
  // What a proxy on this machine hands on comes from elsewhere.
  if (c.req.header('x-forwarded-for') ?? c.req.header('forwarded')) return false
  // A foreign page can give its own name this machine's address, and would read the answer.
  const { hostname } = new URL(c.req.url)
  const isOwnName = hostname === 'localhost' || isLoopback(hostname.replace(/^\[|\]$/g, ''))
  return isOwnName && isLoopback(socketOf(c).replace('::ffff:', ''))
}
