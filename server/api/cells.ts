import { parseField } from '../../src/sheets/core/fields.ts'
import { needReader, needWriter } from '../articles/articleRights.ts'
import { needOwner } from '../articles/articles.ts'
import { INBOXES, mayOpen } from '../articles/guests.ts'
import { keepCellNames } from '../articles/names.ts'
import { isGone } from '../articles/namesIn.ts'
import { needKnownPictures } from '../articles/ownPictures.ts'
import {
  comparing,
  needFewRuns,
  plainHtml,
  unveiled,
  veiled,
  withOpenWords,
  withoutText,
  withPlainHtml,
} from '../articles/privateCells.ts'
import { isSlow, tooSlow } from '../articles/slowText.ts'
import { firstVersion, isTalk, withWriter } from '../articles/talkCells.ts'
import { isEndless, plainJson } from '../bounds/json.ts'
import { inPieces } from '../bounds/limits.ts'
import { LARGEST, readRows } from '../bounds/paging.ts'
import { localTime, sql, type Db } from '../db.ts'
import {
  nothing,
  ok,
  refuse,
  Refusal,
  type Form,
  type Operations,
  type User,
} from '../operation.ts'
import { needMember } from '../people/access.ts'

type Article = ReturnType<typeof needOwner>

interface Cell {
  newsId: number
  k: string
  content: string
  version: number
  uidLast: number
  dateUpdate: string
}

/** For tests: how many of the next batch writes to refuse as "busy, try again". */
export const busy = { batches: Number(process.env.BUSY_BATCHES ?? 0) }

/** What cells take of an answer. */
const bytes = 'total(octet_length(k) + octet_length(content))'
const columns = 'newsId, k, content, version, uidLast, dateUpdate'

/**
 * How somebody reads cells: others' private text is hidden. What was deleted stays stored, and only those whose
 * document it is get its words; or whoever deleted it, who may undo that.
 */
function readerOf(db: Db, user: User | null, article: Article) {
  const uid = user?.id ?? 0
  const isOwn = mayOpen(db, uid, article)
  return (cell: Cell): Cell => {
    const isOver = !isOwn && cell.uidLast !== uid && isGone(cell.content)
    const content = isOver ? withoutText(cell.content) : veiled(cell.content, uid, article.uid)
    return { ...cell, content }
  }
}

/** Signs that hide private texts may be longer than these: then only the document's author reads it. */
async function readCells(address: string, cells: Cell[], read: (cell: Cell) => Cell) {
  let size = 0
  return inPieces(address, cells, (cell) => {
    const shown = read(cell)
    size += shown.content.length
    if (size > 2 * LARGEST) throw new Refusal(413, '内容过多，不能打开')
    return shown
  })
}

const storedCell = (db: Db, newsId: number, k: string) =>
  sql<Cell>(db, `SELECT ${columns} FROM cell WHERE newsId = ? AND k = ?`).get(newsId, k)

/** In somebody's inbox the members of its organisation add messages, and see none. */
function needWriterOf(db: Db, article: Article, user: User, keys: Iterable<string>): void {
  if (article.categoryId !== INBOXES || article.uid === user.id)
    return needWriter(db, article, user)
  needMember(db, user.id, article.organizeId)
  for (const k of keys) {
    if (storedCell(db, article.id, k)) throw new Refusal(50000, '不能修改其他人的内容')
  }
}

const LONGEST_MESSAGE = 10_000
/** Of one sender, and bytes of them all: whoever marks a message as read has written it last. */
const MOST_UNREAD = 500
const MOST_UNREAD_BYTES = 1_000_000

/** All messages of an inbox are read at once: nobody fills it so that its owner reads none. */
function needRoomIn(db: Db, { id, uid, categoryId }: Article, user: User, written: string): void {
  if (categoryId !== INBOXES || uid === user.id) return
  if (written.length > LONGEST_MESSAGE) throw new Refusal(413, '消息过长')
  const { count, size } = sql<{ count: number; size: number }>(
    db,
    `SELECT count(*) AS count, ${bytes} AS size FROM cell WHERE newsId = ? AND uidLast = ?`,
  ).get(id, user.id)!
  if (count >= MOST_UNREAD || size > MOST_UNREAD_BYTES) {
    throw new Refusal(429, '对方还有很多消息没有读，请稍后再发')
  }
}

/** Reading a cell costs as much as this many characters, also where nothing is written in it. */
const CELL = 400
const size = `${bytes} + ${CELL} * count(*)`
/** A phone draws the tags, too. */
const drawnSize = `${size} + 100 * total(length(content) - length(replace(content, '<', '')))`

const sizeOf = (db: Db, newsId: number, measure: string): number =>
  sql<number>(db, `SELECT ${measure} FROM cell WHERE newsId = ?`).pluck().get(newsId)!

/** A phone draws all sheets at once: with thousands of them its owner's stands still. */
const MOST_SHEETS = 300

/** Each has a title. */
const countSheets = (db: Db, newsId: number): number =>
  sql<number>(
    db,
    `SELECT count(*) FROM cell WHERE newsId = ? AND instr(k, '_biaoti') > 0
       AND iif(json_valid(content), json_extract(content, '$.isuse'), 1) IS NOT 0`,
  )
    .pluck()
    .get(newsId)!

/** A phone needs half a minute for as much. */
const MOST_OF_OTHERS = LARGEST / 5

/**
 * Runs a call's writes. All cells of a document are read at once, so they must stay few enough for one answer;
 * others leave its author room, and a document that opens.
 */
function keepReadable<T>(db: Db, { id, uid }: Article, user: User, write: () => T): T {
  const isAuthor = uid === user.id
  const measure = isAuthor ? size : drawnSize
  const [before, sheets] = [sizeOf(db, id, measure), isAuthor ? 0 : countSheets(db, id)]
  const written = write()
  const after = sizeOf(db, id, measure)
  const isFull = after > before && after > (isAuthor ? LARGEST : MOST_OF_OTHERS)
  if (isFull || (!isAuthor && countSheets(db, id) > Math.max(sheets, MOST_SHEETS))) {
    throw new Refusal(413, '这份文档的内容过多，请先删减')
  }
  return written
}

/** Longer than a chapter: a phone would stand still over it. */
const LONGEST_OF_OTHERS = 200_000

function needShort({ uid }: Article, user: User, written: string, stored: Cell | undefined): void {
  const longest = Math.max(LONGEST_OF_OTHERS, stored?.content.length ?? 0)
  if (uid !== user.id && written.length > longest) {
    throw new Refusal(413, `内容过长，这里最多${LONGEST_OF_OTHERS}个字`)
  }
  // As it is stored: what only looks like a tag shows as words.
  const textIn = (content = '') => plainHtml(parseField({ k: '', content })?.content.data ?? '')
  if (uid !== user.id && isSlow(textIn(written)) && !isSlow(textIn(stored?.content))) {
    throw tooSlow()
  }
}

/** By these a phone finds a cell's place. */
const places = ['isuse', 'show', 'paixu', 'x', 'y', 'pid', 'newpid'] as const

/** Others write, move and delete cells; none becomes something that no phone reads: with a title goes its table. */
function needCell(written: string, stored: Cell | undefined): void {
  const known = stored && parseField(stored)?.content
  if (known?.isuse !== true) return
  const next = parseField({ k: '', content: written })?.content
  if (places.some((name) => name in known && typeof next?.[name] !== typeof known[name])) {
    throw new Refusal(50000, '不能修改其他人的内容')
  }
}

/** A cell as somebody else last left it. */
function othersCell(db: Db, stored: Cell | undefined, user: User): string {
  if (!stored || stored.uidLast !== user.id) return stored?.content ?? ''
  const before = sql<string | null>(db, 'SELECT before FROM cell WHERE newsId = ? AND k = ?')
  return before.pluck().get(stored.newsId, stored.k) ?? ''
}

/** Stores a cell: version 1 when it is new, else one more than before. */
function writeCell(
  db: Db,
  user: User,
  article: Article,
  k: string,
  sent: string,
  compared = comparing(),
): Cell {
  if (isEndless(sent)) throw new Refusal(400, '参数格式不正确：content')
  const written = plainJson(sent)
  needFewRuns(written)
  needRoomIn(db, article, user, written)
  const stored = storedCell(db, article.id, k)
  needShort(article, user, written, stored)
  const given = unveiled(written, stored?.content, user.id, article.uid)
  const isOthers = given !== undefined && user.id !== article.uid
  if (isOthers) needCell(given, stored)
  const whole = isOthers
    ? withOpenWords(given, () => othersCell(db, stored, user), user.id, compared)
    : given
  const content =
    whole !== undefined && isTalk(article)
      ? withWriter(whole, stored, user.id, article.uid === user.id)
      : whole
  if (content === undefined) throw new Refusal(50000, '不能修改其他人的内容')
  const plain = withPlainHtml(content)
  if (isOthers) needKnownPictures(db, article.id, plain, stored?.content)
  keepCellNames(db, article.id, k, plain, user.id)
  return sql<Cell>(
    db,
    `INSERT INTO cell (newsId, k, content, version, uidLast, dateUpdate) VALUES (?, ?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET content = excluded.content, version = version + 1,
       before = iif(uidLast = excluded.uidLast, before, content),
       uidLast = excluded.uidLast, dateUpdate = excluded.dateUpdate
     RETURNING ${columns}`,
  ).get(article.id, k, plain, isTalk(article) ? firstVersion(plain) : 1, user.id, localTime())!
}

interface Written {
  /** Left out by who only wants to know that nobody has written since. */
  content?: string
  /** Left out by who wants to overwrite whatever is there. */
  version?: number
}

const LONGEST_KEY = 2000
/** More than any sheet has. */
const MOST_CELLS = 50_000

/**
 * The cells of a batch; a key given twice is stored once, as given last. Phones that run an older app name
 * the versions there, too.
 */
function batchOf(form: Form): Map<string, Written> {
  const list = form.json('content')
  if (!Array.isArray(list)) throw new Refusal(400, '参数格式不正确：content')
  if (list.length > MOST_CELLS) throw new Refusal(413, `一次最多保存${MOST_CELLS}个格子`)
  const batch = new Map<string, Written>(
    list.map((item: { k?: unknown; content?: unknown; version?: unknown } | null) => {
      const k = item?.k
      if (!['string', 'number'].includes(typeof k) || k === '' || String(k).length > LONGEST_KEY) {
        throw new Refusal(400, '参数格式不正确：content')
      }
      const { version, content = version === undefined ? '' : undefined } = item!
      const text = typeof content === 'string' ? content : JSON.stringify(content)
      return [
        String(k),
        { content: text, ...(version !== undefined && { version: Number(version) }) },
      ]
    }),
  )
  const versions = form.json('versions') ?? {}
  for (const [k, version] of Object.entries(versions as object)) {
    batch.set(k, { content: undefined, ...batch.get(k), version: Number(version) })
  }
  if (batch.size > MOST_CELLS) throw new Refusal(413, `一次最多保存${MOST_CELLS}个格子`)
  return batch
}

/** The ext fields of articles: cells of sheets that several people edit at once. */
export const cellOperations: Operations = {
  async '/newsExtField/extFields'({ db, form, user, address }) {
    const article = needOwner(db, form.number('newsId'))
    needReader(db, article, user)
    const all = sql<Cell>(db, `SELECT ${columns} FROM cell WHERE newsId = ? ORDER BY id`)
    const extFields = readRows(all, article.id)
    if (!extFields.length) return nothing()
    return ok({ extFields: await readCells(address, extFields, readerOf(db, user, article)) })
  },

  '/newsExtField/setField'({ db, form, needUser }) {
    const user = needUser()
    const k = form.text('k')
    if (!k || !form.has('content')) throw new Refusal(400, '缺少参数')
    return db.transaction(() => {
      const article = needOwner(db, form.number('newsId'))
      needWriterOf(db, article, user, [k])
      const stored = storedCell(db, article.id, k)
      if (stored && stored.version !== form.number('version')) {
        return refuse(30000, '其他人已修改', readerOf(db, user, article)(stored))
      }
      const write = () => writeCell(db, user, article, k, form.text('content'))
      return ok(readerOf(db, user, article)(keepReadable(db, article, user, write)))
    })()
  },

  '/newsExtField/initFields'({ db, form, needUser }) {
    const user = needUser()
    const batch = batchOf(form)
    if (busy.batches > 0) {
      busy.batches--
      return refuse(1300, '系统繁忙，请稍后再试')
    }
    return db.transaction(() => {
      const article = needOwner(db, form.number('newsId'))
      needWriterOf(db, article, user, batch.keys())
      const isStale = [...batch].some(([k, { version }]) => {
        const stored = version === undefined ? undefined : storedCell(db, article.id, k)
        return stored && stored.version !== version
      })
      if (isStale) return refuse(30000, '其他人已修改')
      const compared = comparing()
      keepReadable(db, article, user, () => {
        for (const [k, { content }] of batch) {
          if (content !== undefined) writeCell(db, user, article, k, content, compared)
        }
      })
      return ok()
    })()
  },

  /**
   * What changed within a day, or since the time `since` (the newest `dateUpdate` a caller holds,
   * itself included): callers keep the highest version of each cell, so too much does no harm.
   */
  async '/newsExtField/dynamic'({ db, form, user, address }) {
    const article = needOwner(db, form.number('newsId'))
    needReader(db, article, user)
    const yesterday = localTime(new Date(Date.now() - 24 * 3600_000))
    const since = sql<Cell>(
      db,
      `SELECT ${columns} FROM cell WHERE newsId = ? AND dateUpdate >= ? ORDER BY dateUpdate, id`,
    )
    const changed = readRows(since, article.id, form.text('since') || yesterday)
    if (!changed.length) return nothing()
    return ok(await readCells(address, changed, readerOf(db, user, article)))
  },
}
