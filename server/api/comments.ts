import { commentNotices } from '../../src/text/commentNotices.ts'
import { isAnonymous } from '../../src/text/commentText.ts'
import { needReader } from '../articles/articleRights.ts'
import { needOwner } from '../articles/articles.ts'
import { checkListed } from '../articles/moderation.ts'
import { countRows, pageOf, readRows } from '../bounds/paging.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Operations, type User } from '../operation.ts'
import { hasRight } from '../people/roles.ts'
import { keepWritingPace, sendMessage, sendUnknown } from './friends.ts'

interface CommentRow {
  id: number
  newsId: number
  /** 0, or the comment of the thread's first level that this one answers. */
  pid: number
  uid: number
  content: string
  once: string | null
  dateAdd: string
  nick: string
  avatarUrl: string
}

/** Comments of one page. */
const MOST_HEADS = 50
/** Replies that come with each comment, and bytes of them all; the newest ones when there are more. */
const MOST_REPLIES = 500
const MOST_BYTES = 300_000

const rows = 'SELECT comment.*, nick, avatarUrl FROM comment JOIN user ON user.id = uid'

/** What others get of an anonymous comment says nothing of its writer. */
function commentRecord(
  { newsId, nick, avatarUrl, once: _once, ...comment }: CommentRow,
  user: User | null,
) {
  const isHidden = isAnonymous(comment.content) && comment.uid !== user?.id
  return {
    ...comment,
    refId: newsId,
    ...(isHidden ? { uid: 0 } : { commentUserInfo: { nick, avatarUrl } }),
  }
}

function recount(db: Db, newsId: number) {
  sql(
    db,
    `INSERT INTO articleCount (newsId, commentNumber)
     SELECT ?, count(*) FROM comment WHERE newsId = ?
     ON CONFLICT DO UPDATE SET commentNumber = excluded.commentNumber`,
  ).run(newsId, newsId)
}

/** Before an account goes: what others answered there stays, each as a comment of its own. */
export function leaveAllComments(db: Db, uid: number): void {
  const own = 'SELECT id FROM comment WHERE uid = @uid'
  const articles = 'SELECT DISTINCT newsId FROM comment WHERE uid = @uid'
  const commented = sql<number>(db, articles).pluck().all({ uid })
  sql(db, `UPDATE comment SET pid = 0 WHERE newsId IN (${articles}) AND pid IN (${own})`).run({
    uid,
  })
  sql(db, 'DELETE FROM comment WHERE uid = @uid').run({ uid })
  for (const newsId of commented) recount(db, newsId)
}

type Commented = ReturnType<typeof needOwner>

type Answered = Pick<CommentRow, 'id' | 'pid' | 'uid' | 'content'>

/**
 * Whoever comments tells the others, and finds them among their friends. What would name somebody who stays
 * unknown comes from here.
 */
function notifyUnknown(
  db: Db,
  user: User,
  article: Commented,
  answered: Answered[],
  isHidden: boolean,
) {
  const hasOwnPage = /我的作品|报告|短视频/.test(article.keywords)
  const isPost = !!sql(db, 'SELECT 1 FROM category WHERE id = ? AND isBoard = 1').get(
    article.categoryId,
  )
  const { id, uid, title } = article
  const place = { id, uid: uid ?? 0, title: hasOwnPage || isPost ? undefined : title }
  const known = answered.map((one) => (isAnonymous(one.content) ? 0 : one.uid))
  const told = isHidden ? undefined : commentNotices(place, known)
  const all = commentNotices(
    place,
    answered.map((one) => one.uid),
  )
  for (const [to, notice] of all) {
    if (to === user.id || told?.has(to)) continue
    // An anonymous comment's notice names nobody: it comes from the reader's own side.
    if (isHidden) sendMessage(db, to, to, notice.join('|'))
    else sendUnknown(db, user.id, to, notice.join('|'))
  }
}

/** Comments on articles; who may read an article may comment on it. */
export const commentOperations: Operations = {
  /** A page of the newest comments, each followed by its replies in the order they came. */
  '/comment/list'({ db, form, user }) {
    const article = needOwner(db, form.number('refId'))
    needReader(db, article, user)
    const { limit, offset } = pageOf(form, 20, MOST_HEADS)
    const heads = readRows(
      sql<CommentRow>(db, `${rows} WHERE newsId = ? AND pid = 0 ORDER BY id DESC LIMIT ? OFFSET ?`),
      article.id,
      limit,
      offset,
    )
    if (!heads.length) return nothing('暂无回复')
    const replies = sql<CommentRow>(
      db,
      `WITH newest AS (SELECT id, sum(octet_length(content)) OVER (ORDER BY id DESC) AS words
         FROM comment WHERE newsId = ? AND pid = ? ORDER BY id DESC LIMIT ${MOST_REPLIES})
       ${rows} WHERE comment.id IN (SELECT id FROM newest WHERE words <= ${MOST_BYTES})
       ORDER BY comment.id`,
    )
    const result = heads.flatMap((head) => [head, ...readRows(replies, article.id, head.id)])
    const threads = countRows(db, 'comment WHERE newsId = ? AND pid = 0', [article.id])
    const total = sql<number>(db, 'SELECT commentNumber FROM articleCount WHERE newsId = ?')
    return ok({
      result: result.map((row) => commentRecord(row, user)),
      totalRow: total.pluck().get(article.id) ?? result.length,
      totalPage: Math.ceil(threads / limit),
    })
  },

  '/comment/add'({ db, form, needUser }) {
    const user = needUser()
    const content = form.text('content')
    if (!content.trim()) throw new Refusal(400, '请输入内容')
    const once = form.text('once') || null
    const known = sql<number>(db, 'SELECT id FROM comment WHERE uid = ? AND once = ?').pluck()
    const sent = once && known.get(user.id, once)
    if (sent) return ok({ id: sent })
    keepWritingPace(db, user.id)
    return db.transaction(() => {
      const article = needOwner(db, form.number('refId'))
      needReader(db, article, user)
      checkListed(db, content)
      const pid = form.number('pid')
      const read = sql<Answered>(
        db,
        'SELECT id, pid, uid, content FROM comment WHERE id = ? AND newsId = ?',
      )
      const answered = pid ? read.get(pid, article.id) : undefined
      if (pid && !answered) throw new Refusal(404, '这条评论已经删除')
      // Replies to replies lie beside them, under the comment that began it.
      const head = answered?.pid ? read.get(answered.pid, article.id) : answered
      const row = { newsId: article.id, pid: head?.id, uid: user.id, content, once }
      const id = insertRow(db, 'comment', { ...row, dateAdd: localTime() })
      recount(db, article.id)
      const before = [answered, head].filter((one) => one !== undefined)
      notifyUnknown(db, user, article, before, isAnonymous(content))
      return ok({ id })
    })()
  },

  '/comment/del'({ db, form, needUser }) {
    const user = needUser()
    return db.transaction(() => {
      const comment = sql<{ id: number; uid: number; newsId: number }>(
        db,
        'SELECT id, uid, newsId FROM comment WHERE id = ?',
      ).get(form.number('id'))
      if (!comment) throw new Refusal(404, '评论不存在或已删除')
      if (comment.uid !== user.id && !hasRight(db, user, 'articles')) {
        throw new Refusal(10000, '只能删除自己的评论')
      }
      sql(db, 'DELETE FROM comment WHERE newsId = ? AND (id = ? OR pid = ?)').run(
        comment.newsId,
        comment.id,
        comment.id,
      )
      recount(db, comment.newsId)
      return ok()
    })()
  },
}
