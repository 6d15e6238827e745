import { randomBytes } from 'node:crypto'
import { homeGroup } from '../../src/settings/deployment.ts'
import { insertRow, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { isMember } from '../people/access.ts'

// Who may open whose documents. An author and the members of an organisation open theirs themselves. Whoever
// came by a link is a guest: of the document that the link's key was made for, and of what that leads to.

/** Messages to one person, which nobody comes to by a link. */
export const INBOXES = 199310
const BIN = '回收-站'

interface Placed {
  uid: number | null
  organizeId: number
}

/** Only its author sees an article that they threw away. */
export const isInBin = ({ signType, descript }: { signType: number; descript: string }) =>
  signType === 1 && descript.includes(BIN)
/** The same in a query. */
export const inBin = (article = 'article') =>
  `(${article}.signType = 1 AND instr(${article}.descript, '${BIN}') > 0)`

const isOpen = (article: string) => `(${article}.isDraft = 0 AND NOT ${inBin(article)})`

/** All users are in the home group: belonging to it opens nothing. */
export const mayOpen = (db: Db, uid: number, { uid: author, organizeId }: Placed): boolean =>
  author === uid || (organizeId > 0 && organizeId !== homeGroup.id && isMember(db, uid, organizeId))
/** The same in a query. */
const opens = (uid: string, article: string) =>
  `(${uid} = ${article}.uid OR ${article}.organizeId <> ${homeGroup.id} AND EXISTS
    (SELECT 1 FROM member WHERE member.organizeId = ${article}.organizeId AND member.uid = ${uid}))`

/** Who is no member any more gets in by none of the links that the organisation's documents had until then. */
const isSinceRemoval = `articleKey.time > ifnull((SELECT time FROM removedMember
  WHERE organizeId = article.organizeId AND organizeId <> ${homeGroup.id} AND removedMember.uid = :uid), -1)`

/** As long as whoever a key was made for may open the document, and it is open at all. */
const isGood = `${isOpen('article')} AND ${opens('articleKey.uid', 'article')}`

/**
 * The documents that lead to those of `way`. A name counts while whoever wrote it may open what it names. An album
 * lies in no organisation: what it names does, in its author's own. Names without end hold nobody: `most` are read.
 */
const hostsOf = (way: string, most: number) => `
  SELECT DISTINCT host.id, name.writes AND host.organizeEditable AND host.organizeId > 0 AS writes
  FROM (SELECT id, writes, newsId, uid, gone FROM ${way}
      CROSS JOIN articleName ON named = id AND uid > 0 LIMIT ${most}) AS name
    CROSS JOIN article AS named ON named.id = name.id
    CROSS JOIN article AS host ON host.id = name.newsId
  WHERE (gone IS NULL OR :cut) AND named.categoryId <> ${INBOXES} AND ${isOpen('named')} AND ${isOpen('host')}
    AND (host.organizeId = named.organizeId OR host.organizeId = 0 AND named.organizeId IN
      (SELECT id FROM organisation WHERE adminUid = host.uid AND name = CAST(host.uid AS TEXT)))
    AND ${opens('name.uid', 'named')}`

/** Whoever has left an organisation lets nobody into what others wrote there, also where their own leads to it. */
const belongs = (uid: string, article: string) =>
  `(${article}.organizeId = ${homeGroup.id} OR ${opens(uid, article)})`

/** From a document back to those that lead to it, at most two steps. */
const asGuest = `
  WITH itself AS (SELECT id, organizeEditable AND organizeId > 0 AS writes FROM article WHERE id = :id),
    near AS MATERIALIZED (${hostsOf('itself', 10_000)}),
    far AS (${hostsOf('near', 50_000)}),
    way AS (SELECT * FROM itself UNION ALL SELECT * FROM near UNION ALL SELECT * FROM far)
  SELECT way.writes, joinKey FROM way
    JOIN article AS wanted ON wanted.id = :id
    JOIN article ON article.id = way.id
    JOIN articleKey ON articleKey.newsId = way.id AND joinKey IN
      (SELECT joinKey FROM guest WHERE uid = :uid AND newsId = way.id UNION ALL SELECT '${homeGroup.joinKey}')
  WHERE ${isGood} AND ${isSinceRemoval} AND ${belongs('articleKey.uid', 'wanted')} ORDER BY way.writes DESC LIMIT 1`

/** What a guest may do in a document, and the key they came by; undefined for who is none. */
const guestOf = (db: Db, uid: number, id: number, cut: 0 | 1 = 0) =>
  sql<{ writes: 0 | 1; joinKey: string }>(db, asGuest).get({ id, uid, cut })

export const mayOpenAsGuest = (db: Db, uid: number, id: number) => !!guestOf(db, uid, id)
export const mayWriteAsGuest = (db: Db, uid: number, id: number) => !!guestOf(db, uid, id)?.writes
/** Also while guests have cut out the name that let them in, and not put it back yet. */
export const knowsAsGuest = (db: Db, uid: number, id: number) => !!guestOf(db, uid, id, 1)

/** Whether somebody may have copied a document's name from a person who couldn't open it: they have read it there. */
export const isPlanted = (db: Db, uid: number, named: number, isNew: boolean): boolean =>
  !!sql(
    db,
    `SELECT 1 FROM plantedReader CROSS JOIN plantedName USING (newsId)
     WHERE uid = ? AND named = ? AND isAhead <= ?`,
  ).get(uid, named, isNew ? 0 : 1)

/** Notes who reads a text with guessed numbers: it may be gone when they put into their own what they copied. */
export function notePlantedReader(db: Db, uid: number, newsId: number): void {
  const isPlantedIn = sql(db, 'SELECT 1 FROM plantedName WHERE newsId = ? LIMIT 1')
  if (!isPlantedIn.get(newsId)) return
  sql(db, 'INSERT OR IGNORE INTO plantedReader (uid, newsId) VALUES (?, ?)').run(uid, newsId)
}

/**
 * Who may write in a document adds steps, petals and turns to it: they lie in the same organisation. Only its
 * members let others in so far.
 */
export const mayFileAsGuest = (db: Db, uid: number, organizeId: number): boolean =>
  !!sql(
    db,
    `SELECT 1 FROM guest JOIN articleKey USING (joinKey, newsId) JOIN article ON article.id = newsId
     WHERE guest.uid = :uid AND article.organizeId = :organizeId AND organizeEditable AND ${isGood}
       AND ${isSinceRemoval}
       AND articleKey.uid IN (SELECT uid FROM member WHERE organizeId = :organizeId)`,
  ).get({ uid, organizeId })

/** Whether a member of the organisation has let anybody else in. */
export const hasGuests = (db: Db, organizeId: number, uid: number): boolean =>
  !!sql(
    db,
    `SELECT 1 FROM member JOIN articleKey ON articleKey.uid = member.uid
       JOIN guest USING (joinKey, newsId) JOIN article ON article.id = newsId
     WHERE member.organizeId = ? AND article.organizeId IN (member.organizeId, 0) AND guest.uid <> ?`,
  ).get(organizeId, uid)

/**
 * The key that lets others open a document: each who may open it has their own, a guest hands on theirs. After
 * a member has gone it is another one, so that a link sent to them now opens again.
 */
export function articleKeyOf(db: Db, uid: number, article: Placed & { id: number }): string {
  const { id: newsId, organizeId } = article
  if (!mayOpen(db, uid, article)) {
    const guest = guestOf(db, uid, newsId)
    if (guest) return guest.joinKey
    throw new Refusal(10000, '没有查看权限')
  }
  const known = sql<string>(
    db,
    `SELECT joinKey FROM articleKey WHERE newsId = ? AND uid = ? AND time >
       ifnull((SELECT max(time) FROM removedMember WHERE organizeId = ? AND organizeId <> ${homeGroup.id}), -1)
     ORDER BY time LIMIT 1`,
  )
    .pluck()
    .get(newsId, uid, organizeId)
  if (known) return known
  const joinKey = randomBytes(12).toString('hex')
  insertRow(db, 'articleKey', { joinKey, newsId, uid, time: Date.now() })
  return joinKey
}

/** Makes somebody a guest of what the key opens; false when no document has that key. */
export function enterAsGuest(db: Db, uid: number, joinKey: string): boolean {
  const found = sql<Placed & { id: number }>(
    db,
    'SELECT id, article.uid, organizeId FROM articleKey JOIN article ON id = newsId WHERE joinKey = ?',
  ).all(joinKey)
  const enter = sql(db, 'INSERT OR IGNORE INTO guest (uid, newsId, joinKey) VALUES (?, ?, ?)')
  for (const article of found) {
    if (!mayOpen(db, uid, article)) enter.run(uid, article.id, joinKey)
  }
  return found.length > 0
}
