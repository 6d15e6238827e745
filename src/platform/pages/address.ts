import { decodePart } from '@/text/query'

export type Query = Record<string, string>
export type QueryInput = Record<string, string | number | boolean | undefined>

/** Where an address leads: the path without a leading slash, and the values of its query. */
export interface Place {
  path: string
  query: Query
}

/** Reads "/pages/area/name?a=1". Values are decoded once; a plus sign stays a plus sign. */
export function parseAddress(address: string): Place {
  const [whole = ''] = address.split('#')
  const cut = whole.indexOf('?')
  const path = (cut < 0 ? whole : whole.slice(0, cut)).replace(/^\/+|\/+$/g, '')
  const query: Query = {}
  for (const pair of cut < 0 ? [] : whole.slice(cut + 1).split('&')) {
    if (!pair) continue
    const equals = pair.indexOf('=')
    const name = decodePart(equals < 0 ? pair : pair.slice(0, equals))
    Object.defineProperty(query, name, {
      value: equals < 0 ? '' : decodePart(pair.slice(equals + 1)),
      configurable: true,
      enumerable: true,
      writable: true,
    })
  }
  return { path, query }
}

function queryText(query: QueryInput): string {
  return Object.entries(query)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&')
}

/** The full address of a page, with a leading slash. A query inside `path` stays as written. */
export function buildAddress(path: string, query: QueryInput = {}): string {
  const base = `/${path.replace(/^\/+/, '')}`
  const more = queryText(query)
  if (!more) return base
  return base + (base.includes('?') ? '&' : '?') + more
}

/** The address in what somebody pasted: phones copy links together with a title or an invitation. */
export function addressIn(text: string): string {
  const typed = text.trim().replaceAll('&amp;', '&')
  return /(?:^|[^\w=/&?%])(https?:\/\/[^\s"<>，。；！、“”（）【】]+)/i.exec(typed)?.[1] ?? typed
}

export type Target = { page: string } | { url: string }

/**
 * Decides what an address that came from data may do: pages of this app open in the app, http(s)
 * outside of it, everything else (scripts, files, other schemes, foreign paths) is nothing.
 */
export function resolveTarget(
  address: string,
  origin: string,
  isPage: (path: string) => boolean,
): Target | undefined {
  const text = address.trim()
  if (/^\/?pages\//.test(text)) {
    return isPage(parseAddress(text).path) ? { page: buildAddress(text) } : undefined
  }
  // People type "www.example.com" and leave the rest out.
  const isBare = /^([\w-]+\.)+[a-z]{2,}(?=[/?#:]|$)/i.test(text)
  if (!isBare && !/^https?:\/\//i.test(text)) return undefined
  let url: URL
  try {
    url = new URL(isBare ? `https://${text}` : text)
  } catch {
    return undefined
  }
  const inside = url.pathname + url.search
  if (url.origin === origin && isPage(parseAddress(inside).path)) return { page: inside }
  return { url: url.href }
}
