import { setImmediate as pause } from 'node:timers/promises'
import { modeIds } from '../../src/settings/catalogue.ts'
import { withoutPrivate } from '../../src/text/privateText.ts'
import { inBin } from '../articles/guests.ts'
import { isGone } from '../articles/namesIn.ts'
import { eachText } from '../articles/storedTexts.ts'
import { sql, type Db } from '../db.ts'
import { pageText } from '../people/editors.ts'

// The words that people think with, for those who look after the site. Only what anybody may read is read,
// and nothing is written.

const FUNCTION_WORDS = 54
/** Documents of one answer, and the characters that are cut for it: some seconds of work. */
const MOST_DOCUMENTS = 10_000
const MOST_TEXT = 3_000_000
/** Characters of the words that documents bring with them. */
const MOST_OWN = 30_000_000
/** A cutter of words takes forever over a text without an end. */
const runs = /\p{Script=Han}{2,60}/gu
const cutter = new Intl.Segmenter('zh', { granularity: 'word' })

/** By "|": content words, and function words. */
export interface Words {
  tags: string
  income: string
}

/** What people read in a stored text. */
function textsIn(stored: string): string[] {
  const texts: string[] = []
  eachText(stored, (text) => !!texts.push(withoutPrivate(text).replace(/<[^<>]*>/g, ' ')))
  return texts
}

export function cutWords(stored: string[], functionWords: ReadonlySet<string>): Words {
  const found = new Set<string>()
  for (const [run] of stored.flatMap(textsIn).join('\n').matchAll(runs)) {
    for (const { segment } of cutter.segment(run)) if (segment.length > 1) found.add(segment)
  }
  const words = [...found]
  return {
    tags: words.filter((word) => !functionWords.has(word)).join('|'),
    income: words.filter((word) => functionWords.has(word)).join('|'),
  }
}

/** The words of the documents of these days, newest first. Some bring their own; all others are cut. */
export async function wordsOf(db: Db, from: string, to: string): Promise<Words[]> {
  const functionWords = new Set(pageText(db, FUNCTION_WORDS).split(/\s+/))
  // Read one by one: strangers' tags can be long, too.
  const ids = sql<number>(
    db,
    `SELECT id FROM article
     WHERE isDraft = 0 AND organizeId = 0 AND uid IS NOT NULL AND dateAdd >= ? AND dateAdd < ?
       AND audio LIKE '%,%,%,%' AND NOT ${inBin()}
       AND categoryId NOT IN (SELECT id FROM category WHERE isBoard = 1)
     ORDER BY dateAdd DESC LIMIT ${MOST_DOCUMENTS}`,
  ).pluck()
  const headOf = sql<Words & { title: string; audio: string }>(
    db,
    'SELECT title, audio, tags, income FROM article WHERE id = ?',
  )
  const textOf = sql<string>(db, 'SELECT content FROM articleText WHERE newsId = ?').pluck()
  const cellsOf = sql<string>(db, 'SELECT content FROM cell WHERE newsId = ?').pluck()

  const words: Words[] = []
  let left = MOST_TEXT
  let leftOwn = MOST_OWN
  for (const id of ids.all(from, to)) {
    const head = headOf.get(id)
    if (!head) continue // deleted meanwhile
    const { title, audio, tags, income } = head
    if ((tags || income) && audio.split(',')[1] === String(modeIds.crowd)) {
      const size = tags.length + income.length
      if (size > leftOwn) continue
      leftOwn -= size
      words.push({ tags, income })
      continue
    }
    const cells = cellsOf.all(id).filter((cell) => !isGone(cell))
    const texts = [title, textOf.get(id) ?? '', ...cells]
    const size = texts.reduce((sum, text) => sum + text.length, 0)
    if (size > left) continue
    left -= size
    words.push(cutWords(texts, functionWords))
    await pause() // others are answered meanwhile
  }
  return words
}
