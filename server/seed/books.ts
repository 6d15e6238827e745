import type { Db } from '../db.ts'
import { loadRow, tableShelf, type Row } from '../shop/contentRows.ts'
import { loadGoods, type GoodsEntry } from '../shop/goods.ts'
import type { Content, Markdown } from './content.ts'
import { demoText } from './demoCells.ts'
import { templateOf } from './people.ts'

// A book, e-book or course is one file that reads from top to bottom: a head, then "# 卷" and "## 章".

/** Sold by the year; it opens every book of the library. */
const ALL_BOOKS = 2157970
const LESSONS = 300911
const OWN_SHOP = 1
/** The way of thinking that documents of lessons are made in. */
const COURSE_MODE = 300351

const sellers = tableShelf('articleGoods', 'newsId', ['goodsId'])
const shelf = tableShelf('readingItem', 'id', ['goodsId', 'name', 'kind', 'isFree', 'content'])

interface Chapter {
  id: number
  name: string
  isFree: boolean
  text: string
}
interface Part {
  name: string
  chapters: Chapter[]
}

/** The text before the first chapter, and the chapters: "## 880101 名字", free ones with "（免费）". */
function readParts(body: string): { intro: string; parts: Part[] } {
  const [intro = '', ...pieces] = `\n${body}`.split(/^(?=##? )/m)
  const parts: Part[] = []
  for (const piece of pieces) {
    const cut = `${piece}\n`.indexOf('\n')
    const head = piece.slice(0, cut)
    const chapter = /^## (\d+) (.*?)(（免费）)?$/.exec(head)
    if (head.startsWith('# ')) parts.push({ name: head.slice(2), chapters: [] })
    else if (chapter) {
      if (!parts.length) parts.push({ name: '', chapters: [] })
      const [, id, name = '', free] = chapter
      const text = piece.slice(cut).trim()
      parts.at(-1)!.chapters.push({ id: Number(id), name, isFree: !!free, text })
    } else throw new Error(`"${head}" has no number`)
  }
  return { intro, parts }
}

/** A catalogue as book goods carry it; parts have small numbers, which no chapter has. */
const catalogueOf = (parts: Part[]) =>
  parts.flatMap(({ name, chapters }, at) => {
    const pid = name ? at + 1 : 0
    const leaves = chapters.map((chapter) => ({
      id: chapter.id,
      name: chapter.name,
      pid,
      type: 1,
      isShow: false,
      isFree: chapter.isFree,
      children: [],
    }))
    if (!name) return leaves
    return [{ id: pid, name, pid: 0, type: 0, isShow: true, isFree: false, children: leaves }]
  })

/** Contents as e-books have them: of two levels, or of one when there are no parts. */
function contentsOf(parts: Part[]) {
  const named = parts.map(({ name, chapters }) => ({
    title: name,
    child: chapters.map(({ id, name: title }) => ({ vid: id, name: title })),
  }))
  return named[0]?.title ? named : named.flatMap(({ child }) => child)
}

type Head = Partial<Record<string, string>>
type AddArticle = (id: number, row: Row) => void

const kinds = {
  book(id: number, head: Head, { parts }: ReturnType<typeof readParts>) {
    const goods = { ...goodsOf(id, head), content: JSON.stringify(catalogueOf(parts)) }
    return { goods, opens: ALL_BOOKS, kind: 'chapter' }
  },

  ebook(id: number, head: Head, { intro, parts }: ReturnType<typeof readParts>, add: AddArticle) {
    const contents = Number(head.contents)
    const content = JSON.stringify(contentsOf(parts))
    add(contents, { title: `${head.title}的目录`, categoryId: LESSONS, content })
    const sold = { once: true, purchaseNotes: String(contents), content: intro }
    const goods = { ...goodsOf(id, head), ...sold }
    return { goods, opens: id, kind: 'chapter' }
  },

  /** A column of a course: an article with its price, and one article for each lesson. */
  course(id: number, head: Head, { intro, parts }: ReturnType<typeof readParts>, add: AddArticle) {
    const goodsId = Number(head.goods)
    const { title = '', pic = '', price = '0' } = head
    const shown = { title, pic, author: price.replace('.00', ''), income: String(goodsId) }
    add(id, { ...shown, categoryId: LESSONS, descript: head.characteristic, content: intro })
    for (const lesson of parts.flatMap(({ chapters }) => chapters)) {
      add(lesson.id, {
        title: lesson.name,
        categoryId: LESSONS,
        keywords: String(id),
        tags: lesson.isFree ? '0' : '',
        income: String(lesson.id),
        content: '',
      })
    }
    const goods = { ...goodsOf(goodsId, head), once: true, content: intro }
    return { goods, opens: goodsId, kind: 'lesson' }
  },
}

/** A course as a document too: its cells lead to the lessons, and each reader writes about them. */
function addCourseDocument(db: Db, head: Head, parts: Part[], add: AddArticle) {
  const id = Number(head.document)
  const { title = '', pic = '', characteristic = '' } = head
  const audio = `zuhe,${COURSE_MODE},122322,0`
  const lessons = parts.flatMap(({ chapters }) => chapters)
  const texts = lessons.map((lesson) => {
    const [at = '', name = at] = lesson.name.split('：')
    return [at, `[${name}](${lesson.id})`, lesson.isFree ? '免费，先读读看' : '买了就能学']
  })
  add(id, {
    title,
    pic,
    descript: characteristic,
    categoryId: Number(head.shelf),
    isRecommend: 1,
    audio,
    content: demoText(templateOf(db, { audio, title }), title, [{ texts }]),
  })
  loadRow(db, sellers, id, { goodsId: Number(head.goods) })
}

function goodsOf(id: number, head: Head): GoodsEntry {
  const { title = '', price = '0.00', pic, characteristic, author: subName, tags, pics } = head
  const { originalPrice, commission, partOf } = head
  const categoryId = Number(head.categoryId)
  const shown = {
    pic,
    characteristic,
    subName,
    tags,
    pics: pics?.split(','),
    originalPrice,
    commission,
    ...(partOf && { partOf: Number(partOf) }),
  }
  return { id, title, price, categoryId, shopId: OWN_SHOP, ...shown }
}

/** Puts the books on their shelves; `addArticle` writes what the site says about them. */
export function loadBooks(db: Db, content: Content, markdown: Markdown, add: AddArticle): void {
  for (const { id, file, text } of content.files('books')) {
    const [, lines = '', body = ''] = /^---\n([^]*?)\n---\n([^]*)$/.exec(text) ?? []
    const head: Head = Object.fromEntries(
      lines.split('\n').map((line) => [line.split(':', 1)[0]!, line.replace(/^\w+: */, '')]),
    )
    const make = kinds[head.kind as keyof typeof kinds]
    if (!make) {
      content.faults.push(`${file}: the head says no kind`)
      continue
    }
    try {
      const book = readParts(body)
      const shown = { ...book, intro: markdown.render(book.intro) }
      const { goods, opens, kind } = make(id, head, shown, add)
      loadGoods(db, [goods])
      if (head.document) addCourseDocument(db, head, book.parts, add)
      for (const chapter of book.parts.flatMap(({ chapters }) => chapters)) {
        const { name, isFree } = chapter
        const row = { goodsId: opens, name, kind, isFree: isFree ? 1 : 0 }
        loadRow(db, shelf, chapter.id, { ...row, content: markdown.render(chapter.text) })
      }
    } catch (error) {
      content.faults.push(`${file}: ${(error as Error).message}`)
    }
  }
}
