import { defaultAvatar } from '../../src/settings/settings.ts'
import { writeStored } from '../../src/text/storedText.ts'
import { sendMessage } from '../api/friends.ts'
import { insertArticle } from '../articles/articles.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import type { Content, Markdown } from './content.ts'

/** writers.json: people whose works fill the square. Nobody signs in as them. */
export interface Writer {
  nick: string
  avatarUrl: string
  /** What they say of themselves. */
  city: string
  grade?: number
  isSeller?: boolean
}

const WORKS = 181907
const HOUR = 3600_000

interface Person {
  id: number
  /** Only who can sign in reads notices. */
  mobile: string | null
  nick: string
  avatarUrl: string
  grade: number
  isSeller: number
}

/** "name：text"; replies stand further in, under what they answer. */
const remark = /^( *)- ([^：]+)：(.+)$/

/**
 * Loads works/*.md: a head, the text with a heading for each of its sheets, and after another "---" what
 * readers said.
 */
export function loadWorks(db: Db, content: Content, markdown: Markdown) {
  const people = new Map<string, Person>()
  for (const { nick, avatarUrl, city, grade = 1, isSeller } of content.json<Writer[]>(
    'writers.json',
    [],
  )) {
    const shown = { nick, avatarUrl, city, grade, isSeller: isSeller ? 1 : 0 }
    insertRow(db, 'user', { ...shown, dateAdd: localTime() })
  }
  for (const person of sql<Person>(
    db,
    'SELECT id, mobile, nick, avatarUrl, grade, isSeller FROM user ORDER BY id',
  ).all())
    people.set(person.nick, person)

  const writerOf = (file: string, nick: string) => {
    const person = people.get(nick)
    if (!person) content.faults.push(`${file}: nobody is called ${nick}`)
    return person
  }

  /** Who has heard of a comment: one notice shows how they look. */
  const told = new Set<Person>()
  for (const { file, text } of content.files('works')) {
    const [, head = '', body = '', remarks = ''] =
      /^---\n([^]*?)\n---\n([^]*?)\n---\n([^]*)$/.exec(text) ?? []
    const values = Object.fromEntries(
      head.split('\n').map((each) => each.split(/: (.*)/, 2) as [string, string]),
    )
    const { by = '', title = '', tags = '', cover = '' } = values
    const author = writerOf(file, by)
    if (!author || !title || !body) {
      content.faults.push(`${file}: needs "by", "title", a text and remarks, with "---" between`)
      continue
    }
    const written = Date.now() - Number(values.daysAgo) * 24 * HOUR - (author.id % 9) * HOUR
    const date = (hours: number) =>
      localTime(new Date(Math.min(written + hours * HOUR, Date.now())))
    const newsId = insertArticle(db, {
      uid: author.id,
      categoryId: WORKS,
      title,
      tags,
      keywords: '我的作品｜思考,0,,0',
      descript: body.replace(/^#.*$/gm, '').replace(/\s+/g, ' ').trim().slice(0, 60),
      video: `/static/works/${cover}.svg`,
      pic: author.avatarUrl || defaultAvatar,
      author: author.nick,
      audio: String(author.isSeller === 1),
      status2: author.grade,
      content: writeStored(sheetsOf(body, markdown)),
      dateAdd: date(0),
    })

    let thread = 0
    let count = 0
    for (const spoken of remarks.split('\n').filter(Boolean)) {
      const [, indent = '', nick = '', said = ''] = remark.exec(spoken) ?? []
      const person = writerOf(file, nick)
      if (!person) continue
      count += 1
      const comment = { newsId, pid: indent ? thread : 0, uid: person.id, content: said }
      const id = insertRow(db, 'comment', { ...comment, dateAdd: date(count * 1.7) })
      if (!indent) thread = id
      if (author.mobile && !told.has(author) && person !== author) {
        told.add(author)
        sendMessage(db, person.id, author.id, `ping,${newsId}|你的反馈有新回复`)
      }
    }
    // Whoever can sign in has their likes among their settings, too.
    const fans = [...people.values()].filter(({ id, mobile }) => id !== author.id && !mobile)
    const likes = Math.min(Number(values.likes) || 0, fans.length)
    for (let place = 0; place < likes; place += 1) {
      const fan = fans[(place + newsId) % fans.length]!
      insertRow(db, 'articleLike', { newsId, uid: fan.id })
    }
    const views = likes * 37 + count * 11 + (newsId % 29)
    insertRow(db, 'articleCount', { newsId, views, commentNumber: count, usefulNumber: likes })
  }
}

/** The sheets of a writing: one for each heading, or a single one that shows none. */
function sheetsOf(body: string, markdown: Markdown) {
  const parts = body.split(/^## (.*)$/m)
  const sheets = parts[0]?.trim() ? [['hideme', parts[0]]] : []
  for (let at = 1; at < parts.length; at += 2) sheets.push([parts[at]!, parts[at + 1] ?? ''])
  return sheets.map(([biaoti, text], place) => ({
    type: `type${Math.min(place + 1, 4)}`,
    biaoti,
    jilu: [[markdown.render(text!.trim()).replaceAll('\n', '')]],
  }))
}
