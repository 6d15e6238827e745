import type { Id } from '@/backend/operations'
import { handRests } from '@/platform/dialogs/handRests'
import { keptText } from '@/session/keptText'
import { oneByOne } from '@/text/oneByOne'
import { offerCopy } from './settleConflict'

// Words that a document has no place for: another phone took their cell away, or a change was refused
// when its page had closed. They stay on this phone until their author has decided.

const wordsOf = (id: Id) => {
  const kept = keptText<string[]>('lost', id)
  return {
    read: () => kept.read() ?? [],
    write: (words: string[]) => (words.length ? kept.write(words) : kept.clear()),
  }
}

/** Offers the words to their author: at each opening all that wait, and new ones at once. */
export const offerLost = (id: Id, words = wordsOf(id).read()): Promise<void> =>
  oneByOne('conflict', async () => {
    const kept = wordsOf(id)
    for (const mine of words) {
      await handRests()
      const isWaiting = kept.read().includes(mine)
      if (!isWaiting || !(await offerCopy('有段文字没有存进文档', mine))) continue
      kept.write(kept.read().filter((one) => one !== mine))
    }
  })

/** They wait until their document opens; false when they do already. */
export function keepLost(id: Id, mine: string): boolean {
  const kept = wordsOf(id)
  const words = kept.read()
  // What was typed in several goes was refused as often.
  const isNew = !words.some((one) => one.startsWith(mine))
  if (isNew) kept.write([...words.filter((one) => !mine.startsWith(one)), mine])
  return isNew
}

export function rescueWords(id: Id, mine: string) {
  if (keepLost(id, mine)) void offerLost(id, [mine])
}
