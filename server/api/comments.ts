import { needOwner, needReader } from '../articles.ts'
import { localTime, sql, type Db } from '../db.ts'
import { checkWords } from '../moderation.ts'
import { ok, Refusal, type Operations } from '../operation.ts'
import { listRows } from '../paging.ts'

interface CommentRow {
  id: number
  newsId: number
  pid: number
  uid: number
  content: string
  dateAdd: string
  nick: string
  avatarUrl: string
}

function recount(db: Db, newsId: number) {
  sql(
    db,
    `INSERT INTO articleCount (newsId, commentNumber)
     SELECT ?, count(*) FROM comment WHERE newsId = ?
     ON CONFLICT DO UPDATE SET commentNumber = excluded.commentNumber`,
  ).run(newsId, newsId)
}

/** Comments on articles; who may read an article may comment on it. */
export const commentOperations: Operations = {
  '/comment/list'(call) {
    const article = needOwner(call.db, call.form.number('refId'))
    needReader(call.db, article, call.user)
    return listRows<CommentRow>(
      call,
      {
        columns: 'comment.*, nick, avatarUrl',
        from: 'comment JOIN user ON user.id = uid WHERE newsId = ?',
        values: [article.id],
        order: 'comment.id',
        size: 10000,
      },
      ({ newsId, nick, avatarUrl, ...comment }) => ({
        ...comment,
        refId: newsId,
        commentUserInfo: { nick, avatarUrl },
      }),
    )
  },

  '/comment/add'({ db, form, needUser }) {
    const user = needUser()
    const content = form.text('content')
    if (!content.trim()) throw new Refusal(400, '请输入内容')
    return db.transaction(() => {
      const article = needOwner(db, form.number('refId'))
      needReader(db, article, user)
      checkWords(db, content)
      const { lastInsertRowid } = sql(
        db,
        'INSERT INTO comment (newsId, pid, uid, content, dateAdd) VALUES (?, ?, ?, ?, ?)',
      ).run(article.id, form.number('pid'), user.id, content, localTime())
      recount(db, article.id)
      return ok({ id: Number(lastInsertRowid) })
    })()
  },

  '/comment/del'({ db, form, needUser }) {
    const user = needUser()
    return db.transaction(() => {
      const comment = sql<{ uid: number; newsId: number }>(
        db,
        'SELECT uid, newsId FROM comment WHERE id = ?',
      ).get(form.number('id'))
      if (!comment) throw new Refusal(404, '评论不存在或已删除')
      if (comment.uid !== user.id && !user.isAdmin) throw new Refusal(10000, '只能删除自己的评论')
      sql(db, 'DELETE FROM comment WHERE id = ?').run(form.number('id'))
      recount(db, comment.newsId)
      return ok()
    })()
  },
}
