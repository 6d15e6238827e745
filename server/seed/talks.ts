/*
 * Sets up documents that two accounts share. addTalk inserts a new article and fills its tables
 * cell by cell, while addFriend gives some cells of an existing article to a second person. Both
 * store the two people in `userList`, the author first, and let the friend in as a guest. Who
 * wrote a cell is told by its uidLast.
 */
import { homeGroup } from '../../src/settings/deployment.ts'
import { isGrid } from '../../src/sheets/core/cells.ts'
import { newSheet } from '../../src/sheets/core/newSheet.ts'
import { tableFields, type Section } from '../../src/sheets/core/togetherLayout.ts'
import { textToHtml } from '../../src/text/html.ts'
import { insertArticle, updateArticle } from '../articles/articles.ts'
import { articleKeyOf, enterAsGuest } from '../articles/guests.ts'
import { localTime, sql, type Db } from '../db.ts'

/** A table that two people wrote in: texts by its columns, those of the friend where theirs are. */
interface Table {
  section: Section
  title: string
  heads?: string
  /**
   * The place in the list is the column: the first text goes to td1_1. An empty string leaves its
   * column to the other person or to the sheet's own content.
   */
  texts?: string[]
  theirs?: string[]
  summary?: string
}

/** A document that friends wrote together; people are named by their mobile number. */
export interface Talk {
  from: string
  with: string
  title: string
  keywords: string
  audio: string
  daysAgo: number
  tables: Table[]
}

const paragraphs = (text: string) =>
  text
    .split('\n')
    .map((line) => `<p>${textToHtml(line)}</p>`)
    .join('')

/** Tables behind the first of a section have numbers between its and the next hundred thousand. */
const tableNumber = (at: number) => (at ? at * 100_000 - 50_000 : 0)

/**
 * Keeps the order of `uids`, on which the callers rely for author and friend. Ids are stored as
 * strings, and one that isn't in the user table throws.
 */
function participants(db: Db, ...uids: number[]) {
  const person = sql<{ id: number; name: string; pic: string }>(
    db,
    'SELECT id, nick AS name, avatarUrl AS pic FROM user WHERE id = ?',
  )
  return uids.map((uid) => {
    const found = person.get(uid)!
    return { ...found, id: String(found.id) }
  })
}

/** As if the friend had opened the author's link. */
const letIn = (db: Db, article: { id: number; uid: number; organizeId: number }, friend: number) =>
  enterAsGuest(db, friend, articleKeyOf(db, article.uid, article))

/** Makes a friend the writer of the cells in somebody's document that begin with the friend's name. */
export function addFriend(db: Db, title: string, mine: number, theirs: number) {
  const userList = participants(db, mine, theirs)
  const article = sql<{ id: number; uid: number; organizeId: number }>(
    db,
    'SELECT id, uid, organizeId FROM article WHERE title = ? AND uid = ?',
  ).get(title, mine)!
  const { id: newsId } = article
  letIn(db, article, theirs)
  updateArticle(db, newsId, { extJson: JSON.stringify({ userList }) })
  // instr gives 0 where no paragraph starts with the friend's name, and such cells keep their
  // writer and version.
  sql(
    db,
    'UPDATE cell SET uidLast = ?, version = version + 1 WHERE newsId = ? AND instr(content, ?)',
  ).run(theirs, newsId, `<p>${userList[1]!.name}：`)
}

export function addTalk(db: Db, talk: Talk, idOf: (mobile: string) => number) {
  const { title, keywords, audio, daysAgo, tables } = talk
  const [mine, theirs] = [idOf(talk.from), idOf(talk.with)]
  const date = localTime(new Date(Date.now() - daysAgo * 24 * 3600_000))
  const userList = participants(db, mine, theirs)
  const newsId = insertArticle(db, {
    categoryId: 102500,
    title,
    keywords,
    audio,
    content: ' ',
    descript: '更新',
    author: userList[0]!.name,
    uid: mine,
    organizeId: homeGroup.id,
    organizeEditable: 1,
    dateAdd: date,
    extJson: JSON.stringify({ userList }),
  })
  letIn(db, { id: newsId, uid: mine, organizeId: homeGroup.id }, theirs)
  const add = sql(
    db,
    `INSERT INTO cell (newsId, k, version, uidLast, dateUpdate, content) VALUES (?, ?, ?, ?, ?, ?)`,
  )
  for (const [at, table] of tables.entries()) {
    const { section, heads: biaoti, texts = [], summary = '' } = table
    const sheet = newSheet({ biaoti }, 'liushui')!
    if (isGrid(sheet)) continue
    // Only earlier tables of the same section count: the first gets 0, the second 50000, the third
    // 150000.
    const number = tableNumber(tables.slice(0, at).filter((one) => one.section === section).length)
    const start = `${section}_${number}_`
    // Maps a cell's key to its writer and text. The friend's list comes second, so where both
    // filled a column the later entry wins and the friend is the writer. Empty texts are filtered
    // out first; otherwise a gap in `theirs` would wipe what the author wrote there.
    const written = new Map([
      [`${start}biaoti`, { uid: mine, text: table.title }],
      [`${start}onezong`, { uid: mine, text: summary }],
      ...[texts, table.theirs ?? []].flatMap((list, by) =>
        list
          .map((text, column) => {
            const uid = by ? theirs : mine
            return [`${start}td1_${column + 1}`, { uid, text }] as const
          })
          .filter(([, { text }]) => text),
      ),
    ])
    // The sheet decides which cells exist: a text whose key isn't among its fields is not stored.
    // Cells that nobody wrote in keep the sheet's content, count as the author's and have version
    // 1, the written ones version 2.
    for (const { k, content } of tableFields(section, number, sheet)) {
      const { uid, text } = written.get(k) ?? { uid: mine, text: '' }
      const data = text ? paragraphs(text) : content.data
      add.run(newsId, k, text ? 2 : 1, uid, date, JSON.stringify({ ...content, data }))
    }
  }
}
