import { parseField } from '../src/sheets/core/fields.ts'
import { isOthersText, writerOf } from '../src/sheets/core/writers.ts'

/** Documents that friends write together, each in cells of their own. */
export const isTalk = ({ audio }: { audio: string }) => audio.startsWith('coflow,')

interface StoredCell {
  k: string
  version: number
  uidLast: number
  content: string
}

/**
 * What `uid` writes over a cell of a talk, with the names of its writers as they are true. Undefined when it
 * takes away somebody else's words: others move and colour them, and only the talk's author deletes them.
 */
export function withWriter(
  written: string,
  stored: StoredCell | undefined,
  uid: number,
  isAuthor: boolean,
): string | undefined {
  const next = parseField({ k: '', content: written })?.content
  const known = stored && parseField(stored)
  const isSame = !!known && (next?.data ?? '') === (known.content.data ?? '')
  if (known && known.content.isuse !== false && isOthersText(known, String(uid))) {
    if (!isSame || (next?.isuse === false && !isAuthor)) return undefined
  }
  if (!next) return written
  const writer = isSame ? writerOf(known) : String(uid)
  return JSON.stringify({
    ...next,
    writer: writer === String(uid) ? undefined : writer,
    authors: isSame ? known.content.authors : undefined,
  })
}
