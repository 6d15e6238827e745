import { sql, type Db } from './db.ts'
import { Refusal } from './operation.ts'

/** Refuses texts that hold banned words and names the words, so that the app can show them. */
export function checkWords(db: Db, ...texts: string[]): void {
  const words = sql<{ word: string }>(
    db,
    'SELECT word FROM bannedWord WHERE instr(?, word) > 0 ORDER BY word',
  ).all(texts.join('\n'))
  if (words.length) {
    throw new Refusal(
      40001,
      '内容含有违法违规内容',
      words.map(({ word }) => word),
    )
  }
}
