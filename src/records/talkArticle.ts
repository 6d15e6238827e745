import { isOk, type ApiResponse } from '@/backend/answers'
import type { Article, Id } from '@/backend/operations'
import { shortHash } from '@/text/ids'
import { newRecord, type NewRecord } from './newRecord'
import { isInBin, restored } from './recordActions'
import { onItsWay, rewrite, type Change } from './rewrite'

/** Where a conversation is stored, and what its article may hold if nobody else went on with it. */
export interface TalkPlace {
  /** 0 until it has an article. */
  id: Id
  /** Marks of the text that was read or stored here last, and of all that went without an answer since. */
  known: string[]
}

export const textMark = (text: string) => `${text.length.toString(36)}.${shortHash(text)}`

const GONE = 404

/**
 * Writes a conversation into its article, or into a new one of the author's own: at first, and when the
 * article went on elsewhere or is gone. `place` follows. `first` is what only a new article gets. What
 * another phone has stored already, as `isSame` tells, stays as it is. With `isWanted`, it leaves the recycle bin.
 */
export async function writeTalk(
  place: TalkPlace,
  form: Change & { content: string },
  first: NewRecord & { once?: string },
  {
    isSame = () => false,
    isWanted,
  }: { isSame?: (stored: string) => boolean; isWanted?: boolean } = {},
): Promise<ApiResponse<Partial<Article>>> {
  const mark = textMark(form.content)
  if (place.id) {
    const { known } = place
    // Its answer may be lost: the text counts as stored from now on.
    place.known = [...new Set([...known, mark])]
    let isForeign = false
    let own = mark
    const answer = await rewrite(place.id, ({ info }) => {
      const stored = textMark(info.content)
      const isKnown = [...known, mark].includes(stored)
      own = !isKnown && isSame(info.content) ? stored : mark
      isForeign = !isKnown && own === mark
      const wasDeleted = isWanted && isInBin(info)
      return isKnown ? { ...form, ...(wasDeleted && restored(info)) } : undefined
    })
    if (!isForeign && answer.code !== GONE) {
      if (isOk(answer)) place.known = [own]
      return answer as ApiResponse<Partial<Article>>
    }
  }
  // A copy of a conversation that went on elsewhere is another article than its first.
  const once = place.id && first.once ? `${first.once}-${mark}` : first.once
  const answer = await onItsWay(newRecord('author', { ...first, ...form, ...(once && { once }) }))
  if (isOk(answer)) Object.assign(place, { id: answer.data.id, known: [mark] })
  return answer
}
