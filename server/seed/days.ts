/*
 * Turns days.json into an article about one person and a document for each of that person's days,
 * all owned by the account named there. The person goes in first because its id becomes part of
 * each day's keywords. Without a file nothing happens; an unknown owner or mode is added to the
 * content's faults, and nothing is inserted.
 */
import { insertArticle } from '../articles/articles.ts'
import { localTime, type Db } from '../db.ts'
import { accountOf } from './account.ts'
import type { Content } from './content.ts'
import type { Writing } from './demoCells.ts'
import { modeData } from './modeData.ts'
import { addDocument } from './people.ts'

const PERSON = 180969
const DAY = 181148
const KEYWORDS = '思考圈:人群数据'

/** days.json: somebody whom a demo account writes about, and their last days, the newest at the end. */
interface Person {
  owner: string
  name: string
  sex: string
  stage: string
  groups: string
  days: Writing[]
}

export function loadDays(db: Db, content: Content) {
  const person = content.json<Person | null>('days.json', null)
  if (!person) return
  const { owner, name, sex, stage, groups, days } = person
  const account = accountOf(db, owner)
  const mode = modeData(db, DAY)
  if (!account || !mode) {
    content.faults.push(`days.json: ${mode ? `nobody has the number ${owner}` : 'no mode of days'}`)
    return
  }
  const traits = `${sex}|${stage}`
  const id = insertArticle(db, {
    uid: account.id,
    organizeId: account.organizeId,
    organizeEditable: 1,
    categoryId: PERSON,
    title: name,
    tags: groups,
    descript: '一级',
    keywords: `${KEYWORDS}||${traits}`,
    audio: `project,${PERSON},122322,0`,
    content: ' ',
  })
  days.forEach((day, at) => {
    // Of three days, positions 0, 1 and 2 give 3, 2 and 1 days ago, so the newest is yesterday's.
    const daysAgo = days.length - at
    const date = localTime(new Date(Date.now() - daysAgo * 24 * 3600_000)).slice(0, 10)
    // The audio begins with "project", so the sheet is stored as cells; its second part is 0, so
    // `mode` must name the template.
    addDocument(db, account.id, account.organizeId, {
      categoryId: DAY,
      title: `${date}我的一天`,
      tags: groups,
      income: name,
      descript: '三级',
      keywords: `${id}|${traits}`,
      audio: 'project,0,0,0',
      content: `<br /><p>${day.summary}</p>`,
      shared: true,
      daysAgo,
      mode: DAY,
      extJson: { modeData: mode },
      sheets: [day],
    })
  })
}
