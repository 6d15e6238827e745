import { isOk } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { readEvening } from '@/games/evening'
import { readRecord, saveTopic } from '@/games/evenings'
import { emptyTopic } from '@/games/turns'
import { oneByOne } from '@/text/oneByOne'

/** The play of an energy game that a document was made for. */
export function playOf(keywords: string): string | undefined {
  const [, play] = keywords.split(',')
  return keywords.includes('大富翁') && play ? play : undefined
}

/**
 * Hands the first title of a play's document on to the play, whose first turn it names. Silent, as the
 * game asks for a topic itself when there is none.
 */
export const saveThirdTitle = (title: string, id: Id): Promise<void> =>
  oneByOne(`play|${id}|title`, async () => {
    const topic = title.replace(/[\r\n]/g, '')
    const read = await readRecord(id)
    if (!topic || !isOk(read)) return
    const play = readEvening(read.data.info)
    if (!play.turns.length) await saveTopic(play, { ...emptyTopic(), topic })
  })
