import { sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { needQuick } from './slowText.ts'

/** The banned words in a text. */
export const bannedWords = (db: Db, text: string): string[] =>
  sql<string>(db, 'SELECT word FROM bannedWord WHERE instr(?, word) > 0 ORDER BY word')
    .pluck()
    .all(text)

/** Refuses texts that hold banned words and names the words, so that the app can show them. */
export function checkWords(db: Db, ...texts: string[]): void {
  const words = bannedWords(db, texts.join('\n'))
  if (words.length) throw new Refusal(40001, '内容含有违法违规内容', words)
}

/** The same for plain words that others' phones list. */
export function checkListed(db: Db, ...texts: string[]): void {
  checkWords(db, ...texts)
  needQuick(texts.join('\n'))
}
