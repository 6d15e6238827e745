import { randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { insertArticle, type Article } from '../articles.ts'
import { localTime, sql, type Db } from '../db.ts'
import { loadGoods, type GoodsEntry } from '../goods.ts'
import { issueVoucher } from '../money.ts'
import { Content } from './content.ts'
import { loadPeople, type People } from './people.ts'

interface Category {
  id: number
  pid: number
  name: string
  tenant?: string
  type?: string
  key?: string
  remark?: string
  pic?: string
  icon?: string
  linkUrl?: string
  keywords?: string
  descript?: string
  paixu?: number
}

/** A way of thinking: a category whose extension object holds the template of its sheets. */
interface Mode extends Category {
  template: Record<string, unknown>
}

const categoryFields = [
  'id',
  'pid',
  'tenant',
  'name',
  'type',
  'key',
  'remark',
  'pic',
  'icon',
  'linkUrl',
  'keywords',
  'descript',
  'paixu',
] as const

/** What the head of an article file may set; the others are the text below it and the file's id. */
const articleHead = new Set<string>([
  'title',
  'categoryId',
  'descript',
  'keywords',
  'tags',
  'audio',
  'video',
  'pic',
  'author',
  'address',
  'income',
  'status2',
  'isRecommend',
  'dateAdd',
  'extJson',
] satisfies (keyof Article)[])

function loadPages(db: Db, content: Content) {
  for (const { id, text } of content.files('pages')) {
    const [head = '', title = ''] = /^<!-- title: (.*?) -->\n?/.exec(text) ?? []
    sql(db, 'INSERT INTO page (key, title, content) VALUES (?, ?, ?)').run(
      id,
      title,
      text.slice(head.length),
    )
  }
}

function loadCategories(db: Db, content: Content) {
  const places = new Map<number, string>()
  const rows: { file: string; category: Category; extJson: string }[] = []
  for (const category of content.json<Category[]>('categories.json', [])) {
    rows.push({ file: 'categories.json', category, extJson: '' })
  }
  for (const { id, file, text } of content.files('modes')) {
    const mode = content.json<Mode | null>(file, null, text)
    if (!mode) continue
    if (mode.id !== id) content.faults.push(`${file}: holds the id ${mode.id}`)
    const extJson = JSON.stringify({ data: JSON.stringify(mode.template) })
    rows.push({ file, category: mode, extJson })
  }
  const insert = db.prepare(
    `INSERT OR IGNORE INTO category (${categoryFields.join()}, extJson)
     VALUES (${categoryFields.map(() => '?').join()}, ?)`,
  )
  for (const { file, category, extJson } of rows) {
    const twin = places.get(category.id)
    if (twin) content.faults.push(`${file}: category ${category.id} is also in ${twin}`)
    places.set(category.id, file)
    const defaults: Record<string, string | number> = { pid: 0, paixu: 0 }
    insert.run(...categoryFields.map((name) => category[name] ?? defaults[name] ?? ''), extJson)
  }
  for (const { file, category } of rows) {
    if (category.pid && !places.has(category.pid)) {
      content.faults.push(
        `${file}: category ${category.id} lies in ${category.pid}, which is missing`,
      )
    }
  }
}

async function loadArticles(db: Db, content: Content) {
  const { default: MarkdownIt } = await import('markdown-it')
  const markdown = new MarkdownIt({ html: true })
  for (const { id, file, text } of content.files('articles')) {
    const [, head, body] = /^---\n([^]*?)\n---\n?([^]*)$/.exec(text) ?? []
    if (head === undefined || body === undefined) {
      content.faults.push(`${file}: begins without a head between "---" lines`)
      continue
    }
    const values: Record<string, string> = {}
    for (const line of head.split('\n').filter(Boolean)) {
      const [, name = '', value = ''] = /^(\w+): *(.*)$/.exec(line) ?? []
      if (articleHead.has(name)) values[name] = value
      else content.faults.push(`${file}: unknown line "${line}"`)
    }
    if (values.extJson) content.json(`${file}: extJson`, {}, values.extJson)
    const category = Number(values.categoryId ?? 0)
    if (category && !sql(db, 'SELECT 1 FROM category WHERE id = ?').get(category)) {
      content.faults.push(`${file}: category ${category} is missing`)
    }
    insertArticle(db, { ...values, id, content: markdown.render(body) } as Partial<Article>)
  }
}

function loadWords(db: Db, content: Content) {
  for (const word of content.json<string[]>('words.json', [])) {
    sql(db, 'INSERT OR IGNORE INTO bannedWord (word) VALUES (?)').run(word)
  }
}

/** What people can hand in entries to, under the ids that the app knows. */
function loadEntryItems(db: Db, content: Content) {
  const items = content.json<{ id: number; categoryId?: number; title: string }[]>(
    'entries.json',
    [],
  )
  for (const { id, categoryId = 0, title } of items) {
    sql(db, 'INSERT INTO entryItem (id, categoryId, title, createTime) VALUES (?, ?, ?, ?)').run(
      id,
      categoryId,
      title,
      localTime(),
    )
  }
}

/** The demo accounts share a password, which is drawn and shown this once unless it is set. */
async function addPeople(db: Db, content: Content) {
  const people = content.json<People | null>('people.json', null)
  if (!people) return
  const set = process.env.DEMO_PASSWORD
  const password = set || randomBytes(6).toString('hex')
  await loadPeople(db, people, password)
  const numbers = people.people.map(({ mobile }) => mobile).join(', ')
  console.log(`Demo accounts: ${numbers}\nTheir password: ${set ? 'as set' : password}`)
  console.log(`A coupon for 100 points: ${issueVoucher(db, 100)}`)
}

/** Fills an empty database from the content files, all or nothing. A filled one reads no file. */
export async function seed(db: Db, dir = join(import.meta.dirname, '../content')): Promise<void> {
  if (db.pragma('user_version', { simple: true }) !== 0 || !existsSync(dir)) return
  const content = new Content(dir)
  db.exec('BEGIN')
  try {
    loadPages(db, content)
    loadCategories(db, content)
    await loadArticles(db, content)
    loadWords(db, content)
    loadEntryItems(db, content)
    const config = content.json<Record<string, string>>('config.json', {})
    for (const [key, value] of Object.entries(config)) {
      sql(db, 'INSERT INTO config (key, value) VALUES (?, ?)').run(key, value)
    }
    loadGoods(db, content.json<GoodsEntry[]>('goods.json', []))
    await addPeople(db, content)
    if (content.faults.length) {
      throw new Error(`Faults in the content files:\n- ${content.faults.join('\n- ')}`)
    }
    db.pragma('user_version = 1')
    db.exec('COMMIT')
  } catch (error) {
    db.exec('ROLLBACK')
    throw error
  }
}
