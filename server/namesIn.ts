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

/** The articles that a text leads to: its links, and the documents of its cells and steps. Undefined for too many. */
export function namesIn(text: string, most = Infinity): number[] | undefined {
  const ids = new Set(Array.from(text.matchAll(fields), ([, id]) => Number(id)))
  const given = new Set<string>()
  for (const [, query = ''] of text.matchAll(links)) {
    for (const part of query.split(and)) {
      const id = named.exec(part)?.[1]
      if (id) given.add(id)
    }
    if (given.size > most) return undefined
  }
  for (const id of given) ids.add(plainId(id))
  ids.delete(0)
  return ids.size > most ? undefined : [...ids]
}

/** The ids in a field that holds nothing else. */
export const idsIn = (field: string) =>
  Array.from(field.matchAll(/\d{7,15}/g), ([id]) => Number(id))

/** A cell that was deleted stays stored, with all that stood in it. */
export const isGone = (cell: string) => /"isuse":\s?false/.test(cell)
