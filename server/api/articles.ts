import type {
  Article as AppArticle,
  ArticleDetail,
  ArticleForm,
  ArticleQuery,
  Likes,
  WrittenArticle,
} from '../../src/backend/operations/index.ts'
import { homeGroup } from '../../src/settings/deployment.ts'
import {
  canRead,
  isBoardAdmin,
  isOthersSheets,
  needFiling,
  needReader,
  onlyReads,
} from '../articles/articleRights.ts'
import {
  articleInfo,
  articleOnce,
  changeOf,
  deleteArticle,
  insertArticle,
  needOwner,
  pictureList,
  readArticle,
  readOwner,
  textFields,
  updateArticle,
  type Article,
} from '../articles/articles.ts'
import { inBin } from '../articles/guests.ts'
import { hasNamed } from '../articles/names.ts'
import { hiddenWords, readersText, readersView, withoutLabel } from '../articles/readersView.ts'
import { articleDetail, createArticle, rewriteArticle } from '../articles/writeArticle.ts'
import { inPieces } from '../bounds/limits.ts'
import {
  allOf,
  countRows,
  listAnswer,
  listRows,
  LARGEST,
  pageOf,
  rowsThatFit,
  type Condition,
} from '../bounds/paging.ts'
import { localTime, sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Call, type Operations } from '../operation.ts'
import { readUser } from '../people/access.ts'
import { needRight } from '../people/roles.ts'

interface Counts {
  views: number
  commentNumber: number
  usefulNumber: number
}

const noCounts: Counts = { views: 0, commentNumber: 0, usefulNumber: 0 }

const counts =
  'ifnull(views, 0) AS views, ifnull(commentNumber, 0) AS commentNumber, ' +
  'ifnull(usefulNumber, 0) AS usefulNumber'

type Filter = keyof ArticleQuery
const equalTexts: readonly Filter[] = [
  'title',
  'descript',
  'keywords',
  'audio',
  'video',
  'income',
  'address',
]
const equalNumbers: readonly Filter[] = [
  'uid',
  'organizeId',
  'numberExt1',
  'numberExt2',
  'signType',
  'status2',
]

const orders = new Map([
  ['newer', 'dateAdd DESC, id DESC'],
  ['addedDown', 'dateAdd DESC, id DESC'],
  ['older', 'dateAdd, id'],
  ['addedUp', 'dateAdd, id'],
  ['updateDateDesc', 'dateUpdate DESC, id DESC'],
])
/** Pinned articles hold minus their pin time, so the latest pin comes first. */
const pinnedFirst = 'paixu, dateAdd DESC, id DESC'
/** Among everybody's works only the site pins any. */
const sitePinnedFirst = 'CASE WHEN uid IS NULL THEN paixu ELSE 0 END, dateAdd DESC, id DESC'

/** A category and all below it; 0 stands for none, not for the root of all. */
function categoryTree(db: Db, id: number): number[] {
  return sql<{ id: number }>(
    db,
    `WITH RECURSIVE tree (id) AS (
       VALUES (?) UNION SELECT category.id FROM category JOIN tree ON category.pid = tree.id AND pid > 0
     ) SELECT id FROM tree`,
  )
    .all(id)
    .map((row) => row.id)
}

/** What people write there is shorter; a square full of long ones would keep everybody waiting. */
const SEARCHED = 5000

/** The conditions of a list as SQL. An empty field is no condition, 0 is one. */
function conditionsOf({ db, form, user, tenant }: Call<Filter>) {
  const conditions: Condition[] = []
  const add = (...condition: Condition) => void conditions.push(condition)
  const given = (name: Filter) => form.text(name) !== ''
  // No article has -1 anywhere: what isn't a number finds nothing instead of everything.
  const number = (name: Filter) => form.number(name, -1)

  for (const name of equalTexts) if (given(name)) add(`${name} = ?`, form.text(name))
  for (const name of equalNumbers) if (given(name)) add(`${name} = ?`, number(name))
  if (given('isDraft')) add('isDraft = ?', form.flag('isDraft') ? 1 : 0)
  // Callers that send false want their documents whether members may edit them or not.
  if (form.flag('organizeEditable')) add('organizeEditable = 1')
  if (given('categoryId')) {
    const tree = categoryTree(db, number('categoryId'))
    if (tree.length === 1) add('categoryId = ?', tree[0])
    else add('categoryId IN (SELECT value FROM json_each(?))', JSON.stringify(tree))
  }
  if (tenant) add('categoryId IN (SELECT id FROM category WHERE tenant = ?)', tenant)
  if (form.flag('isRecommend')) add('isRecommend = 1')
  if (given('keywordsLike')) add('instr(keywords, ?) > 0', form.text('keywordsLike'))
  if (given('tagsLike')) {
    // Nobody finds colleagues' documents by the labels that `withoutLabel` keeps from them.
    add(
      `instr(tags, ?) > 0 AND
        (uid IS ? OR uid IS NULL OR organizeId = 0 OR organizeEditable OR audio NOT GLOB '[a-z]*,*')`,
      form.text('tagsLike'),
      user?.id ?? 0,
    )
  }
  if (given('titleLike')) add('instr(lower(title), lower(?)) > 0', form.text('titleLike'))
  if (given('k')) {
    add(
      `instr(lower(title || char(10) || substr(descript, 1, ${SEARCHED}) || char(10) ||
        substr(keywords, 1, ${SEARCHED})), lower(?)) > 0`,
      form.text('k').trim(),
    )
  }
  if (given('dateAddBegin')) add('dateAdd >= ?', form.text('dateAddBegin'))
  // The end is meant whole, a day as well as a minute: all its times sort before the "~".
  if (given('dateAddEnd')) add('dateAdd < ?', `${form.text('dateAddEnd')}~`)

  // A link opens what strangers wrote; lists show only what they published for everybody. All users are
  // in the home group, so its members are strangers too. What guests file opens where it is named: in a list
  // its members would take it for their own.
  const open = isBoardAdmin(db, user) ? '(isPublic = 1 OR isBoard = 1)' : 'isPublic = 1'
  const isListed = `(uid IS NULL OR
    categoryId IN (SELECT id FROM category WHERE ${open}) AND NOT ${inBin()})`
  if (!user) add(`isDraft = 0 AND organizeId = 0 AND ${isListed}`)
  else if (number('uid') !== user.id) {
    add(
      `(uid = ? OR isDraft = 0 AND (organizeId = 0 AND ${isListed} OR
        organizeId IN (SELECT organizeId FROM member WHERE uid = ?) AND NOT ${inBin()} AND
        NOT EXISTS (SELECT 1 FROM filedByGuest WHERE filedByGuest.newsId = article.id) AND
        (organizeId <> ? OR ${isListed})))`,
      user.id,
      user.id,
      homeGroup.id,
    )
  }
  return allOf(conditions)
}

interface Page {
  where: string
  values: unknown[]
  order: string
  limit: number
  offset: number
}

const sizeOfTexts = [...textFields.filter((name) => name !== 'content'), 'pics']
  .map((name) => `octet_length(${name})`)
  .join(' + ')
const sizeOfContent = '(SELECT octet_length(content) FROM articleText WHERE newsId = id)'

/**
 * The longest articles of a page that one answer can't hold whole. They stay out: a few of them would close
 * the list for everybody who reads it.
 */
function tooLong(db: Db, { where, values, order, limit, offset }: Page, hasContent: boolean) {
  const size = hasContent ? `${sizeOfTexts} + ${sizeOfContent}` : sizeOfTexts
  return sql<number>(
    db,
    `SELECT id FROM (SELECT id, sum(size) OVER (ORDER BY size, id) AS upTo FROM
       (SELECT id, ${size} AS size FROM article WHERE ${where} ORDER BY ${order} LIMIT ? OFFSET ?))
     WHERE upTo > ${LARGEST}`,
  )
    .pluck()
    .all(...values, limit, offset)
}

function countOnce(db: Db, id: number, column: keyof Counts, by: number) {
  sql(
    db,
    `INSERT INTO articleCount (newsId, ${column}) VALUES (?, ?)
     ON CONFLICT DO UPDATE SET ${column} = ${column} + excluded.${column}`,
  ).run(id, by)
}

/** Before an account goes: its hearts go with it, or whoever signs up anew gives a second one. */
export function takeHeartsBack(db: Db, uid: number): void {
  sql(
    db,
    `UPDATE articleCount SET usefulNumber = usefulNumber - 1
     WHERE newsId IN (SELECT newsId FROM articleLike WHERE uid = ?)`,
  ).run(uid)
}

export const articleOperations: Operations = {
  async '/cms/news/list/v2'(call: Call<Filter>) {
    const { db, form, user, address } = call
    const { where, values } = conditionsOf(call)
    const { limit, offset } = pageOf(form)
    // On an author's own shelf what they pinned leads; elsewhere it would lead everybody's works.
    const isShelf =
      form.text('orderBy') === 'newer' && !!form.text('uid') && !!form.text('categoryId')
    const isOwned = !!form.text('uid') || form.number('organizeId') > 0
    const order =
      (!isShelf && orders.get(form.text('orderBy'))) || (isOwned ? pinnedFirst : sitePinnedFirst)
    const content = form.flag('hasContent')
      ? ', (SELECT content FROM articleText WHERE newsId = id) AS content'
      : ''
    const query = sql<Article & Counts>(
      db,
      `SELECT article.*, ${counts}${content} FROM article LEFT JOIN articleCount ON newsId = id
       WHERE ${where} AND id NOT IN (SELECT value FROM json_each(?))
       ORDER BY ${order} LIMIT ? OFFSET ?`,
    )
    const read = (left: number[]) =>
      rowsThatFit(query, ...values, JSON.stringify(left), limit - left.length, offset)
    const whole = read([])
    const left = whole ? [] : tooLong(db, { where, values, order, limit, offset }, !!content)
    const rows = whole ?? read(left) ?? []
    // Only behind a full page can there be more to count.
    const found = rows.length + left.length
    const total = found < limit ? offset + found : countRows(db, `article WHERE ${where}`, values)
    const words = content && hiddenWords(db)
    const shown = await inPieces(address, rows, (row): AppArticle => {
      const isColleagues = row.organizeId > 0 && onlyReads(db, row, user)
      const info = isColleagues ? withoutLabel(articleInfo(row)) : articleInfo(row)
      if (!words || !(isOthersSheets(row, user) || onlyReads(db, row, user))) return info
      return { ...info, content: readersText(info.content, row.uid!, words) }
    })
    const answer = listAnswer(shown, total, limit)
    if (answer.code === 0 && form.flag('showPics')) {
      Object.assign(answer.data as object, { pics: rows.flatMap(pictureList) })
    }
    return answer
  },

  '/cms/news/detail/v2'({ db, form, user }) {
    const article = readArticle(db, form.number('id'))
    if (!article) return nothing('内容不存在或已删除')
    needReader(db, article, user)
    // The author's own openings, most of all reads, write nothing.
    if (!user || user.id !== article.uid) countOnce(db, article.id, 'views', 1)
    const counted = sql<Counts>(
      db,
      'SELECT views, commentNumber, usefulNumber FROM articleCount WHERE newsId = ?',
    ).get(article.id)
    const whole = articleDetail(db, article, user)
    const detail = onlyReads(db, article, user) ? readersView(db, whole, article.uid!) : whole
    const goods = sql<{ id: number }>(db, 'SELECT goodsId AS id FROM articleGoods WHERE newsId = ?')
    const goodsList = goods.all(article.id)
    return ok<ArticleDetail>({
      ...detail,
      info: { ...detail.info, ...(counted ?? noCounts) },
      ...(goodsList.length && { goodsList }),
    })
  },

  '/cms/news/put'({ db, form, needUser }: Call<keyof ArticleForm>) {
    const user = needUser()
    const change = changeOf(form)
    return db.transaction(() => {
      // "0" comes from pages that have no article yet; any other text must name one.
      const named = form.text('id') ? form.number('id', -1) : 0
      const once = form.text('once') || undefined
      const sent = named || (once && articleOnce(db, user.id, once)) || 0
      const id = sent || createArticle(db, user, { ...change, ...(once && { once }) })
      const known = form.text('revision') ? form.number('revision') : undefined
      if (form.has('publishedWith') && !hasNamed(db, user.id, form.number('publishedWith'), id)) {
        throw new Refusal(50000, '这份文档是别人放进来的，没有一起公开')
      }
      // Browsers send a call once more by themselves when its line dies. Nobody has written in the record by that.
      const found = sent && !named ? readArticle(db, sent) : undefined
      const isRepeated =
        found?.revision === 1 &&
        Object.entries(change).every(([name, value]) => found[name as keyof typeof found] === value)
      if (sent && !isRepeated) rewriteArticle(db, user, id, change, known)
      const columns = 'id, revision, title, categoryId, dateAdd, dateUpdate'
      return ok(sql<WrittenArticle>(db, `SELECT ${columns} FROM article WHERE id = ?`).get(id))
    })()
  },

  '/cms/news/del'({ db, form, needUser }) {
    const user = needUser()
    const article = needOwner(db, form.number('id'))
    if (article.uid !== user.id) throw new Refusal(50000, '只能删除自己的内容')
    needFiling(db, user, article.categoryId)
    deleteArticle(db, article.id)
    return ok()
  },

  /** Administrators delete anybody's article. */
  '/hostedUser/newsList/del'(call) {
    needRight(call, 'articles')
    const article = needOwner(call.db, call.form.number('id'))
    deleteArticle(call.db, article.id)
    return ok()
  },

  '/user/apiExtNews/list'(call) {
    needRight(call, 'articles')
    const { form } = call
    return listRows<Article>(
      call,
      {
        from: 'article WHERE categoryId = ? AND keywords = ?',
        values: [form.number('categoryId'), form.text('keywords')],
        order: 'dateAdd DESC, id DESC',
      },
      articleInfo,
    )
  },
  /** Writes an article in the name of any user, also where only the administration may. */
  '/user/apiExtNews/save'(call) {
    needRight(call, 'articles')
    const { db, form } = call
    const extJson = form.record('extJsonStr')
    const change = { ...changeOf(form), ...(extJson !== undefined && { extJson }) }
    return db.transaction(() => {
      const id = form.number('id')
      if (id) updateArticle(db, needOwner(db, id).id, change)
      const uid = form.number('uid') || null
      if (uid && !readUser(db, uid)) return nothing('用户不存在')
      return ok({ id: id || insertArticle(db, { ...change, uid }) })
    })()
  },

  /** The same call gives a like and takes it back. */
  '/cms/news/useful'({ db, form, needUser }) {
    const user = needUser()
    const article = needOwner(db, form.number('id'))
    needReader(db, article, user)
    return db.transaction(() => {
      const back = sql(db, 'DELETE FROM articleLike WHERE newsId = ? AND uid = ?').run(
        article.id,
        user.id,
      ).changes
      if (!back) {
        sql(db, 'INSERT INTO articleLike (newsId, uid) VALUES (?, ?)').run(article.id, user.id)
      }
      countOnce(db, article.id, 'usefulNumber', back ? -1 : 1)
      const { usefulNumber } = sql<Counts>(
        db,
        'SELECT usefulNumber FROM articleCount WHERE newsId = ?',
      ).get(article.id)!
      return ok<Likes>({ isUseful: !back, usefulNumber })
    })()
  },

  '/cms/news/fav/add'({ db, form, needUser }) {
    const user = needUser()
    const article = needOwner(db, form.number('newsId'))
    needReader(db, article, user)
    sql(
      db,
      `INSERT INTO articleFavourite (uid, newsId, dateAdd) VALUES (?, ?, ?) ON CONFLICT DO NOTHING`,
    ).run(user.id, article.id, localTime())
    return ok()
  },

  '/cms/news/fav/delete'({ db, form, needUser }) {
    sql(db, 'DELETE FROM articleFavourite WHERE uid = ? AND newsId = ?').run(
      needUser().id,
      form.number('newsId'),
    )
    return ok()
  },

  '/cms/news/fav/list'(call) {
    const user = call.needUser()
    return listRows<{ id: number; newsId: number; dateAdd: string }>(
      call,
      {
        columns: 'id, newsId, dateAdd',
        from: 'articleFavourite WHERE uid = ?',
        values: [user.id],
        order: 'id DESC',
      },
      (row) => {
        // Its author may have closed it since, and gone on writing.
        const article = readOwner(call.db, row.newsId)!
        const isOpen = canRead(call.db, article, user)
        return { ...row, title: isOpen ? article.title : '', pic: isOpen ? article.pic : '' }
      },
    )
  },
}
