import { isOk } from '@/backend/answers'
import { isEvening, readEvening } from '@/games/evening'
import { saveTopic, typedTitle } from '@/games/evenings'
import { emptyTopic } from '@/games/turns'
import { readRecord } from '@/records/rewrite'
import { oneByOne } from '@/text/oneByOne'

/** The play of an energy game that a document was made for. */
export function playOf(keywords: string): string | undefined {
  const [, play] = keywords.split(',')
  return keywords.includes('大富翁') && play ? play : undefined
}

/** The topics that came from here: they go on growing with the title. */
const handed = new Map<string, string>()

/**
 * Hands the title of a play's document on to the play, whose first turn it names. Silent, as the game asks
 * for a topic itself when there is none.
 */
export const saveThirdTitle = (title: string, id: string): Promise<void> =>
  oneByOne(`play|${id}|title`, async () => {
    const topic = typedTitle(title.replace(/[\r\n]/g, ''))
    const read = await readRecord(id)
    if (!topic || !isOk(read) || !isEvening(read.data.info)) return
    const play = readEvening(read.data.info)
    const [first, ...others] = play.turns
    if (others.length || (first && first.topic !== handed.get(id))) return
    const { turn } = await saveTopic(play, { ...emptyTopic(), topic }, first?.id)
    if (turn) handed.set(id, topic)
  })
