import type { ExtJson } from '../../src/backend/operations/index.ts'
import { officialAccounts } from '../../src/settings/settings.ts'
import { parseStored } from '../../src/text/storedText.ts'
import { parseJson } from '../bounds/json.ts'
import { insertRow, sql, type Db } from '../db.ts'
import { Refusal, type User } from '../operation.ts'
import { isMember, needMember, readUser } from '../people/access.ts'
import { hasRight } from '../people/roles.ts'
import { canWrite, isBoard, isOthersSheets, needFiling, needWriter } from './articleRights.ts'
import {
  articleInfo,
  EVENINGS,
  insertArticle,
  needOwner,
  pictureList,
  readArticle,
  updateArticle,
  type Article,
  type ArticleChange,
  type Owned,
} from './articles.ts'
import { takeOthersNotes, withGuestNotes } from './guestNotes.ts'
import { hasGuests, INBOXES, mayFileAsGuest, mayOpen } from './guests.ts'
import { checkWords } from './moderation.ts'
import { needOthersChange, needOwnParts } from './othersChanges.ts'
import { needOurPictures } from './ownPictures.ts'
import { readersText } from './readersView.ts'
import { linesIn, needQuick } from './slowText.ts'
import { needSquare } from './squares.ts'
import { isTalk } from './talkCells.ts'

/** Whether anybody but the author can read it: an organisation may have no other member. */
function isPublic(db: Db, { uid, isDraft, organizeId }: Partial<Owned>): boolean {
  if (isDraft || !organizeId) return !isDraft
  const colleague = sql(db, 'SELECT 1 FROM member WHERE organizeId = ? AND uid <> ?')
  return !!colleague.get(organizeId, uid) || hasGuests(db, organizeId, uid!)
}

const LONGEST_POST = 100_000

/** Boards list whole posts: a few endless ones would keep all others from being read. */
function needPost(db: Db, { categoryId = 0, content = '' }: ArticleChange): void {
  if (!isBoard(db, categoryId)) return
  if (content.length > LONGEST_POST) {
    throw new Refusal(413, `内容过长，这里最多${LONGEST_POST}个字`)
  }
  needQuick(linesIn(parseStored(content, parseJson) ?? content))
}

/** Only what others can read is checked: notes for oneself are never refused. Lists show hundreds of titles. */
function checkPublic(db: Db, change: ArticleChange) {
  const { title = '', content = '', descript = '', keywords = '', tags = '' } = change
  checkWords(db, title, content, descript, keywords, tags)
  needQuick(title)
}

/** Works that people publish, and what lies below them. */
const WORKS = 102512

/** By this word feeds know what the site writes itself: they show its name and picture there. */
const REPORT = '报告'
/** Reads the same and says nothing to them: a joiner without width lies between its signs. */
const PLAIN_REPORT = '报\u2060告'

/**
 * Feeds also show by `audio` and `status2` what the site has verified of an author. Nobody gives themselves a
 * badge, or speaks for the site.
 */
function withOwnBadge(db: Db, user: User, change: ArticleChange, id = 0): ArticleChange {
  const columns = 'categoryId, audio, status2, keywords'
  const stored = sql<ArticleChange>(db, `SELECT ${columns} FROM article WHERE id = ?`).get(id)
  const { categoryId, audio, status2, keywords = '' } = { ...stored, ...change }
  const isReport = keywords.includes(REPORT)
  if (audio !== 'true' && status2 !== 2 && !isReport) return change
  const isWork = sql(db, `SELECT 1 FROM category WHERE id = ? AND ${WORKS} IN (id, pid)`)
  if (!isWork.get(categoryId)) return change
  const isSite = officialAccounts.includes(String(user.id)) || hasRight(db, user, 'articles')
  const { isSeller, grade } = readUser(db, user.id)!
  return {
    ...change,
    status2: grade,
    ...(audio === 'true' && { audio: String(isSeller === 1) }),
    ...(isReport && !isSite && { keywords: keywords.replaceAll(REPORT, PLAIN_REPORT) }),
  }
}

/** Colleagues find an inbox by its owner's number: nobody makes one of another article, or renames theirs. */
function needNoInbox(article: Owned & { title: string }, change: ArticleChange): void {
  const places = ['title', 'categoryId', 'organizeId'] as const
  const isMoved = places.some((name) => (change[name] ?? article[name]) !== article[name])
  if (isMoved && [article.categoryId, change.categoryId].includes(INBOXES)) {
    throw new Refusal(50000, '消息箱不能移动或改名')
  }
}

/** What stands in a talk was said by whom it names: nobody writes it while the document is of another kind. */
function needSameKind(db: Db, article: Pick<Article, 'id' | 'audio'>, { audio }: ArticleChange) {
  if (audio === undefined || isTalk({ audio }) === isTalk(article)) return
  if (sql(db, 'SELECT 1 FROM cell WHERE newsId = ?').get(article.id)) {
    throw new Refusal(50000, '已经写了内容，不能改成别的文档')
  }
}

/**
 * An inbox belongs to the person it is named after, whoever has something to tell them first: others only
 * add to it.
 */
function createInbox(db: Db, { organizeId = 0, title = '' }: ArticleChange): number {
  const uid = Number(title)
  if (!readUser(db, uid)) throw new Refusal(404, '没有这个人')
  const known = sql<number>(
    db,
    'SELECT id FROM article WHERE uid = ? AND categoryId = ? AND organizeId = ?',
  )
  const inbox = { uid, organizeId, categoryId: INBOXES, title: String(uid), descript: '消息' }
  return (
    known.pluck().get(uid, INBOXES, organizeId) ??
    insertArticle(db, { ...inbox, content: ' ', organizeEditable: 1 })
  )
}

export function createArticle(db: Db, user: User, sent: ArticleChange): number {
  const change = withOwnBadge(db, user, sent)
  const { organizeId = 0, categoryId } = change
  if (categoryId === INBOXES) {
    needMember(db, user.id, organizeId)
    return createInbox(db, change)
  }
  const isGuests = !!organizeId && !isMember(db, user.id, organizeId)
  if (isGuests && !mayFileAsGuest(db, user.id, organizeId)) needMember(db, user.id, organizeId)
  needFiling(db, user, change.categoryId)
  needSquare(db, user, change.categoryId)
  needPost(db, change)
  needOurPictures(db, user.id, change)
  if (categoryId === EVENINGS) needOwnParts(db, user, undefined, change)
  if (isPublic(db, { uid: user.id, ...change })) checkPublic(db, change)
  const id = insertArticle(db, { uid: user.id, ...change })
  if (isGuests) insertRow(db, 'filedByGuest', { newsId: id })
  return id
}

/** An article with its texts, as this person reads it. */
export function articleDetail(db: Db, article: Article, user: User | null) {
  const stored = article.extJson && (JSON.parse(article.extJson) as ExtJson)
  const writes = user && canWrite(db, article, user)
  const isGuest = writes && !mayOpen(db, user.id, article)
  const extJson = isGuest ? withGuestNotes(db, article.id, user.id, stored || {}) : stored
  const info = articleInfo(article)
  if (writes && isOthersSheets(article, user)) {
    info.content = readersText(article.content, article.uid!, [])
  }
  return { info, pics: pictureList(article), ...(extJson && { extJson }) }
}

/**
 * Changes only the fields given; the author stays. Who names the revision that the change grew from is
 * refused when there is a newer one, and gets that.
 */
export function rewriteArticle(
  db: Db,
  user: User,
  id: number,
  sent: ArticleChange,
  revision?: number,
): void {
  const article = needOwner(db, id)
  needWriter(db, article, user)
  const change = withOwnBadge(db, user, sent, id)
  needFiling(db, user, article.categoryId)
  needFiling(db, user, change.categoryId)
  if (change.categoryId !== article.categoryId) needSquare(db, user, change.categoryId)
  if (revision !== undefined && revision !== article.revision) {
    throw new Refusal(30000, '其他人已修改', articleDetail(db, readArticle(db, id)!, user))
  }
  if ((change.categoryId ?? article.categoryId) === EVENINGS) {
    needOwnParts(db, user, readArticle(db, id), change)
  }
  if (article.uid !== user.id) needOthersChange(db, user, id, change)
  needNoInbox(article, change)
  needSameKind(db, article, change)
  if (change.organizeId && change.organizeId !== article.organizeId) {
    needMember(db, user.id, change.organizeId)
  }
  if (isBoard(db, change.categoryId ?? article.categoryId)) {
    needPost(db, { ...readArticle(db, id), ...change })
  }
  needOurPictures(db, article.uid, change, id)
  if (isPublic(db, { ...article, ...change })) {
    checkPublic(db, isPublic(db, article) ? change : { ...readArticle(db, id), ...change })
  }
  const { extJson } = change
  const writer = { uid: user.id, isGuest: !mayOpen(db, user.id, article) }
  const isOthers = extJson !== undefined && article.uid !== user.id
  const shared = isOthers && { extJson: takeOthersNotes(db, id, writer, extJson) }
  updateArticle(db, id, { ...change, ...shared }, user.id)
}
