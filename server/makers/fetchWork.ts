import { lookup } from 'node:dns/promises'
import { get as getPlain, type IncomingMessage } from 'node:http'
import { get as getSecure } from 'node:https'
import { BlockList } from 'node:net'

const inside = new BlockList()
const nets = [
  '0.0.0.0/8',
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.168.0.0/16',
  '::/127',
  'fc00::/7',
  'fe80::/10',
]
for (const net of nets) {
  const [start, bits] = net.split('/') as [string, string]
  inside.addSubnet(start, Number(bits), start.includes(':') ? 'ipv6' : 'ipv4')
}

async function findHost({ hostname }: URL) {
  const found = await lookup(hostname.replace(/^\[|\]$/g, ''))
  return { ...found, isInside: inside.check(found.address, found.family === 6 ? 'ipv6' : 'ipv4') }
}

const MOST_HOPS = 5

/**
 * Opens an address that a service has named. An outside service can't name what only this server reaches: it would
 * become public as somebody's work. The host is looked up once, so that the one that was checked is the one asked.
 */
export async function openWork(
  address: string,
  service: string,
  signal: AbortSignal,
  hops = MOST_HOPS,
): Promise<IncomingMessage> {
  const url = new URL(address)
  const host = await findHost(url)
  const isOurs = url.href.startsWith(`${process.env.PUBLIC_URL}/files/`) // sent back as it was given
  if (host.isInside && !isOurs && !(await findHost(new URL(service))).isInside) {
    throw new Error(`a work lies where only this server reaches it: ${url.host}`)
  }
  const get = url.protocol === 'https:' ? getSecure : getPlain
  const answer = await new Promise<IncomingMessage>((done, fail) => {
    const found = (_: string, { all }: { all?: boolean }, tell: (...found: unknown[]) => void) =>
      all ? tell(null, [host]) : tell(null, host.address, host.family)
    get(url, { signal, lookup: found as never }, done).on('error', fail)
  })
  const { statusCode = 0, headers } = answer
  if (statusCode === 200) return answer
  answer.destroy()
  if (statusCode < 300 || statusCode > 399 || !headers.location || !hops) {
    throw new Error(`a work can't be fetched: HTTP ${statusCode}`)
  }
  return openWork(new URL(headers.location, url).href, service, signal, hops - 1)
}
