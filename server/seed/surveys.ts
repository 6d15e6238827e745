/*
 * Turns surveys.json into questionnaires with answers: each survey becomes a row of entryItem, and
 * each of its sheets a row of entry that refers to it by yuyueId. Owners are looked up by mobile
 * number, so the accounts must be in the user table first.
 */
import { questionnaires } from '../../src/settings/deployment.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import type { Content } from './content.ts'

interface Question {
  type: string
  title: string
  required: boolean
  options?: string[]
}

/** surveys.json: questionnaires of the demo accounts. A sheet has an answer for each question, in order. */
interface Survey {
  owner: string
  title: string
  description: string
  questions: Question[]
  sheets: (string | string[])[][]
}

const HOUR = 3600_000
/** So far apart people answered. */
const BETWEEN = 7 * HOUR

export function loadSurveys(db: Db, content: Content) {
  for (const survey of content.json<Survey[]>('surveys.json', [])) {
    const { owner, title, description, questions, sheets } = survey
    const uid = sql<number>(db, 'SELECT id FROM user WHERE mobile = ?').pluck().get(owner)
    // A fault is noted and the loop goes on, so that one run names the unknown owners together;
    // seed throws afterwards.
    if (!uid) {
      content.faults.push(`surveys.json: nobody has the number ${owner}`)
      continue
    }
    const ago = (time: number) => localTime(new Date(Date.now() - time))
    // Questions are numbered from q_1 by position. The sheets are keyed by these ids, so a
    // question moved in the file needs its answers moved too.
    const stored = questions.map(({ options = [], ...question }, at) => ({
      id: `q_${at + 1}`,
      ...question,
      options: options.map((label) => ({ label })),
    }))
    const yuyueId = insertRow(db, 'entryItem', {
      uid,
      categoryId: questionnaires,
      title,
      descript: description,
      content: JSON.stringify({ title, description, questions: stored }),
      dateEnd: '3000-01-01 00:00:00',
      limitUserTotal: 1,
      createTime: ago((sheets.length + 1) * BETWEEN),
    })
    sheets.forEach((answers, at) => {
      // A question without an answer gets an empty string, and answers beyond the last question
      // are dropped.
      const sheet = Object.fromEntries(stored.map(({ id }, place) => [id, answers[place] ?? '']))
      const row = { yuyueId, remark: String(yuyueId), extJson: JSON.stringify(sheet) }
      // With three sheets the questionnaire is 28 hours old and its answers 21, 14 and 7, so the
      // file lists them from oldest to newest.
      insertRow(db, 'entry', { ...row, dateAdd: ago((sheets.length - at) * BETWEEN) })
    })
  }
}
