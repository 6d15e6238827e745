import { isOk, refusedWords, type ApiResponse } from '@/backend/answers'
import { keptCall } from '@/backend/keptCall'
import type { Article, Id } from '@/backend/operations'
import { getStorage, setStorage } from '@/platform/storage'
import type { NewRecord } from '@/records/newRecord'
import type { Change } from '@/records/rewrite'
import { writeTalk, type TalkPlace } from '@/records/talkArticle'
import { isSameTalk } from './flowSession'

/** A conversation as it goes to its article. */
export interface TalkRecord {
  place: TalkPlace
  form: Change & { content: string }
  /** What only a new article gets. */
  first: NewRecord
  /** Somebody has just said something in it: if it was deleted on another phone, it comes back. */
  isWanted?: boolean
}

/** What a save says beside the back end's answer. */
export interface Saved extends Partial<Article> {
  /** Words for which the conversation became private; its text is stored. */
  refused?: string[]
}

/** Where each conversation of this visit is stored: what waits on the phone may know an older place. */
const places = new Map<string, TalkPlace>()
const articleKey = (key: string) => `flowArticle-${key}`

async function send(
  id: Id,
  { place: last, form, first, isWanted }: TalkRecord,
): Promise<ApiResponse<Saved>> {
  const key = String(id)
  const place = places.get(key) ?? last
  places.set(key, place)
  const once = { ...first, ...(!last.id && { once: key }) }
  // The same answer may have come to two phones.
  const isSame = (stored: string) => isSameTalk(stored, form.content)
  let answer = await writeTalk(place, form, once, { isSame, isWanted })
  // What may not be published is still its author's.
  const refused = refusedWords(answer)
  if (refused.length) answer = await writeTalk(place, { ...form, isDraft: true }, once)
  if (!isOk(answer)) return answer
  // From now on it goes by its article's id.
  places.set(String(place.id), place)
  if (!/^\d+$/.test(key)) setStorage(articleKey(key), place.id)
  return { ...answer, data: { ...answer.data, id: Number(place.id), refused } }
}

/** What a save that begins now may find in the article: others under way count, too. */
export function newestPlace(key: string, last: TalkPlace): TalkPlace {
  const { id, known } = places.get(key) ?? last
  return { id, known: [...known] }
}

/** The article was just read: what is written next grew from that. */
export const learnPlace = (place: TalkPlace) => void places.set(String(place.id), { ...place })

/**
 * Stores a conversation under its name: the id of its article, or the name that the phone gave it before
 * there was one. Its words stay on the phone until the back end has them.
 */
export const saveTalk = keptCall<TalkRecord>('flow', send, { isWhole: true })

/** The article that a conversation has got since its page was opened; "" while it has none. */
export const articleOf = (key: string): Id | '' => getStorage<Id>(articleKey(key))
