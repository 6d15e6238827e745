/*
 * Upgrades database files as an earlier release left them and checks what people wrote in them
 * afterwards. `oldDatabase` builds such a file from an SQL fixture plus the changes of one test
 * and closes it; `openDatabase` then brings that same file up to date. The first test goes on to
 * `seed`, which puts content files from a directory of `newDir` into the database, and does both
 * twice. The second looks at memberships and reading rights after opening alone. Expected values
 * rest on the rows in the fixture and in the added SQL, so these change together.
 */
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, test } from 'vitest'
import { createApp } from './app.ts'
import { canRead } from './articles/articleRights.ts'
import { readArticle } from './articles/articles.ts'
import { enterAsGuest } from './articles/guests.ts'
import { openDatabase, type Db } from './db.ts'
import { seed } from './seed/seed.ts'

/**
 * Each call makes a directory of its own, so no test meets the files of another. Keys are paths
 * relative to it.
 */
function newDir(files: Record<string, string> = {}): string {
  const dir = mkdtempSync(join(tmpdir(), 'upgrade-'))
  for (const [name, text] of Object.entries(files)) {
    // A name such as `pages/122-home.json` needs its folder first. `recursive` also lets the
    // second file in `pages` pass, where a plain mkdir would throw because the folder exists.
    mkdirSync(dirname(join(dir, name)), { recursive: true })
    writeFileSync(join(dir, name), text)
  }
  return dir
}

/** A database file as the first version left it, with what people wrote in it. */
function oldDatabase(change = ''): string {
  const file = join(newDir(), 'moravel.db')
  const db = new Database(file)
  db.exec(readFileSync(join(import.meta.dirname, 'fixtures/first-version.sql'), 'utf8'))
  // Runs after the fixture, because the changes alter and fill tables that it creates. `exec`
  // takes several statements at once, which `prepare` would refuse.
  db.exec(change)
  db.close()
  return file
}

/**
 * The table's name is put into the text because SQL binds values with `?`, not names.
 */
const rowsOf = (db: Db, table: string) => db.prepare(`SELECT * FROM ${table}`).all() as object[]

/** The files of a newer version: everything said anew, and something new of each kind. */
const newer = {
  'pages/14-certification.html': '<p>新</p>',
  'pages/122-home.json': '["新"]',
  'pages/1019-menus.json': '["新"]',
  'pages/2001-garden.txt': '新菜单',
  'categories.json': JSON.stringify([
    { id: 122322, pid: 0, name: '工具新名' },
    { id: 106532, pid: 0, name: '基础思考', type: 'corvessa' },
  ]),
  'modes/107005-flow.json': '{ "id": 107005, "pid": 106532, "name": "新流水", "template": {} }',
  'modes/300999-new.json': '{ "id": 300999, "pid": 106532, "name": "新方法", "template": {} }',
  'articles/3900001-guide.md': '---\ntitle: 新导览\ncategoryId: 122322\n---\n新\n',
  'articles/3900999-new.md': '---\ntitle: 新文章\ncategoryId: 122322\n---\n新\n',
  'articles/4401596-taken.md': '---\ntitle: 撞号\ncategoryId: 122322\n---\n撞\n',
  'goods.json':
    '[{ "id": 1402901, "title": "100积分", "price": "2.50" }, { "id": 9, "title": "新", "price": "1" }]',
  'people.json': '{ "people": [{ "mobile": "13900000000", "nick": "没有人" }] }',
}

test('the database of the first version opens with everything in it, and follows newer content', async () => {
  // Each of the first three changes contradicts a file in `newer`: page 14 has other words, page
  // 1019 is gone, and goods 1402901 cost 1 cent instead of 2.50. The second entry nests 20,000
  // brackets, far deeper than any real answer to a form.
  const file = oldDatabase(`
    UPDATE page SET content = '管理员写的' WHERE key = 14;
    DELETE FROM page WHERE key = 1019;
    UPDATE goods SET cents = 1 WHERE id = 1402901;
    INSERT INTO entryItem (id, uid, createTime) VALUES (1, 1000001, '');
    INSERT INTO entry (yuyueId, extJson, dateAdd) VALUES
      (1, '{"q_1":["甲"]}', ''), (1, '${'['.repeat(20_000)}${']'.repeat(20_000)}', '');`)
  const before = new Database(file)
  const db = openDatabase(file)
  // An entry that no answer could hold is blank; the others are as they were.
  expect(rowsOf(db, 'entry')).toMatchObject([{ extJson: '{"q_1":["甲"]}' }, { extJson: '{}' }])
  const untouched = ['user', 'purse', 'cell', 'comment', 'articleFavourite', 'jsonRecord', 'member']
  for (const table of untouched) expect(rowsOf(db, table)).toEqual(rowsOf(before, table))
  expect(rowsOf(db, 'article')).toMatchObject(rowsOf(before, 'article'))
  expect(rowsOf(db, 'article')[0]).toHaveProperty('revision', 1)
  // Taken after opening and before seeding, so the comparison below shows what `seed` alone did to
  // these tables.
  const kept = untouched.map((table) => rowsOf(db, table))
  before.close()

  await seed(db, newDir(newer))
  expect(untouched.map((table) => rowsOf(db, table))).toEqual(kept)
  const pages = new Map(
    (rowsOf(db, 'page') as { key: number; content: string }[]).map((row) => [row.key, row.content]),
  )
  // Page 14 keeps the words set by hand although a file offers others, page 122 takes the file's,
  // and page 2001 is new. Other pages aren't compared here.
  expect(Object.fromEntries(pages)).toMatchObject({
    14: '管理员写的',
    122: '["新"]',
    2001: '新菜单',
  })
  // A deleted page stays deleted, although `pages/1019-menus.json` is among the files. It needs
  // its own check, since `toMatchObject` passes over additional keys.
  expect(pages.has(1019)).toBe(false)
  // `pluck` gives the first column itself instead of a row. Without a row the result is undefined,
  // so a missing one fails the checks below as well.
  const one = (text: string, id: number) => db.prepare(text).pluck().get(id)
  // Files in `modes` end up as rows of `category`: 107005 gets a new name, and 300999 is added.
  expect(one('SELECT name FROM category WHERE id = ?', 107005)).toBe('新流水')
  expect(one('SELECT name FROM category WHERE id = ?', 300999)).toBe('新方法')
  expect(one('SELECT content FROM articleText WHERE newsId = ?', 3900001)).toBe('<p>新</p>\n')
  expect(one('SELECT title FROM article WHERE id = ?', 3900999)).toBe('新文章')
  // The file for 4401596 is titled 撞号, but the article that already has this id keeps its own
  // title. Article 3900001 above does take its file's text.
  expect(one('SELECT title FROM article WHERE id = ?', 4401596)).toBe('给自己的信')
  // The price set by hand survives the file's 2.50. For the new goods 9, the price "1" is stored
  // as 100 cents.
  expect(one('SELECT cents FROM goods WHERE id = ?', 1402901)).toBe(1)
  expect(one('SELECT cents FROM goods WHERE id = ?', 9)).toBe(100)

  // An account from the old file must still get in with its old password and have the same uid.
  const body = new URLSearchParams({ mobile: '13800138001', pwd: 'walk-through-1' })
  const app = createApp({ db, dataDir: newDir() })
  const answer = await app.request('/kestweb/user/m/login', { method: 'POST', body })
  expect(await answer.json()).toMatchObject({ code: 0, data: { uid: 1000001 } })
  db.close()

  // Opened again, nothing runs a second time, and the files' latest word stands.
  const again = openDatabase(file)
  // The later key wins in the spread, so only page 122 differs from the first seeding.
  await seed(again, newDir({ ...newer, 'pages/122-home.json': '["最新"]' }))
  expect(rowsOf(again, 'page')).toContainEqual(
    expect.objectContaining({ key: 122, content: '["最新"]' }),
  )
  again.close()
})

test('who had joined by a link keeps what they were sent, and is no member any more', async () => {
  // 小满 shared with 一鸣 (1000002), who filed one document, joined a play and spoke in an evening.
  const [filed, inside, play, evening, diary, talk] = [
    5_000_001, 5_000_002, 5_000_003, 5_000_004, 5_000_005, 5_000_006,
  ] as const
  // Gives the SQL for one article. Each one's text names `inside`, and `more` sets further
  // columns. An `organizeId` of 0 also turns `organizeEditable` off.
  const article = (id: number, more = '', organizeId = 2000001, uid = 1000001) =>
    `INSERT INTO article (id, uid, organizeId, organizeEditable, dateAdd, dateUpdate) VALUES
       (${id}, ${uid}, ${organizeId}, ${organizeId ? 1 : 0}, '', '');
     INSERT INTO articleText (newsId, content) VALUES (${id}, '{"id":${inside}}');
     ${more && `UPDATE article SET ${more} WHERE id = ${id};`}`
  const record = `title = '记录【参与】'`
  const file = oldDatabase(`
    CREATE TABLE migration (name TEXT PRIMARY KEY, dateAdd TEXT NOT NULL);
    INSERT INTO migration VALUES ('027-members-by-link.sql', '');
    ALTER TABLE member ADD COLUMN isReader INTEGER NOT NULL DEFAULT 0;
    INSERT INTO joinKey VALUES ('oldkey', 2000001, 52560000, 9952413113476);
    INSERT INTO member (organizeId, uid, dateAdd, isReader, isAdmin) VALUES
      (2000001, 1000002, '', 0, 0), (2000001, 1000003, '', 0, 0), (2000004, 1000003, '', 1, 0);
    ${article(filed) + article(inside) + article(diary) + article(talk, '', 885)}
    ${article(play, 'categoryId = 184611') + article(evening, 'categoryId = 181657')}
    ${article(5_000_010, `${record}, audio = 'project,1,2,0||/pages/think/project?groupKey%3Doldkey＆id%3D${filed}'`, 0, 1000002)}
    ${article(5_000_011, `${record}, categoryId = 184611, keywords = '${play}'`, 0, 1000002)}
    ${article(5_000_012, `categoryId = 181707, keywords = '${evening}'`, 2000001, 1000002)}
    ${article(5_000_013, "categoryId = 199310, title = '1000001'", 2000004, 1000002)}
    ${article(5_000_014, "audio = 'album,1,1,0'", 0, 1000002)}
    UPDATE articleText SET content = '[{"link":"/pages/think/project?groupKey=oldkey&id=${filed}"}]'
      WHERE newsId = 5000014;`)
  const db = openDatabase(file)
  const members = db.prepare('SELECT uid FROM member WHERE organizeId = ? ORDER BY uid').pluck()
  // The joiners' rows from the setup are gone: 1000002 and 1000003 from organisation 2000001, and
  // 1000003, marked `isReader`, from 2000004.
  expect(members.all(2000001)).toEqual([1000001])
  expect(members.all(2000004)).toEqual([1000001, 1000002])
  const owner = db.prepare('SELECT uid FROM article WHERE id = ?').pluck()
  // The setup gave this article to 1000002, with 1000001 as its title. Opening the file made
  // 1000001 its owner.
  expect(owner.get(5_000_013)).toBe(1000001)

  // They opened it by that key. Whoever reads their album doesn't.
  expect(readArticle(db, 5_000_014)?.content).toBe(
    `[{"link":"/pages/think/project?groupKey=&id=${filed}"}]`,
  )

  // Answers come in the order filed, inside, play, evening, diary, talk. `isAdmin` is false so
  // that no administrator's right hides a missing one.
  const seen = (uid: number) =>
    [filed, inside, play, evening, diary, talk].map((id) =>
      canRead(db, readArticle(db, id)!, { id: uid, isAdmin: false }),
    )
  // Articles of 1000002 name filed, play and evening, and the text of filed names inside. None of
  // them names diary, which stays shut. Talk belongs to organisation 885 and is open to 1000003
  // too.
  expect(seen(1000002)).toEqual([true, true, true, true, false, true])
  // The old link opens the same to whoever has it.
  expect(seen(1000003)).toEqual([false, false, false, false, false, true])
  // Has to come after the check above, because entering changes what 1000003 may read. The key
  // opens the shared articles but still not diary.
  expect(enterAsGuest(db, 1000003, 'oldkey')).toBe(true)
  expect(seen(1000003)).toEqual([true, true, true, true, false, true])
  db.close()
})
