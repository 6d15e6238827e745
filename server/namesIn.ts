import { parseJson } from './json.ts'
import { AesTools } from '../src/text/scramble.ts'

const quote = String.raw`\\{0,9}(?:"|(?:&|\\u0026)quot;)`
/** Cells say `lsid`, steps, items and petals `id`. Texts may lie in texts, or have gone through an editor. */
const fields = new RegExp(
  String.raw`${quote}(?:ls)?id${quote}\s{0,9}:\s{0,9}(?:${quote})?(\d{7,15})(?!\d)`,
  'g',
)
const links = /pages\/[\w/-]{0,80}\?([^\s"'<>]{0,2000})/g
const and = /\\{0,9}u0026(?:amp;)?|&(?:amp;)?|＆/g
const named = /^(?:id|gameId|thinkID)=(\w{7,40})\\*$/

/** Links to some kinds of documents have scrambled ids. */
function plainId(given: string): number {
  const plain = /^\d+$/.test(given) ? given : AesTools.decrypt(given, 'Aes64')
  return /^\d{7,15}$/.test(plain) ? Number(plain) : 0
}

/** Signs as no phone writes them, but each reads them, and writes them out plainly the next time. */
const jsonSign = /\\u00((?!26|3c|3e|7c)[2-7][\da-f])/gi
const htmlSign =
  /(?:&|\\u0026)(?:amp;)*(?:#0*(\d{1,3})(?!\d);?|#x0*([\da-f]{1,2})(?![\da-f]);?|(sol|quest|equals|lowbar);)/gi
const signs: Record<string, string> = { sol: '/', quest: '?', equals: '=', lowbar: '_' }
/** More than any text from elsewhere has. */
const MOST_SIGNS = 100_000

function hasMany(text: string, sign: RegExp): boolean {
  let count = 0
  for (const _ of text.matchAll(sign)) if (++count > MOST_SIGNS) return true
  return false
}

const plainly = (text: string) =>
  text
    .replace(jsonSign, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)))
    .replace(htmlSign, (_, decimal: string, hex: string, name: string) =>
      name
        ? signs[name.toLowerCase()]!
        : String.fromCharCode(decimal ? Number(decimal) : Number.parseInt(hex, 16)),
    )
    .replaceAll('&quot;', '"')
    .replaceAll('\\', '')

const isOdd = /\\\/|\s:|:\s|:[\d.]+e|id(?:\\{0,9}"|&quot;):\[/i
const plainFields = /"(?:ls)?id"\s*:[\s"[]*([\d.]+(?:e[+-]?\d+)?)/gi

/** The articles that a text leads to: its links, and the documents of its cells and steps. Undefined for too many. */
export function namesIn(text: string, most = Infinity): number[] | undefined {
  const ids = new Set(Array.from(text.matchAll(fields), ([, id]) => Number(id)))
  const texts = [text]
  if ([isOdd, jsonSign, htmlSign].some((odd) => text.search(odd) >= 0)) {
    if ([jsonSign, htmlSign].some((sign) => hasMany(text, sign))) return undefined
    const plain = plainly(text)
    texts.push(plain)
    for (const [, id] of plain.matchAll(plainFields)) {
      if (/^\d{7,15}$/.test(String(Number(id)))) ids.add(Number(id))
    }
  }
  const given = new Set<string>()
  for (const one of texts) {
    for (const [, query = ''] of one.matchAll(links)) {
      for (const part of query.split(and)) {
        const id = named.exec(part)?.[1]
        if (id) given.add(id)
      }
      if (given.size > most) return undefined
    }
  }
  for (const id of given) ids.add(plainId(id))
  ids.delete(0)
  return ids.size > most ? undefined : [...ids]
}

/** The ids in a field that holds nothing else. */
export const idsIn = (field: string) =>
  Array.from(field.matchAll(/\d{7,15}/g), ([id]) => Number(id))

/** A cell that was deleted stays stored, with all that stood in it. */
export function isGone(cell: string): boolean {
  // Most cells stand, and reading their JSON would cost more than this look.
  if (!/"isuse":\s?false/.test(cell)) return false
  try {
    return (parseJson(cell) as { isuse?: unknown } | null)?.isuse === false
  } catch {
    return false
  }
}
