import { parseField } from '../../src/sheets/core/fields.ts'
import { isOthersText, writerOf } from '../../src/sheets/core/writers.ts'

/** Documents that friends write together, each in cells of their own. */
export const isTalk = ({ audio }: { audio: string }) => audio.startsWith('coflow,')

/**
 * The version that a talk's new cell begins with. The first one is nobody's, as in templates: what somebody has
 * typed or pasted there is theirs at once.
 */
export function firstVersion(content: string): 1 | 2 {
  const record = parseField({ k: '', version: 2, uidLast: 'somebody', content })
  return record && isOthersText(record, '') ? 2 : 1
}

interface StoredCell {
  k: string
  version: number
  uidLast: number
  content: string
}

/**
 * What `uid` writes over a cell of a talk, with the names of its writers as they are true. Undefined when it
 * takes away somebody else's words: others move and colour them. Only the talk's author deletes cells: with a
 * title goes the whole table.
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
  if (known?.content.isuse === true && next?.isuse !== true && !isAuthor) return undefined
  const isStanding = known && known.content.isuse !== false
  if (isStanding && !isSame && isOthersText(known, String(uid))) return undefined
  if (!next) return written
  const writer = isSame ? writerOf(known) : String(uid)
  return JSON.stringify({
    ...next,
    writer: writer === String(uid) ? undefined : writer,
    authors: isSame ? known.content.authors : undefined,
  })
}
