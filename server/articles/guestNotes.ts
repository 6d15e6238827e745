import type { ExtJson } from '../../src/backend/operations/index.ts'
import { sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { needKnownPictures } from './ownPictures.ts'
import { needDrawable } from './slowText.ts'

// A document's free record holds what helps its people to write: their talk with the AI, what that wrote for
// them, and where earlier states lie. A guest who writes there has their own, and neither side sees the other's.

const noteKeys = ['messages', 'aiWriteData', 'saveTempStamps']

/** The notes of a free record, or all but them. */
const part = (extJson: ExtJson, areNotes: boolean): ExtJson =>
  Object.fromEntries(Object.entries(extJson).filter(([key]) => noteKeys.includes(key) === areNotes))

/** A free record for those who only read. */
export const withoutNotes = (extJson: ExtJson) => part(extJson, false)

const parse = (json = '') => JSON.parse(json || '{}') as ExtJson

/** A free record as a guest reads it. */
export function withGuestNotes(db: Db, newsId: number, uid: number, extJson: ExtJson): ExtJson {
  const own = sql<string>(db, 'SELECT content FROM guestNotes WHERE newsId = ? AND uid = ?')
  return { ...withoutNotes(extJson), ...parse(own.pluck().get(newsId, uid)) }
}

/**
 * What only a document's author writes: its way of thinking, with another one it could stay closed to them, and
 * their own texts beside the sheets.
 */
const authorsKeys = [
  'modeData',
  'modeDataTuopu',
  'UsingToolsFlag',
  'modeDescriptions',
  'studyCon',
  'biaoti',
  'liushui',
  'AIliushui',
  'expressText',
  'aiExpressText',
]

/** Every phone draws the rest when the document opens. */
const LONGEST_OF_OTHERS = 200_000
const sizeOfRest = (extJson: ExtJson) => JSON.stringify(withoutNotes(extJson)).length

/** What is stored of a free record that somebody else than its author writes; a guest's notes are kept apart. */
export function takeOthersNotes(
  db: Db,
  newsId: number,
  { uid, isGuest }: { uid: number; isGuest: boolean },
  written: string,
): string {
  const extJson = parse(written)
  if (isGuest) {
    const keep = sql(db, 'REPLACE INTO guestNotes (newsId, uid, content) VALUES (?, ?, ?)')
    keep.run(newsId, uid, JSON.stringify(part(extJson, true)))
  }
  const query = sql<string>(db, 'SELECT extJson FROM articleText WHERE newsId = ?').pluck()
  const stored = parse(query.get(newsId))
  for (const key of isGuest ? [...authorsKeys, ...noteKeys] : authorsKeys) {
    if (key in stored) extJson[key] = stored[key]
    else delete extJson[key]
  }
  if (sizeOfRest(extJson) > Math.max(LONGEST_OF_OTHERS, sizeOfRest(stored))) {
    throw new Refusal(413, `内容过长，这里最多${LONGEST_OF_OTHERS}个字`)
  }
  const text = JSON.stringify(extJson)
  const before = JSON.stringify(stored)
  needDrawable(text, before)
  // A talk with the AI shows tags as the words that they are.
  needKnownPictures(db, newsId, JSON.stringify({ ...extJson, messages: undefined }), before)
  // No phone can make a text of such an object: it would close the panel that shows one.
  if (text.includes('"toString":')) throw new Refusal(400, '参数格式不正确：postJsonString')
  return text
}
