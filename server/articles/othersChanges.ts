import { modeIds } from '../../src/settings/catalogue.ts'
import { parseStored } from '../../src/text/storedText.ts'
import { sql, type Db } from '../db.ts'
import { Refusal, type User } from '../operation.ts'
import { hasWholeSheets, isOthersSheets } from './articleRights.ts'
import { EVENINGS, readArticle, TURNS, type Article, type ArticleChange } from './articles.ts'
import { isInBin, mayOpen } from './guests.ts'
import { needKnownFaces, needKnownPictures, needOurs } from './ownPictures.ts'
import { needDrawable } from './slowText.ts'
import { isTalk } from './talkCells.ts'

/** Where an article stands and who sees it: its author decides that, also where members write. */
const placement = ['isDraft', 'organizeId', 'organizeEditable', 'categoryId', 'signType'] as const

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

/** Whether an evening still names all that it did, each where phones look for it. Its turns stand nowhere else. */
function keepsParts(play: Article, change: ArticleChange): boolean {
  const read = ({ keywords, audio, tags }: Article) => {
    const words = keywords.split(',').filter(Boolean)
    const turns = words.find((word) => /^\d/.test(word)) ?? ''
    const folder = words.filter((word) => word !== turns).join()
    return { turns: turns.split('|'), folder, documents: [audio, tags].map(Number) }
  }
  const [before, after] = [read(play), read({ ...play, ...change })]
  return (
    before.turns.every((id) => !id || after.turns.includes(id)) &&
    before.folder === after.folder &&
    before.documents.every((id, at) => !id || id === after.documents[at])
  )
}

/**
 * Phones write into what an evening names, also those of people whom its author has invited: only what was made for
 * it and is open, or is the author's own: else it would be somebody's diary. Nor is it one that somebody begins next.
 */
export function needOwnParts(
  db: Db,
  user: User,
  play: Article | undefined,
  change: ArticleChange,
): void {
  const known = play?.categoryId === EVENINGS ? partsOf(play) : []
  const added = partsOf({ ...play, ...change }).filter((id) => !known.includes(id))
  const foreign = sql(
    db,
    `SELECT 1 FROM json_each(@added) AS part LEFT JOIN article ON article.id = part.value
     WHERE iif(article.id IS NULL, part.value > (SELECT max(id) FROM article),
       uid IS NOT @author AND (isDraft OR ifnull(instr(keywords, @play), 0) = 0))`,
  )
  const author = !play || play.uid === user.id ? user.id : 0
  if (foreign.get({ added: JSON.stringify(added), author, play: play && String(play.id) })) {
    throw new Refusal(50000, '这份文档不属于这次游戏')
  }
}

/** Members' pages send these fields along as they read them; only another value is refused. */
function needSamePlace(db: Db, user: User, stored: Article, change: ArticleChange): void {
  const isGuest = !mayOpen(db, user.id, stored)
  const kept = [...placement, ...keptMarks(stored, isGuest)]
  const isMoved = kept.some((name) => (change[name] ?? stored[name]) !== stored[name])
  const { title, categoryId } = stored
  const isDay = isGuest && categoryId === modeIds.people.day
  const isRedated = isDay && dateOf(change.title ?? title) !== dateOf(title)
  // Nor does anybody else throw it away.
  if (isMoved || isRedated || isInBin({ ...stored, ...change })) {
    throw new Refusal(50000, '只有作者可以公开、隐藏或移动它')
  }
  if (categoryId === EVENINGS && !keepsParts(stored, change)) {
    throw new Refusal(50000, '不能修改其他人的内容')
  }
}

/** Years of a spiral with friends. All of it opens at once. */
const MOST_OF_OTHERS = 2_000_000

function needRoom({ length }: string, before: string): void {
  if (length > MOST_OF_OTHERS && length > before.length) {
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
function needSpeeches(content: string, before: string): void {
  const after = speechesIn(content)
  const isKept = speechesIn(before).every(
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

/** As long as titles of documents: a phone measures them sign by sign. */
const LONGEST_TITLE = 5000

const longestTitle = (list: unknown, levels = DEEPEST): number =>
  Array.isArray(list) && levels
    ? (list as (Fields | null)[]).reduce((most, entry) => {
        const { length } = plain(entry?.title)
        return Math.max(most, length, longestTitle(entry?.children, levels - 1))
      }, 0)
    : 0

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
function needEntries({ audio, keywords, content: stored }: Article, content: string): void {
  const before = parseStored<Tree>(stored)
  if (!Array.isArray(before?.steps)) return
  const after = parseStored<Tree>(content) ?? {}
  const count = Array.isArray(after.steps) ? after.steps.length : 0
  if (count > Math.max(before.steps.length, MOST_STEPS)) {
    throw new Refusal(413, `不能超过${MOST_STEPS}步`)
  }
  if (longestTitle(after.steps) > Math.max(longestTitle(before.steps), LONGEST_TITLE)) {
    throw new Refusal(413, `标题过长，这里最多${LONGEST_TITLE}个字`)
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

/** Whoever may write in somebody else's article takes nothing from them that stands there. */
export function needOthersChange(db: Db, user: User, id: number, change: ArticleChange): void {
  const article = readArticle(db, id)!
  const { content: before } = article
  needSamePlace(db, user, article, change)
  const { content, pic, video } = change
  needOurs([pic, video], [article.pic, article.video])
  if (content === undefined) return
  // What they read lacks the private words.
  if (isOthersSheets(article, user)) throw new Refusal(50000, '不能修改其他人的内容')
  needRoom(content, before)
  needDrawable(content, before)
  needKnownFaces(db, user.id, content, before)
  needKnownPictures(db, id, content, before)
  if (article.categoryId === TURNS) needSpeeches(content, before)
  else needEntries(article, content)
}
