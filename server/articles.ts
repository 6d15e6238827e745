import type { ArticleForm, ExtJson } from '../src/backend/operations/index.ts'
import { modeIds } from '../src/settings/catalogue.ts'
import { officialAccounts } from '../src/settings/settings.ts'
import { AesTools } from '../src/text/scramble.ts'
import { parseStored } from '../src/text/storedText.ts'
import { isMember, needMember, readUser } from './access.ts'
import { insertRow, localTime, sql, updateRow, type Db } from './db.ts'
import { pageText } from './editors.ts'
import { takeOthersNotes, withGuestNotes } from './guestNotes.ts'
import {
  hasGuests,
  INBOXES,
  isInBin,
  mayFileAsGuest,
  mayOpen,
  mayOpenAsGuest,
  mayWriteAsGuest,
  notePlantedReader,
} from './guests.ts'
import { checkWords } from './moderation.ts'
import { keepContentNames, keepFieldNames, keepStateNames } from './names.ts'
import { Refusal, type Form, type User } from './operation.ts'
import { readersText } from './readersView.ts'
import { hasRight } from './roles.ts'
import { needSquare } from './squares.ts'
import { isTalk } from './talkCells.ts'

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

export function readArticle(db: Db, id: number): Article | undefined {
  return sql<Article>(
    db,
    'SELECT article.*, extJson, content FROM article JOIN articleText ON newsId = id WHERE id = ?',
  ).get(id)
}

/** The article that this person's phone has already sent under that name. */
export const articleOnce = (db: Db, uid: number, once: string) =>
  sql<number>(db, 'SELECT id FROM article WHERE uid = ? AND once = ?').pluck().get(uid, once)

type Owned = Pick<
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

/** Page that lists who looks after the boards, with commas or lines between their ids. */
const BOARD_ADMINS = 1028

export const isBoardAdmin = (db: Db, user: User | null): boolean =>
  !!user && pageText(db, BOARD_ADMINS).split(/\D+/).includes(String(user.id))

/** Where people write to the makers. */
const isBoard = (db: Db, categoryId: number) =>
  sql<number>(db, 'SELECT isBoard FROM category WHERE id = ?').pluck().get(categoryId) === 1

/** Some categories hold what the site vouches for: only its administration writes there. */
function mayFile(db: Db, user: User, categoryId: number): boolean {
  const official = sql<number>(db, 'SELECT isOfficial FROM category WHERE id = ?').pluck()
  return !official.get(categoryId) || hasRight(db, user, 'articles')
}

const LONGEST_POST = 100_000

/** Boards list whole posts: a few endless ones would keep all others from being read. */
function needPost(db: Db, { categoryId = 0, content = '' }: ArticleChange): void {
  if (content.length <= LONGEST_POST || !isBoard(db, categoryId)) return
  throw new Refusal(413, `内容过长，这里最多${LONGEST_POST}个字`)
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
const hasWholeSheets = ({ audio }: Pick<Article, 'audio'>) =>
  /^(?:zuhe|liushui|quanjing|tucao|energy|sanliang|hetu)\d*,/.test(audio)

/** Others need no private words there, also where the organisation may write. */
export const isOthersSheets = (article: Pick<Article, 'uid' | 'audio'>, user: User | null) =>
  article.uid !== null && article.uid !== user?.id && hasWholeSheets(article)

export function needWriter(db: Db, article: Owned, user: User | null): void {
  if (!canWrite(db, article, user)) throw new Refusal(50000, '没有修改权限')
  notePlantedReader(db, user!.id, article.id) // a refused write is told what stands there
}

/** Where an article stands and who sees it: its author decides that, also where members write. */
const placement = ['isDraft', 'organizeId', 'organizeEditable', 'categoryId', 'signType'] as const

/** Plays of evenings. */
const EVENINGS = 181657
/** Where the turns of a game lie; a play names them in its keywords, and they name the play. */
const TURNS = 181707

/** By these its owner's app finds an article again, and knows as what to open it. */
const marks = [
  'keywords',
  'tags',
  'audio',
  'descript',
  'address',
  'income',
  'paixu',
  'numberExt1',
  'numberExt2',
] as const

/** What a company writes about people is kept by all its members. */
const shared: readonly number[] = Object.values(modeIds.people)

/** What others leave as it is: they would hide a document from its author, or have people write into the wrong one. */
function keptMarks(
  { categoryId, audio }: Article,
  isGuest: boolean,
): readonly (keyof ArticleChange & keyof Article)[] {
  // A play's turns go with it: nobody hangs another's turn on a play of their own.
  if (categoryId === TURNS) return ['keywords']
  if (categoryId === EVENINGS || (!isGuest && shared.includes(categoryId))) return []
  // Where the app lets only the author write, or weave, the title is theirs, too.
  const isNamed = isTalk({ audio }) || hasWholeSheets({ audio }) || audio.startsWith('luoxuan,')
  return isNamed ? ['title', ...marks] : marks
}

/** A day's page is found by the date that its title begins with. */
const dateOf = (title: string) => title.slice(0, '2027-01-01'.length)

/** The records that an evening names, in whatever way a phone reads as a number; its folder may stand behind them. */
const partsOf = ({ keywords = '', audio = '', tags = '' }: ArticleChange) =>
  [keywords, audio, tags].join('|').split(/[|,]/).map(Number).filter(Boolean)

/**
 * Phones write into what an evening names, also those of people whom its author has invited: only what was made for
 * it or is the author's own, or it would be somebody's diary. Nor is it one that somebody begins next.
 */
function needOwnParts(db: Db, user: User, play: Article | undefined, change: ArticleChange): void {
  const known = play?.categoryId === EVENINGS ? partsOf(play) : []
  const added = partsOf({ ...play, ...change }).filter((id) => !known.includes(id))
  const foreign = sql(
    db,
    `SELECT 1 FROM json_each(@added) AS part LEFT JOIN article ON article.id = part.value
     WHERE iif(article.id IS NULL, part.value > (SELECT max(id) FROM article),
       uid IS NOT @author AND ifnull(instr(keywords, @play), 0) = 0)`,
  )
  const author = !play || play.uid === user.id ? user.id : 0
  if (foreign.get({ added: JSON.stringify(added), author, play: play && String(play.id) })) {
    throw new Refusal(50000, '这份文档不属于这次游戏')
  }
}

/** Members' pages send these fields along as they read them; only another value is refused. */
function needSamePlace(db: Db, user: User, article: Owned, change: ArticleChange): void {
  const stored = sql<Article>(db, 'SELECT * FROM article WHERE id = ?').get(article.id)!
  const isGuest = !mayOpen(db, user.id, article)
  const kept = [...placement, ...keptMarks(stored, isGuest)]
  const isMoved = kept.some((name) => (change[name] ?? stored[name]) !== stored[name])
  const { title, categoryId } = stored
  const isDay = isGuest && categoryId === modeIds.people.day
  const isRedated = isDay && dateOf(change.title ?? title) !== dateOf(title)
  // Nor does anybody else throw it away.
  if (isMoved || isRedated || isInBin({ ...stored, ...change })) {
    throw new Refusal(50000, '只有作者可以公开、隐藏或移动它')
  }
}

/** Years of a spiral with friends. All of it opens at once. */
const MOST_OF_OTHERS = 2_000_000

function needRoom(db: Db, id: number, { length }: string): void {
  if (length > MOST_OF_OTHERS && length > readArticle(db, id)!.content.length) {
    throw new Refusal(413, '这份文档的内容过多，请先删减')
  }
}

interface Speech {
  role?: unknown
  content: string
}
const speechesIn = (content: string): Speech[] => {
  const list = parseStored(content)
  if (!Array.isArray(list)) return []
  return (list as (Partial<Speech> | null)[]).filter(
    (one): one is Speech => typeof one?.content === 'string',
  )
}

/** Those who play along add to a turn; what was said in it stays. */
function needSpeeches(db: Db, id: number, content: string): void {
  const after = speechesIn(content)
  const isKept = speechesIn(readArticle(db, id)!.content).every(
    (one, at) => after[at]?.content === one.content && after[at].role === one.role,
  )
  if (!isKept) throw new Refusal(50000, '不能修改其他人的内容')
}

type Fields = Record<string, unknown>

interface Tree extends Fields {
  steps?: unknown
  functions?: { records?: unknown; liushui?: Fields | null } | null
}

/** Rings have petals, and these have records: nobody sees what lies deeper. */
const DEEPEST = 3
/** A phone draws all steps at once: its owner's must still be able to open them. */
const MOST_STEPS = 200

/** All entries of a topology or a spiral, by where they show and by their keys. */
function entriesIn({ steps, functions }: Tree): Map<string, Fields> {
  const entries = new Map<string, Fields>()
  const add = (list: unknown, place: string) => {
    if (!Array.isArray(list) || place.length > DEEPEST) return
    for (const entry of list as (Fields | null)[]) {
      const key = place + plain(entry?.nodeKey)
      if (entry?.nodeKey && !entries.has(key)) entries.set(key, entry)
      add(entry?.children, `${place}/`)
    }
  }
  add(steps, '/')
  add(functions?.records, 'r')
  return entries
}

/** Phones write some numbers as texts, and leave out what is empty. */
const plain = (value: unknown) =>
  value && typeof value === 'object' ? JSON.stringify(value) : String(value ?? '')

const isSame = (one: Fields, other: Fields | undefined, free: readonly string[]) =>
  Object.keys({ ...one, ...other }).every(
    (name) => free.includes(name) || plain(one[name]) === plain(other?.[name]),
  )

/**
 * Others add to a topology, move and rename what stands there. In a spiral they add their days, and open its
 * rings: only its author weaves it, but that of an evening has the names of its turns.
 */
function needEntries(
  db: Db,
  { id, audio, keywords }: Pick<Article, 'id' | 'audio' | 'keywords'>,
  content: string,
): void {
  const before = parseStored<Tree>(readArticle(db, id)!.content)
  if (!Array.isArray(before?.steps)) return
  const after = parseStored<Tree>(content) ?? {}
  const count = Array.isArray(after.steps) ? after.steps.length : 0
  if (count > Math.max(before.steps.length, MOST_STEPS)) {
    throw new Refusal(413, `不能超过${MOST_STEPS}步`)
  }
  const isSpiral = audio.startsWith('luoxuan,')
  const isNamed = !isSpiral || /^\d/.test(keywords)
  const free = ['children', isSpiral ? 'lock' : 'link', ...(isNamed ? ['title'] : [])]
  const entries = entriesIn(after)
  const isKept = ([key, entry]: [string, Fields]) =>
    // A template leaves places for games.
    entry.modetype === 'series' ? entries.has(key) : isSame(entry, entries.get(key), free)
  const talk = before.functions?.liushui
  const isTalkKept = !Number(talk?.id) || isSame(talk!, after.functions?.liushui ?? {}, [])
  const isAllKept = isSame(before, after, ['steps', 'functions']) && isTalkKept
  if (!isAllKept || ![...entriesIn(before)].every(isKept)) {
    throw new Refusal(50000, '不能修改其他人的内容')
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

/** Whether anybody but the author can read it: an organisation may have no other member. */
function isPublic(db: Db, { uid, isDraft, organizeId }: Partial<Owned>): boolean {
  if (isDraft || !organizeId) return !isDraft
  const colleague = sql(db, 'SELECT 1 FROM member WHERE organizeId = ? AND uid <> ?')
  return !!colleague.get(organizeId, uid) || hasGuests(db, organizeId, uid!)
}

/** Only what others can read is checked for banned words: notes for oneself are never refused. */
function checkPublic(db: Db, change: ArticleChange) {
  const { title = '', content = '', descript = '', keywords = '', tags = '' } = change
  checkWords(db, title, content, descript, keywords, tags)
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

/** Works that people publish, and what lies below them. */
const WORKS = 102512

/** By this word feeds know what the site writes itself: they show its name and picture there. */
const REPORT = '报告'

/**
 * Feeds also show by `audio` and `status2` what the site has verified of an author. Nobody gives themselves a
 * badge, or speaks for the site.
 */
function withOwnBadge(db: Db, user: User, change: ArticleChange, id = 0): ArticleChange {
  const columns = 'categoryId, audio, status2, keywords'
  const stored = sql<ArticleChange>(db, `SELECT ${columns} FROM article WHERE id = ?`).get(id)
  const { categoryId, audio, status2, keywords } = { ...stored, ...change }
  const isNew = categoryId !== stored?.categoryId || keywords !== stored?.keywords
  const isReport = isNew && !!keywords?.includes(REPORT)
  if (audio !== 'true' && status2 !== 2 && !isReport) return change
  const isWork = sql(db, `SELECT 1 FROM category WHERE id = ? AND ${WORKS} IN (id, pid)`)
  if (!isWork.get(categoryId)) return change
  if (isReport && !officialAccounts.includes(String(user.id)) && !hasRight(db, user, 'articles')) {
    throw new Refusal(50000, `“${REPORT}”由编辑部发布，请换一个说法`)
  }
  const { isSeller, grade } = readUser(db, user.id)!
  return { ...change, status2: grade, ...(audio === 'true' && { audio: String(isSeller === 1) }) }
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
  if (categoryId === EVENINGS) needOwnParts(db, user, undefined, change)
  if (isPublic(db, { uid: user.id, ...change })) checkPublic(db, change)
  const id = insertArticle(db, { uid: user.id, ...change })
  if (isGuests) insertRow(db, 'filedByGuest', { newsId: id })
  return id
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

/** Notes what the article leads to by now, in the name of whoever wrote it. */
function keepNames(db: Db, id: number, change: ArticleChange, uid: number): void {
  if (change.content !== undefined) keepContentNames(db, id, change.content, uid)
  if (change.extJson) keepStateNames(db, id, change.extJson, uid)
  if ([change.keywords, change.audio, change.tags].every((field) => field === undefined)) return
  const fields = sql<string>(
    db,
    `SELECT keywords || '|' || audio || '|' || tags FROM article WHERE id = ? AND categoryId = ?`,
  )
  const names = fields.pluck().get(id, EVENINGS)
  if (names !== undefined) keepFieldNames(db, id, names, uid)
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
  if (article.uid !== user.id) needSamePlace(db, user, article, change)
  if (change.content !== undefined && isOthersSheets(article, user)) {
    throw new Refusal(50000, '不能修改其他人的内容') // what they read lacks the private words
  }
  if (change.content !== undefined && article.uid !== user.id) {
    needRoom(db, id, change.content)
    if (article.categoryId === TURNS) needSpeeches(db, id, change.content)
    else needEntries(db, article, change.content)
  }
  needNoInbox(article, change)
  needSameKind(db, article, change)
  if (change.organizeId && change.organizeId !== article.organizeId) {
    needMember(db, user.id, change.organizeId)
  }
  if (isBoard(db, change.categoryId ?? article.categoryId)) {
    needPost(db, { ...readArticle(db, id), ...change })
  }
  if (isPublic(db, { ...article, ...change })) {
    checkPublic(db, isPublic(db, article) ? change : { ...readArticle(db, id), ...change })
  }
  const { extJson } = change
  const writer = { uid: user.id, isGuest: !mayOpen(db, user.id, article) }
  const isOthers = extJson !== undefined && article.uid !== user.id
  const shared = isOthers && { extJson: takeOthersNotes(db, id, writer, extJson) }
  updateArticle(db, id, { ...change, ...shared }, user.id)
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
