/*
 * Fills an account's calendar from evenings.json with a play article for each evening and an
 * article for each of its turns. The two refer to each other: a turn stores the play's id, so the
 * play is inserted first and updated with the turns' ids afterwards. Without a diary or a known
 * owner nothing is inserted.
 */
import { insertArticle, updateArticle } from '../articles/articles.ts'
import { localTime, sql, type Db } from '../db.ts'
import { accountOf } from './account.ts'
import type { Content } from './content.ts'

type Party = '主动方' | '被动方' | '第三方'

interface Turn {
  topic: string
  description?: string
  speakers?: Record<Party, string>
  /** For whom the AI speaks. */
  ai?: Party[]
  /**
   * Who speaks and what is said, kept in this order in the turn's content.
   */
  speeches?: [Party, string][]
}

/** An evening with one's energy. */
interface Evening {
  daysAgo: number
  colour: string
  circle: number
  /** The name of its picture. */
  mascot: string
  turns?: Turn[]
}

interface Diary {
  owner: string
  evenings: Evening[]
}

/** Where plays and their turns lie. */
const PLAYS = 181657
const TURNS = 181707
/**
 * The order counts: it decides which party goes into a turn's income, audio and video.
 */
const parties: Party[] = ['主动方', '被动方', '第三方']

/** Fills the calendar of a demo account: a record for each play, and one for each of its turns. */
export function loadEvenings(db: Db, content: Content): void {
  const diary = content.json<Diary | null>('evenings.json', null)
  const account = diary && accountOf(db, diary.owner)
  if (!account) return
  const { id: uid, organizeId } = account
  // Goes from the end of the list to its start, so the evening listed first is inserted last.
  for (const { daysAgo, colour, circle, mascot, turns = [] } of diary.evenings.toReversed()) {
    const dateAdd = localTime(new Date(Date.now() - daysAgo * 24 * 3600_000))
    const shared = { uid, organizeId, organizeEditable: 1, isDraft: 0, dateAdd, extJson: '' }
    const pic = `/static/energy/${mascot}.svg`
    const card = `/static/energy/${mascot}-card.svg`
    // Looks among the articles already stored, so those with pictures must be loaded before. An
    // unknown mascot is reported, yet its evening is still added with an empty author.
    const drawn = sql<{ title: string }>(db, 'SELECT title FROM article WHERE pic = ?').get(pic)
    if (!drawn) content.faults.push(`evenings.json: nobody is called "${mascot}"`)
    const play = insertArticle(db, {
      ...shared,
      categoryId: PLAYS,
      title: '大富翁游戏',
      content: ' ',
      income: colour,
      status2: circle,
      author: drawn?.title ?? '',
      pic,
      video: card,
      audio: '0',
      tags: '0',
      keywords: ',',
      descript: ' ',
    })
    const ids = turns.map(({ topic, description = ' ', speakers, ai = [], speeches = [] }) => {
      // A party called "Ann" for whom the AI speaks becomes "Ann|1"; one without a name or AI
      // becomes "|0".
      const [income, audio, video] = parties.map(
        (party) => `${speakers?.[party] ?? ''}|${ai.includes(party) ? 1 : 0}`,
      )
      return insertArticle(db, {
        ...shared,
        categoryId: TURNS,
        title: topic,
        descript: description,
        keywords: String(play),
        content: JSON.stringify(speeches.map(([role, content]) => ({ role, content }))),
        tags: colour,
        income,
        audio,
        video,
      })
    })
    // Ids and topics are joined in the same order. An evening without turns keeps the "," and " "
    // set above.
    if (ids.length) {
      updateArticle(db, play, {
        keywords: ids.join('|'),
        descript: turns.map(({ topic }) => topic).join('|'),
      })
    }
  }
}
