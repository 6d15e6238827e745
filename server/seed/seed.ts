import { randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { closeBold } from '../../src/text/chineseBold.ts'
import { insertArticle, readArticle, updateArticle, type Article } from '../articles/articles.ts'
import { localTime, sql, type Db } from '../db.ts'
import { loadRow, tableShelf, type Row, type Shelf } from '../shop/contentRows.ts'
import { printCard } from '../shop/coupons.ts'
import { loadGoods, type GoodsEntry } from '../shop/goods.ts'
import { issueVoucher } from '../shop/money.ts'
import { loadBooks } from './books.ts'
import { Content, type Markdown } from './content.ts'
import { loadDays } from './days.ts'
import { loadEvenings } from './evenings.ts'
import { readHexagrams } from './hexagrams.ts'
import { lineOf } from './lines.ts'
import { loadPeople, readAllMessages, type People } from './people.ts'
import { loadSurveys } from './surveys.ts'
import { loadWorks } from './works.ts'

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
  /** 1 where people publish for everybody: lists show what others wrote there. */
  isPublic?: 1
  /** 1 where people write to the makers: only they and the author read it. */
  isBoard?: 1
  /** 1 for what the site vouches for: only its administration writes there. */
  isOfficial?: 1
  /** Of a root of the catalogue: its second field is the colour of the headings. */
  link?: string
}

interface Shop {
  categories: { id: number; pid?: number; name: string; pic?: string; remark?: string }[]
  banners: { id: number; type: string; picUrl: string; linkUrl?: string }[]
}

/** A way of thinking: a category whose extension object holds the template of its sheets. */
interface Mode extends Category {
  template: Record<string, unknown>
  /** Those of other kinds of documents, by the kind. */
  templates?: Record<string, unknown>
}

const categoryFields = [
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
  'isPublic',
  'isBoard',
  'isOfficial',
  'link',
] as const
const categoryNumbers = new Set<string>(['pid', 'paixu', 'isPublic', 'isBoard', 'isOfficial'])

/** What the head of an article file may set besides its date; the text below it is the content. */
const articleHead = {
  title: '',
  categoryId: 0,
  descript: '',
  keywords: '',
  tags: '',
  audio: '',
  video: '',
  pic: '',
  author: '',
  address: '',
  income: '',
  status2: 0,
  isRecommend: 0,
  extJson: '',
} satisfies Partial<Article>

const shelves = {
  page: tableShelf('page', 'key', ['title', 'content']),
  category: tableShelf('category', 'id', [...categoryFields, 'extJson']),
  config: tableShelf('config', 'key', ['value']),
  bannedWord: tableShelf('bannedWord', 'word', []),
  goodsCategory: tableShelf('goodsCategory', 'id', ['pid', 'name', 'pic', 'remark', 'paixu']),
  banner: tableShelf('banner', 'id', ['type', 'picUrl', 'linkUrl']),
  entryItem: tableShelf('entryItem', 'id', ['categoryId', 'title', 'content', 'pics', 'extJson']),
  article: {
    name: 'article',
    columns: [...Object.keys(articleHead), 'content'],
    // People's articles have ids of the same series: those never look as a file left them.
    read: (db, id) => {
      const article = readArticle(db, Number(id))
      return article && (article.uid === null ? { ...article } : {})
    },
    insert: (db, id, row) => insertArticle(db, { ...row, id: Number(id) }),
    update: (db, id, row) => updateArticle(db, Number(id), row),
  } as Shelf,
}

/** Several files fill the articles: each id belongs to one of them. */
function putArticle(db: Db, content: Content, id: number, row: Row) {
  if (content.articles.has(id)) content.faults.push(`article ${id} is there twice`)
  content.articles.add(id)
  loadRow(db, shelves.article, id, row)
}

function loadPages(db: Db, content: Content) {
  for (const { id, text } of content.files('pages')) {
    const [head = '', title = ''] = /^<!-- title: (.*?) -->\n?/.exec(text) ?? []
    loadRow(db, shelves.page, id, { title, content: text.slice(head.length) })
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
    const templates = Object.entries({ data: mode.template, ...mode.templates })
    const texts = templates.map(([kind, template]) => [kind, JSON.stringify(template)])
    const extJson = JSON.stringify(Object.fromEntries(texts))
    rows.push({ file, category: mode, extJson })
  }
  for (const { file, category, extJson } of rows) {
    const twin = places.get(category.id)
    if (twin) content.faults.push(`${file}: category ${category.id} is also in ${twin}`)
    places.set(category.id, file)
    const row: Row = { extJson }
    for (const name of categoryFields)
      row[name] = category[name] ?? (categoryNumbers.has(name) ? 0 : '')
    if (!twin) loadRow(db, shelves.category, category.id, row)
  }
  for (const { file, category } of rows) {
    if (category.pid && !places.has(category.pid)) {
      content.faults.push(
        `${file}: category ${category.id} lies in ${category.pid}, which is missing`,
      )
    }
  }
}

/** The files of a folder with the values of their heads; a head may also name those of `more`. */
function* headedFiles(db: Db, content: Content, folder: string, more: string[] = []) {
  const known = new Set([...Object.keys(articleHead), 'dateAdd', 'pics', ...more])
  for (const { id, file, text } of content.files(folder)) {
    const [, head, body] = /^---\n([^]*?)\n---\n?([^]*)$/.exec(text) ?? []
    if (head === undefined || body === undefined) {
      content.faults.push(`${file}: begins without a head between "---" lines`)
      continue
    }
    const values: Record<string, string> = {}
    for (const line of head.split('\n').filter(Boolean)) {
      const [, name = '', value = ''] = /^(\w+): *(.*)$/.exec(line) ?? []
      if (known.has(name)) values[name] = value
      else content.faults.push(`${file}: unknown line "${line}"`)
    }
    if (values.extJson) content.json(`${file}: extJson`, {}, values.extJson)
    const category = Number(values.categoryId ?? 0)
    if (category && !sql(db, 'SELECT 1 FROM category WHERE id = ?').get(category)) {
      content.faults.push(`${file}: category ${category} is missing`)
    }
    yield { id, file, values, body }
  }
}

function loadArticles(db: Db, content: Content, markdown: Markdown) {
  for (const { id, values, body } of headedFiles(db, content, 'articles')) {
    // What pages read as data stays as it was written.
    const shown = /^(\[{|{")/.test(body) ? body.trim() : markdown.render(body)
    putArticle(db, content, id, { ...articleHead, ...values, content: shown })
  }
}

/** Published assembly lines: the text is their lesson, `steps` what they are made of. */
function loadLines(db: Db, content: Content, markdown: Markdown) {
  for (const { id, file, values, body } of headedFiles(db, content, 'lines', ['steps'])) {
    const { steps = '', ...head } = values
    const line = lineOf(db, steps, markdown.render(body))
    if (!line) content.faults.push(`${file}: "${steps}" names a way of thinking that is missing`)
    else putArticle(db, content, id, { ...articleHead, descript: '更新', ...head, ...line })
  }
}

const SPARKS = 142213
const FIRST_SPARK = 3902001

/** The dimensions of 火花碰撞, one a line: nine prompts with "|" between them. */
function loadSparks(db: Db, content: Content) {
  const lines = content.text('sparks.txt').split('\n').filter(Boolean)
  for (const [at, descript] of lines.entries()) {
    if (descript.split('|').length !== 9)
      content.faults.push(`sparks.txt: line ${at + 1} has no nine prompts`)
    const title = descript.split('|', 1)[0]!
    const row = { ...articleHead, title, descript, categoryId: SPARKS, content: '' }
    putArticle(db, content, FIRST_SPARK + at, row)
  }
}

const HEXAGRAMS = 134937
const FIRST_HEXAGRAM = 3900401

function loadHexagrams(db: Db, content: Content) {
  const text = content.text('hexagrams.txt')
  if (!text) return
  for (const [at, hexagram] of readHexagrams(text).entries()) {
    if (!hexagram) content.faults.push(`hexagrams.txt: block ${at + 1} hasn't thirteen lines`)
    else {
      const row = { ...articleHead, ...hexagram, categoryId: HEXAGRAMS }
      putArticle(db, content, FIRST_HEXAGRAM + at, row)
    }
  }
}

const FIRST_CARD = 3905001

/** Cards to draw from: a heading names a category, a line a card's title, drawing and words. */
function loadCards(db: Db, content: Content) {
  let categoryId = 0
  for (const [at, line] of content.text('cards.txt').split('\n').entries()) {
    if (line.startsWith('# ')) categoryId = Number(line.split(' ')[1])
    const [title = '', , descript] = line.split('|')
    if (!descript) continue
    const id = FIRST_CARD + at
    const pic = `/static/cards/${id}.svg`
    const row = { ...articleHead, title, descript, pic, categoryId, content: `<p>${descript}</p>` }
    putArticle(db, content, id, row)
  }
}

function loadWords(db: Db, content: Content) {
  for (const word of content.json<string[]>('words.json', [])) {
    loadRow(db, shelves.bannedWord, word, {})
  }
}

interface EntryItem {
  id: number
  categoryId?: number
  title: string
  /** The text that people agree to. */
  content?: string
  pic?: string
  /** What applicants must have done, in the order in which it is shown. */
  requirements?: Record<string, string>
}

/** What people can hand in entries to, under the ids that the app knows. */
function loadEntryItems(db: Db, content: Content) {
  for (const item of content.json<EntryItem[]>('entries.json', [])) {
    const { id, categoryId = 0, title, content: text = '', pic, requirements } = item
    const pics = JSON.stringify(pic ? [pic] : [])
    const extJson = JSON.stringify(requirements ?? {})
    const row = { categoryId, title, content: text, pics, extJson, createTime: localTime() }
    loadRow(db, shelves.entryItem, id, row)
  }
}

/** Where goods lie in the shop, in the order in which it shows them, and the pictures above them. */
function loadShop(db: Db, content: Content) {
  const shop = content.json<Shop>('shop.json', { categories: [], banners: [] })
  shop.categories.forEach(({ id, pid = 0, name, pic = '', remark = '' }, paixu) =>
    loadRow(db, shelves.goodsCategory, id, { pid, name, pic, remark, paixu }),
  )
  for (const { id, type, picUrl, linkUrl = '' } of shop.banners) {
    loadRow(db, shelves.banner, id, { type, picUrl, linkUrl })
  }
  loadGoods(db, content.json<GoodsEntry[]>('goods.json', []))
}

/** The demo accounts share a password, which is drawn and shown this once unless it is set. */
async function addPeople(db: Db, content: Content, markdown: Markdown) {
  const people = content.json<People | null>('people.json', null)
  if (!people) return
  const set = process.env.DEMO_PASSWORD
  const password = set || randomBytes(6).toString('hex')
  await loadPeople(db, people, password)
  loadWorks(db, content, markdown)
  loadSurveys(db, content)
  loadDays(db, content)
  loadEvenings(db, content)
  readAllMessages(db)
  const numbers = people.people.map(({ mobile }) => mobile).join(', ')
  console.log(`Demo accounts: ${numbers}\nTheir password: ${set ? 'as set' : password}`)
  console.log(`A coupon for 100 points: ${issueVoucher(db, 100)}`)
  const card = printCard(db, { name: '十元券', money: 1000, threshold: 0 })
  console.log(`A card for 10 yuan in the shop: ${card}`)
}

/**
 * Loads what the content files say that they didn't say at the last start, all or nothing. People
 * are added to an empty database only.
 */
export async function seed(db: Db, dir = join(import.meta.dirname, '../content')): Promise<void> {
  if (!existsSync(dir)) return
  const isFilled = db.pragma('user_version', { simple: true }) !== 0
  const content = new Content(dir)
  const { default: Markdown } = await import('markdown-it')
  const markdown = closeBold(new Markdown({ html: true, breaks: true }))
  db.exec('BEGIN')
  try {
    loadPages(db, content)
    loadCategories(db, content)
    loadArticles(db, content, markdown)
    loadLines(db, content, markdown)
    loadSparks(db, content)
    loadHexagrams(db, content)
    loadCards(db, content)
    loadWords(db, content)
    loadEntryItems(db, content)
    const config = content.json<Record<string, string>>('config.json', {})
    for (const [key, value] of Object.entries(config)) {
      loadRow(db, shelves.config, key, { value })
    }
    loadShop(db, content)
    loadBooks(db, content, markdown, (id, row) =>
      putArticle(db, content, id, { ...articleHead, ...row }),
    )
    if (!isFilled) await addPeople(db, content, markdown)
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
