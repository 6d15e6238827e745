/*
 * Calls every registered operation against a town full of private rows, once as a guest and once
 * as a signed-in stranger. `privateTown` plants the secret mark and hands back `asked`, the forms
 * to send with each path. The first test compares the paths that answer guests with the list
 * `open`; the second looks for the mark in the answers and for lost rows in the database. Since
 * the paths come from `operations`, a new one is tested without being added here, but needs a line
 * in `open` if guests may use it.
 */
import { expect, test } from 'vitest'
import { insertArticle } from '../articles/articles.ts'
import { localTime, type Db } from '../db.ts'
import { testServer } from '../testing.ts'
import { operations } from './index.ts'

/** Stands in everything that only the owner or the organisation may read. */
const SECRET = '机密'

/** What answers people who aren't signed in. Each line says why; all else refuses them. */
const open: Record<string, string> = {
  '/user/loginout': 'ends the token that it is given, and has none to end',
  '/common/region/v2/province': 'names of places',
  '/common/region/v2/child': 'names of places',
  '/cms/category/info': 'the catalogue of tools is for everybody',
  '/cms/category/list': 'the catalogue of tools is for everybody',
  '/cms/page/info/v2': 'menus and texts of the app',
  '/config/value': 'settings that the app reads before anybody signs in',
  '/config/values': 'settings that the app reads before anybody signs in',
  '/yuyue/info': 'questionnaires are answered without a login',
  '/yuyue/join': 'questionnaires are answered without a login',
  '/shop/goods/category/all': 'the shop window',
  '/shop/goods/list/v2': 'the shop window',
  '/shop/goods/detail': 'the shop window',
  '/shop/goods/price': 'the shop window',
  '/shop/subshop/list': 'the shop window',
  '/shop/subshop/detail/v2': 'the shop window',
  '/banner/list': 'the shop window',
  '/order/set': 'where returned goods are sent',
  '/makerCertificate/search': 'whoever knows number and holder may check a certificate',
  '/user/anonymous/info': 'name and picture, which stand beside what somebody published',
}

/** One row of everything that belongs to somebody, and the ids by which a stranger may ask for it. */
function privateTown() {
  const { db, person, organisation, ...server } = testServer()
  const owner = person('主人').uid
  const organizeId = organisation(owner)
  const now = localTime()
  const add = (table: string, row: Record<string, unknown>) => {
    const names = Object.keys(row)
    const values = names.map((name) => `@${name}`).join()
    return Number(
      db.prepare(`INSERT INTO ${table} (${names.join()}) VALUES (${values})`).run(row)
        .lastInsertRowid,
    )
  }
  db.prepare('UPDATE user SET mobile = ?, email = ?, ext = ? WHERE id = ?').run(
    `1${SECRET}`,
    `${SECRET}@example.com`,
    `{"note":"${SECRET}"}`,
    owner,
  )
  db.prepare('UPDATE organisation SET name = ?').run(SECRET)
  const text = { title: SECRET, content: SECRET, keywords: SECRET, extJson: `{"a":"${SECRET}"}` }
  const draft = insertArticle(db, { uid: owner, isDraft: 1, ...text })
  const shared = insertArticle(db, { uid: owner, organizeId, organizeEditable: 1, ...text })
  // One article is private to its owner, the other is shared within the organisation, so both ways
  // to the rights on an article are tried.
  for (const newsId of [draft, shared]) {
    add('cell', { newsId, k: 'k', uidLast: owner, dateUpdate: now, content: SECRET })
    add('comment', { newsId, uid: owner, content: SECRET, dateAdd: now })
    // Expiry is compared as text, and "9999" sorts after any present date, so the row doesn't run
    // out.
    add('tempData', { key: String(newsId), newsId, expires: '9999', content: SECRET })
  }
  add('jsonRecord', { uid: owner, type: 't', refId: '1', content: SECRET, dateUpdate: now })
  add('organiseNotice', { organizeId, uid: owner, title: SECRET, content: SECRET, dateAdd: now })
  // Here the expiry is a number in milliseconds: 480 minutes are 28,800,000 ms from now.
  add('joinKey', { joinKey: SECRET, organizeId, minutes: 480, expires: Date.now() + 480 * 60_000 })
  add('message', { owner, other: owner, uidReceive: owner, txt: SECRET, dateAdd: now })
  add('address', { uid: owner, linkMan: SECRET, mobile: SECRET, address: SECRET })
  // The title isn't secret, as guests may read a questionnaire; the remark in the entry below is.
  const item = add('entryItem', { uid: owner, categoryId: 1, title: '问卷', createTime: now })
  add('entry', { yuyueId: item, uid: owner, remark: SECRET, dateAdd: now })
  // Number and name equal the `certNo` and `name` that the forms send, so the open search can find
  // this row. What must stay hidden then is the middle of `idcard`.
  const certificate = { certName: '证书', certNo: '1', name: '改', idcard: `1101${SECRET}02X` }
  add('certificate', {
    ...certificate,
    uid: owner,
    issuer: owner,
    prize: 1,
    cover: 1,
    dateAdd: now,
  })
  const order = { uid: owner, status: 1, cents: 1, score: 0, autoDeliver: 0, remark: SECRET }
  const orderId = add('shopOrder', { ...order, receiver: `{"linkMan":"${SECRET}"}`, dateAdd: now })
  add('refundCase', { orderId, type: 0, reason: SECRET, remark: '', pic: '', dateAdd: now })
  add('payment', { id: 'pay', uid: owner, cents: 1, name: SECRET, orderId, dateAdd: now })
  add('purse', { uid: owner, cents: 100, score: 100 })

  // What is for everybody, under the same ids.
  add('category', { id: 1, name: '工具' })
  // Page and setting are keyed by the draft's id, because that is what the forms send as `key` and
  // `keys`. Otherwise the open operations would find nothing to answer with.
  add('page', { key: draft, content: '菜单' })
  add('config', { key: String(draft), value: '设置' })
  add('goods', { id: 1, categoryId: 1, name: '商品', dateAdd: now })
  // The goods are on show, but the content of this chapter isn't.
  add('readingItem', { id: 1, goodsId: 1, name: '第一章', kind: 'chapter', content: SECRET })
  add('banner', { id: 1, type: '0', picUrl: '/a.png' })
  add('subShop', { id: 1, name: '店铺', bossUid: owner, dateAdd: now })
  add('coupon', { uid: owner, name: SECRET, money: 1, dateAdd: now })
  add('couponCard', { number: SECRET, pwd: SECRET, name: SECRET, money: 1 })

  // Each operation picks the fields it knows out of one big form, so a new operation with a field
  // of its own needs it added here, or it may refuse for lack of it and prove nothing.
  const place = { organizeId, uid: owner, orderId, yuyueId: item, outTradeId: 'pay', goodsId: 1 }
  const words = { title: '改', content: '改', name: '改', nick: '改', reason: '改', k: 'k' }
  const rest = {
    certNo: 1,
    version: 1,
    categoryId: 1,
    type: 0,
    pageSize: 100,
    pid: 110000,
    keys: draft,
  }
  // Rows of the other tables are the first ones there.
  const asked = [draft, shared, owner, organizeId, orderId, item, 1].map((id) => {
    // `newsId` names an article in each form: the shared one along with its own id, the draft in
    // all the others.
    const newsId = id === shared ? shared : draft
    return { ...place, ...words, ...rest, id, newsId, refId: newsId, key: newsId }
  })
  return { ...server, db, person, asked }
}

/** All rows that people made. */
function rowsOf(db: Db): Set<string> {
  const tables = db.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all()
  // Counted for everybody who looks.
  const mine = (tables as string[]).filter((name) => !/^(sqlite_|(article|goods)Count$)/.test(name))
  // The table's name goes in front, so that equal rows of two tables stay apart. A changed row
  // gives another string, and its old one is then gone.
  return new Set(
    mine.flatMap((name) =>
      (db.prepare(`SELECT * FROM ${name}`).all() as object[]).map(
        (row) => name + JSON.stringify(row),
      ),
    ),
  )
}

test(
  'nobody is answered without a login, but where it is for everybody',
  { timeout: 30_000 },
  async () => {
    const { call, asked } = privateTown()
    const answering = new Set<string>()
    for (const path of Object.keys(operations)) {
      for (const fields of asked) {
        const { code } = await call(`/kestweb${path}`, fields)
        // A crash is noted under a name that `open` can't contain, so it fails the comparison
        // below instead of passing as a refusal.
        if (code === 500) answering.add(`${path} fails`)
        if (code === 0) answering.add(path)
      }
    }
    // Works both ways: an unlisted path that answers fails the test, and so does a listed one that
    // no longer does. One answering form is enough for a path to count.
    expect([...answering].toSorted()).toEqual(Object.keys(open).toSorted())
  },
)

test('a stranger sees nothing private and changes nothing', { timeout: 30_000 }, async () => {
  const { db, call, person, asked } = privateTown()
  // Taken before any stranger exists. Rows that strangers add later are allowed; these must all
  // remain as they are.
  const before = [...rowsOf(db)]
  const faults = new Set<string>()
  for (const path of Object.keys(operations)) {
    // A new stranger for each path, since an operation may end the token or change the account it
    // is called with.
    const { token } = person()
    for (const fields of asked) {
      const answer = await call(`/kestweb${path}`, { ...fields, token })
      if (answer.code === 500) faults.add(`${path} fails`)
      if (JSON.stringify(answer).includes(SECRET)) faults.add(`${path} shows`)
    }
    const after = rowsOf(db)
    const lost = before.find((row) => !after.has(row))
    // Stops at once, unlike the other faults, because later paths would meet a town that is
    // already altered.
    if (lost) throw new Error(`${path} changed ${lost}`)
  }
  expect([...faults]).toEqual([])
})
