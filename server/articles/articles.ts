import type { ArticleForm } from '../../src/backend/operations/index.ts'
import { insertRow, localTime, sql, updateRow, type Db } from '../db.ts'
import { Refusal, type Form } from '../operation.ts'
import { keepContentNames, keepFieldNames, keepStateNames } from './names.ts'

export const textFields = [
  'title',
  'content',
  'descript',
  'keywords',
  'tags',
  'audio',
  'video',
  'videoId',
  'pic',
  'author',
  'address',
  'income',
] as const
const numberFields = [
  'categoryId',
  'organizeId',
  'paixu',
  'status2',
  'signType',
  'numberExt1',
  'numberExt2',
] as const
const flagFields = ['isDraft', 'organizeEditable'] as const

type Values = Record<(typeof textFields)[number], string> &
  Record<(typeof numberFields)[number] | (typeof flagFields)[number], number>

/** An article as stored: flags are 0 or 1, `pics` and `extJson` JSON text. */
export interface Article extends Values {
  id: number
  /** Counts the writes. */
  revision: number
  /** Null for the site's own articles. */
  uid: number | null
  isRecommend: number
  dateAdd: string
  dateUpdate: string
  pics: string
  extJson: string
  /** Its author's own name for it, so that an article sent twice is one. */
  once: string | null
}

/** The fields of a new article or of a rewrite; those left out are not touched. */
export type ArticleChange = Partial<
  Values & Pick<Article, 'pics' | 'extJson' | 'isRecommend' | 'once'>
>

/** Plays of evenings. */
export const EVENINGS = 181657
/** Plays of all other games. */
const PLAYS = 184611
/** Where the turns of a game lie; a play names them in its keywords, and they name the play. */
export const TURNS = 181707

export function readArticle(db: Db, id: number): Article | undefined {
  return sql<Article>(
    db,
    'SELECT article.*, extJson, content FROM article JOIN articleText ON newsId = id WHERE id = ?',
  ).get(id)
}

/** The article that this person's phone has already sent under that name. */
export const articleOnce = (db: Db, uid: number, once: string) =>
  sql<number>(db, 'SELECT id FROM article WHERE uid = ? AND once = ?').pluck().get(uid, once)

export type Owned = Pick<
  Article,
  | 'id'
  | 'uid'
  | 'isDraft'
  | 'organizeId'
  | 'organizeEditable'
  | 'categoryId'
  | 'signType'
  | 'descript'
>

const ownedBy =
  'SELECT id, revision, uid, isDraft, organizeId, organizeEditable, categoryId, signType, descript, ' +
  'title, pic, keywords, audio FROM article WHERE id = ?'

/** Whose article this is, without its texts; undefined when there is none. */
export function readOwner(db: Db, id: number) {
  return sql<Owned & Pick<Article, 'revision' | 'title' | 'pic' | 'keywords' | 'audio'>>(
    db,
    ownedBy,
  ).get(id)
}

/** As `readOwner`, refusing ids that name no article. */
export function needOwner(db: Db, id: number) {
  const article = readOwner(db, id)
  if (!article) throw new Refusal(404, '内容不存在或已删除')
  return article
}

/** Picture addresses come as text with commas, as a JSON list, or as a detail's list sent back. */
export function picturesOf(form: Form): string {
  const text = form.text('pics')
  const list = text.startsWith('[') ? form.json('pics') : text.split(',')
  const pictures = (list as unknown[]).map((item) =>
    typeof item === 'string' ? item : (item as { pic?: unknown } | null)?.pic,
  )
  return JSON.stringify(pictures.filter((item) => typeof item === 'string' && item))
}

/** The article fields that a call sends. */
export function changeOf(form: Form<keyof ArticleForm>): ArticleChange {
  const change: ArticleChange = {}
  for (const name of textFields) if (form.has(name)) change[name] = form.text(name)
  for (const name of numberFields) if (form.has(name)) change[name] = form.number(name)
  for (const name of flagFields) if (form.has(name)) change[name] = form.flag(name) ? 1 : 0
  if (form.has('pics')) change.pics = picturesOf(form)
  if (form.has('postJsonString')) change.extJson = form.record('postJsonString') ?? ''
  return change
}

/** Stores an article as given; `createArticle` checks who may. */
export function insertArticle(db: Db, values: Partial<Article>): number {
  const now = localTime()
  const { content = '', extJson = '', ...given } = values
  const row = { dateAdd: now, dateUpdate: values.dateAdd ?? now, ...given }
  const newsId = insertRow(db, 'article', row)
  insertRow(db, 'articleText', { newsId, extJson, content })
  if (values.uid) keepNames(db, newsId, values, values.uid)
  return newsId
}

/** In each of these a play may name one document; an evening names more, in some of them. */
const partFields = ['keywords', 'audio', 'tags', 'video', 'author', 'descript', 'pic'] as const

/** Notes what the article leads to by now, in the name of whoever wrote it. */
function keepNames(db: Db, id: number, change: ArticleChange, uid: number): void {
  if (change.content !== undefined) keepContentNames(db, id, change.content, uid)
  if (change.extJson) keepStateNames(db, id, change.extJson, uid)
  if (partFields.every((field) => change[field] === undefined)) return
  const play = sql<Pick<Article, 'categoryId' | (typeof partFields)[number]>>(
    db,
    `SELECT categoryId, ${partFields.join()} FROM article
     WHERE id = ? AND categoryId IN (${EVENINGS}, ${PLAYS})`,
  ).get(id)
  if (!play) return
  const { categoryId, keywords, ...parts } = play
  const fields =
    categoryId === EVENINGS
      ? [keywords, parts.audio, parts.tags]
      : Object.values(parts).filter((text) => /^\s*\d+\s*$/.test(text)) // no digits of an address
  keepFieldNames(db, id, fields.join('|'), uid)
}

/** Changes an article as given, in its author's name if no other is; `rewriteArticle` checks who may. */
export function updateArticle(db: Db, id: number, change: ArticleChange, uid?: number): void {
  const { content, extJson, ...head } = change
  updateRow(db, 'article', id, { ...head, dateUpdate: localTime() })
  sql(db, 'UPDATE article SET revision = revision + 1 WHERE id = ?').run(id)
  const writer = uid ?? readOwner(db, id)?.uid
  if (writer) keepNames(db, id, change, writer)
  if (content === undefined && extJson === undefined) return
  sql(
    db,
    `UPDATE articleText SET extJson = ifnull(?, extJson), content = ifnull(?, content)
     WHERE newsId = ?`,
  ).run(extJson ?? null, content ?? null, id)
}

const LIST_OF_IDS = /^\d+(\|\d+)*$/

/** Deletes an article for good, with its cells, comments, favourites and temp data, and a play's turns. */
export function deleteArticle(db: Db, id: number): void {
  const keywords =
    sql<string>(db, 'SELECT keywords FROM article WHERE id = ?').pluck().get(id) ?? ''
  db.transaction(() => {
    const turn = sql(db, 'DELETE FROM article WHERE id = ? AND categoryId = ? AND keywords = ?')
    // Behind them may stand the folder that it lay in, and where it was before it was thrown away.
    const [ids = ''] = keywords.split(/,|\|{3}/)
    if (LIST_OF_IDS.test(ids)) for (const one of ids.split('|')) turn.run(one, TURNS, String(id))
    sql(db, 'DELETE FROM article WHERE id = ?').run(id)
  })()
}

interface Shown {
  uid: number
  isDraft: boolean
  organizeEditable: boolean
}

/**
 * An article as callers read it: flags as booleans, without the texts that have a place of their own. JSON leaves
 * out what is undefined; to take fields away costs long lists most of their time.
 */
export const articleInfo = <Row extends Article>(
  row: Row,
): Omit<Row, keyof Shown | 'extJson' | 'pics' | 'once'> & Shown => ({
  ...row,
  uid: row.uid ?? 0,
  isDraft: row.isDraft === 1,
  organizeEditable: row.organizeEditable === 1,
  extJson: undefined,
  pics: undefined,
  once: undefined,
})

export const pictureList = (article: Pick<Article, 'id' | 'pics'>) =>
  (JSON.parse(article.pics) as string[]).map((pic) => ({ newsId: article.id, pic }))
