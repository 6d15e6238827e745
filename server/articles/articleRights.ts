import { AesTools } from '../../src/text/scramble.ts'
import { sql, type Db } from '../db.ts'
import { Refusal, type User } from '../operation.ts'
import { pageText } from '../people/editors.ts'
import { hasRight } from '../people/roles.ts'
import type { Article, Owned } from './articles.ts'
import {
  INBOXES,
  isInBin,
  mayOpen,
  mayOpenAsGuest,
  mayWriteAsGuest,
  notePlantedReader,
} from './guests.ts'

/** Page that lists who looks after the boards, with commas or lines between their ids. */
const BOARD_ADMINS = 1028

export const isBoardAdmin = (db: Db, user: User | null): boolean =>
  !!user && pageText(db, BOARD_ADMINS).split(/\D+/).includes(String(user.id))

/** Where people write to the makers. */
export const isBoard = (db: Db, categoryId: number) =>
  sql<number>(db, 'SELECT isBoard FROM category WHERE id = ?').pluck().get(categoryId) === 1

/** Some categories hold what the site vouches for: only its administration writes there. */
function mayFile(db: Db, user: User, categoryId: number): boolean {
  const official = sql<number>(db, 'SELECT isOfficial FROM category WHERE id = ?').pluck()
  return !official.get(categoryId) || hasRight(db, user, 'articles')
}

export function needFiling(db: Db, user: User, categoryId = 0): void {
  if (!mayFile(db, user, categoryId)) throw new Refusal(50000, '这里的内容只能由管理员填写')
}

/** Whoever sent somebody an application with this article as a case lets them read it. */
function isShownCase(db: Db, { id, uid }: Owned, user: User): boolean {
  const shown = sql(
    db,
    `SELECT 1 FROM shownCase CROSS JOIN entry ON entry.id = entryId
     WHERE link IN (?, ?) AND uid = ? AND remark = ?`,
  )
  // Some kinds of documents have scrambled ids in their links.
  return !!shown.get(String(id), AesTools.encrypt(id, 'Aes64'), uid, String(user.id))
}

/**
 * Drafts are for their author, an organisation's articles for its members and guests, posts for the makers.
 */
function hides(db: Db, article: Owned, user: User | null): Refusal | undefined {
  if (user && article.uid === user.id) return undefined
  const isClosed = article.isDraft || isInBin(article) || article.categoryId === INBOXES
  if (isClosed) return new Refusal(50000, '该内容未公开')
  if (article.organizeId) {
    const isLetIn =
      user && (mayOpen(db, user.id, article) || mayOpenAsGuest(db, user.id, article.id))
    if (!isLetIn && !(user && isShownCase(db, article, user))) {
      return new Refusal(10000, '没有查看权限')
    }
  }
  const isForMakers = isBoard(db, article.categoryId) && !isBoardAdmin(db, user)
  return isForMakers ? new Refusal(50000, '该内容未公开') : undefined
}

export const canRead = (db: Db, article: Owned, user: User | null) => !hides(db, article, user)

export function needReader(db: Db, article: Owned, user: User | null): void {
  const refusal = hides(db, article, user)
  if (refusal) throw refusal
  if (user) notePlantedReader(db, user.id, article.id)
}

/** The author writes, and members and guests where the article lets them. */
export function canWrite(db: Db, article: Owned, user: User | null): boolean {
  if (!user) return false
  if (article.uid === user.id) return true
  const { isDraft, organizeId, organizeEditable, categoryId } = article
  const isShared = organizeEditable && organizeId && !isDraft && !isInBin(article)
  if (!isShared || categoryId === INBOXES) return false
  return mayOpen(db, user.id, article) || mayWriteAsGuest(db, user.id, article.id)
}

/** Whether somebody gets `readersView` of an article: the site's own are for all as they are. */
export const onlyReads = (db: Db, article: Owned, user: User | null) =>
  article.uid !== null && !canWrite(db, article, user)

/** Sheets and diagrams that lie whole in their article's text. The app lets only their author write there. */
export const hasWholeSheets = ({ audio }: Pick<Article, 'audio'>) =>
  /^(?:zuhe|liushui|quanjing|tucao|energy|sanliang|hetu)\d*,/.test(audio)

/** Others need no private words there, also where the organisation may write. */
export const isOthersSheets = (article: Pick<Article, 'uid' | 'audio'>, user: User | null) =>
  article.uid !== null && article.uid !== user?.id && hasWholeSheets(article)

export function needWriter(db: Db, article: Owned, user: User | null): void {
  if (!canWrite(db, article, user)) throw new Refusal(50000, '没有修改权限')
  notePlantedReader(db, user!.id, article.id) // a refused write is told what stands there
}
