import { sendMessage } from '../api/friends.ts'
import { addMember, createOrganisation } from '../api/organisations.ts'
import { insertArticle, type Article } from '../articles/articles.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { giveWorks } from '../makers/jobs.ts'
import { hashPassword } from '../people/access.ts'
import { createUser } from '../people/createUser.ts'
import { changePurse, toCents } from '../shop/money.ts'
import { demoCells, demoText, type Template, type Writing } from './demoCells.ts'
import { addPurchases, type Address, type Purchase } from './purchases.ts'
import { addFriend, addTalk, type Talk } from './talks.ts'

/** A document of a demo account. Where it names no organisation it is private, or public to all. */
interface Document extends Partial<
  Pick<
    Article,
    | 'categoryId'
    | 'title'
    | 'content'
    | 'descript'
    | 'keywords'
    | 'tags'
    | 'audio'
    | 'income'
    | 'video'
    | 'author'
    | 'pic'
  >
> {
  /** The way of thinking of its sheets, where `audio` doesn't name it. */
  mode?: number
  /** Other fields of the article, as numbers: `status2`, `numberExt2` (1 = starred) and so on. */
  numbers?: Partial<Pick<Article, 'status2' | 'numberExt1' | 'numberExt2' | 'paixu' | 'signType'>>
  isDraft?: boolean
  /** Shown to the members of the author's own organisation, who may edit it. */
  shared?: boolean
  /** The mobile number of a friend who wrote what begins with the friend's name. */
  with?: string
  /** How long ago it was written, so that a fresh install looks used. */
  daysAgo?: number
  extJson?: Record<string, unknown>
  /** What its text is made of, where its sheets lie there. */
  parts?: unknown[]
  /** What stands in its sheets, one entry for each sheet of the mode that `audio` names. */
  sheets?: Writing[]
  /** Documents that belong to it, by the field that names them. */
  linked?: Partial<Record<'audio' | 'tags' | 'author', Document>>
  /** Records of the steps that its content lists, by their titles. */
  steps?: Record<string, Document>
}

const PLAY_STEPS = 188019
const DOCUMENTS = 102500

interface Person {
  mobile: string
  nick: string
  avatarUrl?: string
  city?: string
  isAdmin?: boolean
  isSeller?: boolean
  points?: number
  /** Balance, as "20.00". */
  yuan?: string
  ext?: Record<string, unknown>
  documents?: Document[]
  /** What the AI has made for them. */
  works?: Parameters<typeof giveWorks>[2]
  /** Addresses; orders go to the first one. */
  addresses?: Address[]
  /** Yuan off, and from which price on. */
  coupons?: { name: string; yuan: string; from: string }[]
  orders?: Purchase[]
  /** Records of the JSON store by type. */
  records?: Record<string, unknown>
}

/** people.json: people are named by their mobile number. */
export interface People {
  people: Person[]
  /** The first member administers; `remark` "organize" marks a company, "key,id" a circle. */
  organisations?: {
    id?: number
    name: string
    remark?: string
    members: string[]
    joinKey?: string
  }[]
  /** Documents that somebody keeps at hand; they belong to the company, whose members read them. */
  favourites?: { of: string; document: string; company: string }[]
  /** One that tells of a tip brings the money. */
  messages?: { from: string; to: string; text: string; tip?: string }[]
  /** What people handed in, for somebody to decide on. */
  entries?: { from: string; to: string; itemId: number; answers: Record<string, string> }[]
  certificates?: {
    holder: string
    issuer: string
    prize: number
    kind: string
    /** The line of the kind on the page of kinds. */
    speciality: number
    certNo: string
    name: string
    idcard: string
  }[]
  /** Goods name them by their id. */
  shops?: { id: number; name: string; boss: string }[]
  talks?: Talk[]
}

/** The template of the way of thinking that a document's sheets are made in. */
export function templateOf(db: Db, { mode, audio, title }: Document): Template {
  const found = sql<{ extJson: string }>(db, 'SELECT extJson FROM category WHERE id = ?').get(
    mode ?? audio?.split(',')[1],
  )
  if (!found) throw new Error(`no mode for the sheets of "${title}"`)
  return JSON.parse((JSON.parse(found.extJson) as { data: string }).data) as Template
}

/** The list of a play's steps with the records that they have. */
function withSteps(content = '', ids: ReadonlyMap<string, number>): string {
  const play = JSON.parse(content) as { items: { title: string; id: number }[] }
  for (const item of play.items) item.id = ids.get(item.title) ?? item.id
  return JSON.stringify(play)
}

export function addDocument(db: Db, uid: number, organizeId: number, document: Document): number {
  const {
    numbers,
    isDraft,
    shared,
    daysAgo = 0,
    extJson,
    parts,
    sheets,
    mode: _,
    with: _friend,
    linked = {},
    steps = {},
    ...texts
  } = document
  const date = localTime(new Date(Date.now() - daysAgo * 24 * 3600_000))
  const part = (more: Document) =>
    addDocument(db, uid, organizeId, { isDraft, daysAgo, descript: '二级', ...more })

  // Sheets of a project are cells of their own; all others lie in the text.
  const hasCells = document.audio?.startsWith('project')
  const title = document.title ?? ''
  const text = sheets && !hasCells ? demoText(templateOf(db, document), title, sheets) : undefined
  const links = Object.entries(linked).map(([field, one]) => [
    field,
    String(part({ categoryId: DOCUMENTS, ...one })),
  ])
  const ids = Object.entries(steps).map(
    ([name, one]) => [name, part({ categoryId: PLAY_STEPS, title: name, ...one })] as const,
  )
  const newsId = insertArticle(db, {
    content: text ?? parts?.map((one) => JSON.stringify(one)).join('||||') ?? ' ',
    descript: '更新',
    ...texts,
    ...(ids.length && { content: withSteps(document.content, new Map(ids)) }),
    ...(Object.fromEntries(links) as Partial<Article>),
    ...numbers,
    uid,
    isDraft: isDraft ? 1 : 0,
    organizeId: shared ? organizeId : 0,
    organizeEditable: shared ? 1 : 0,
    dateAdd: date,
    extJson: extJson ? JSON.stringify(extJson) : '',
  })
  if (!sheets || !hasCells) return newsId
  const add = sql(
    db,
    'INSERT INTO cell (newsId, k, uidLast, dateUpdate, content) VALUES (?, ?, ?, ?, ?)',
  )
  const cells = demoCells(templateOf(db, document), title, sheets)
  for (const [k, content] of Object.entries(cells)) {
    add.run(newsId, k, uid, date, JSON.stringify(content))
  }
  return newsId
}

/** Adds the demo accounts, which all sign in with this password, and what belongs to them. */
export async function loadPeople(db: Db, content: People, password: string): Promise<void> {
  const ids = new Map<string, number>()
  const idOf = (mobile: string) => {
    const id = ids.get(mobile)
    if (!id) throw new Error(`people.json: nobody has the number ${mobile}`)
    return id
  }
  for (const person of content.people) {
    const { mobile, nick, avatarUrl, city, isAdmin, isSeller, points = 0, yuan = '0' } = person
    const ext = JSON.stringify(person.ext ?? {})
    const account = { mobile, nick, avatarUrl, city, isAdmin, isSeller, ext }
    const uid = createUser(db, { ...account, password: await hashPassword(password) }, points)
    ids.set(mobile, uid)
    const cents = toCents(yuan)
    if (cents) changePurse(db, uid, { kind: 'grant', cents, remark: '体验金' })
    // As after registration: everybody has an organisation of their own, named after the user id.
    const organizeId = createOrganisation(db, uid, String(uid))
    addPurchases(db, uid, person)
    giveWorks(db, uid, person.works ?? [])
    for (const document of person.documents ?? []) addDocument(db, uid, organizeId, document)
    for (const [type, value] of Object.entries(person.records ?? {})) {
      const content = JSON.stringify(value)
      insertRow(db, 'jsonRecord', { uid, type, content, dateUpdate: localTime() })
    }
  }
  for (const { mobile, documents = [] } of content.people) {
    for (const { title = '', with: friend } of documents) {
      if (friend) addFriend(db, title, idOf(mobile), idOf(friend))
    }
  }
  for (const { id, name, remark, members, joinKey } of content.organisations ?? []) {
    const adminUid = idOf(members[0] ?? '')
    const row = { id, name, remark, adminUid, dateAdd: localTime() }
    const organizeId = insertRow(db, 'organisation', row)
    members.forEach((mobile, at) => addMember(db, organizeId, idOf(mobile), at === 0))
    if (joinKey) {
      const minutes = 100 * 365 * 24 * 60
      const expires = Date.now() + minutes * 60_000
      insertRow(db, 'joinKey', { joinKey, organizeId, minutes, expires })
    }
  }
  for (const { of, document: title, company } of content.favourites ?? []) {
    const find = (table: string, name: string, value: string) =>
      sql<number>(db, `SELECT id FROM ${table} WHERE ${name} = ?`).pluck().get(value)!
    const id = find('article', 'title', title)
    const groupID = find('organisation', 'name', company)
    sql(db, 'UPDATE article SET organizeId = ?, organizeEditable = 1 WHERE id = ?').run(groupID, id)
    const entry = { id, type: 'Meeting', title, groupID }
    insertRow(db, 'jsonRecord', {
      uid: idOf(of),
      type: 'myFavorite',
      refId: String(id),
      content: JSON.stringify(entry),
      dateUpdate: localTime(),
    })
  }
  for (const talk of content.talks ?? []) addTalk(db, talk, idOf)
  for (const { id, name, boss } of content.shops ?? []) {
    insertRow(db, 'subShop', { id, name, bossUid: idOf(boss), dateAdd: localTime() })
  }
  for (const { from, to, itemId, answers } of content.entries ?? []) {
    insertRow(db, 'entry', {
      yuyueId: itemId,
      uid: idOf(from),
      remark: String(idOf(to)),
      extJson: JSON.stringify(answers),
      dateAdd: localTime(),
    })
  }
  for (const { holder, issuer, kind, ...given } of content.certificates ?? []) {
    insertRow(db, 'certificate', {
      ...given,
      certName: `${kind}证书`,
      uid: idOf(holder),
      issuer: idOf(issuer),
      cover: 12,
      type: '教练类',
      dateAdd: localTime(),
    })
  }
  for (const { from, to, text, tip } of content.messages ?? []) {
    sendMessage(db, idOf(from), idOf(to), text)
    if (tip)
      changePurse(db, idOf(to), {
        kind: 'invite',
        cents: toCents(tip),
        remark: `打赏${Number(tip)}元`,
      })
  }
}

/** What was there from the start is no news: the first thing people see is no dialog. */
export function readAllMessages(db: Db) {
  // An hour lies between, so that whoever writes at once is heard.
  const seen = new Date(Date.now() - 3600_000)
  sql(db, 'UPDATE message SET dateAdd = ?').run(localTime(seen))
  sql(db, "UPDATE user SET ext = json_set(ext, '$.newmess', ?)").run(seen.getTime())
}
