import type { Token } from 'parse5'
import { isElsewhere } from '../../src/settings/settings.ts'
import { sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import type { ArticleChange } from './articles.ts'
import { eachTag, eachText } from './storedTexts.ts'

// A picture from elsewhere can be one that stops every phone that sees it: lists show faces and covers to
// everybody at once, and the shop looks at what its buyers send. The app only ever names what was uploaded.

const HERE = 'http://here.invalid'

/** Whether an address leads to this server, or one that the app was built with. */
const isOurs = (address: string) =>
  [HERE, process.env.PUBLIC_URL ?? HERE].some((here) => !isElsewhere(address, here))

type Addresses = readonly (string | undefined)[]

/** Refuses pictures from elsewhere. Some lie there since long ago: those that are `known` keep nobody from writing. */
export function needOurs(written: Addresses, known: Addresses): void {
  const stays = new Set(known)
  if (!written.every((one = '') => stays.has(one) || isOurs(one))) {
    throw new Refusal(400, '请上传图片')
  }
}

const faceOf = (db: Db, uid: number | null) =>
  sql<string>(db, 'SELECT avatarUrl FROM user WHERE id = ?').pluck().get(uid)

/** Pictures that lists show to everybody. `income` is the author's face in a post, and a summary in other works. */
function listedPictures(db: Db, article: ArticleChange): string[] {
  const { categoryId, pic = '', video = '', income = '', pics = '[]' } = article
  const place = sql<{ isPublic: 0 | 1; isBoard: 0 | 1 }>(
    db,
    'SELECT isPublic, isBoard FROM category WHERE id = ?',
  ).get(categoryId)
  if (!place?.isPublic && !place?.isBoard) return []
  return [pic, video, ...(JSON.parse(pics) as string[]), place.isBoard ? income : '']
}

export function needOurPictures(db: Db, uid: number | null, change: ArticleChange, id = 0): void {
  const shown = 'categoryId, pic, video, income, pics'
  const stored = sql<ArticleChange>(db, `SELECT ${shown} FROM article WHERE id = ?`).get(id)
  const known = [faceOf(db, uid), ...(stored ? listedPictures(db, stored) : [])]
  needOurs(listedPictures(db, { ...stored, ...change }), known)
}

const media = new Set(['img', 'image', 'video', 'audio', 'source'])

/** How the pictures of a text that lie elsewhere are written there; undefined for a text that can't be read. */
function foreignPictures(stored: string): Set<string> | undefined {
  const found = new Set<string>()
  const note = ({ tagName, attrs }: Token.TagToken) => {
    for (const { name, value } of media.has(tagName) ? attrs : []) {
      if (['src', 'poster'].includes(name) && !isOurs(value)) {
        found.add(`${name}="${value.replaceAll('&', '&amp;')}"`)
      }
    }
    return true
  }
  const isRead = eachText(
    stored,
    (text) => !/<(?:im|vid|aud|sou)/i.test(text) || eachTag(text, note),
  )
  return isRead ? found : undefined
}

/**
 * A document shows its pictures at once, so others put none from elsewhere into it: its author's phone might never
 * open it again. What stands there they move and copy, and what they took away they bring back. `before` is the
 * text that they write over.
 */
export function needKnownPictures(db: Db, newsId: number, written: string, before = ''): void {
  if (written === before || !/src|poster|&|\\u/i.test(written)) return // most texts
  const foreign = foreignPictures(written)
  // The address may stand there as words only, so what looks like it is read.
  const likely = sql<string>(
    db,
    `SELECT content FROM cell WHERE newsId = @newsId AND instr(content, @inJson) > 0
     UNION ALL SELECT before FROM cell WHERE newsId = @newsId AND instr(before, @inJson) > 0
     UNION ALL SELECT content FROM articleText
       WHERE newsId = @newsId AND (instr(content, @inJson) > 0 OR instr(content, @picture) > 0) LIMIT 10`,
  ).pluck()
  const isKnown = (picture: string) => {
    const inJson = JSON.stringify(picture).slice(1, -1)
    const texts = [before, ...likely.all({ newsId, picture, inJson })]
    return texts.some((text) => foreignPictures(text)?.has(picture))
  }
  const isOdd = !foreign && !!foreignPictures(before)
  if (isOdd || ![...(foreign ?? [])].every(isKnown)) {
    throw new Refusal(413, '网上的图片请先保存，再上传到这里')
  }
}

/** The faces that a record names: a spiral shows who did what. */
function facesIn(stored: string): string[] {
  const faces: string[] = []
  eachText(stored, (text, field) => field !== 'avatarUrl' || !!faces.push(text))
  return faces
}

/** Whoever writes along brings their own face, and no other picture from elsewhere. */
export function needKnownFaces(db: Db, uid: number, written: string, before: string): void {
  needOurs(facesIn(written), [faceOf(db, uid), ...facesIn(before)])
}
