import type { AnswerSheet as Sheet } from '@/backend/utility'
import { mergeValues } from '@/sheets/core/mergeValues'
import { uuid } from '@/text/ids'
import { parseStored } from '@/text/storedText'

// A questionnaire as it is stored, and everything that can be said about its answers.

export interface Question {
  id: string
  type: string
  title: string
  required: boolean
  options: { label: string }[]
}

export interface Survey {
  title: string
  description: string
  questions: Question[]
}

export type Answer = string | string[]
/** What somebody answered, by the id of the question. */
export type Answers = Record<string, Answer>

interface QuestionKind {
  name: string
  /** On the button that adds one. */
  adds: string
  empty: () => Answer
  /** What a respondent does: taps one or many of the options, writes, or picks a day. */
  control: 'one' | 'many' | 'text' | 'date'
  /** Stands in place of options while it is made. */
  note?: string
}

/** All kinds of questions. Those that are tapped are counted, the others are listed. */
export const questionKinds: Record<string, QuestionKind> = {
  radio: { name: '单选题', adds: '单选', control: 'one', empty: () => '' },
  checkbox: { name: '多选题', adds: '多选', control: 'many', empty: () => [] },
  text: {
    name: '填空题',
    adds: '文本',
    control: 'text',
    empty: () => '',
    note: '用户将在此输入文本',
  },
  date: {
    name: '日期题',
    adds: '日期',
    control: 'date',
    empty: () => '',
    note: '用户将在此选择日期',
  },
}
/** A template may know kinds that this app doesn't: those are answered in writing. */
export const kindOf = ({ type }: Question): QuestionKind =>
  questionKinds[type] ?? questionKinds.text!
export const isCounted = (question: Question) => !kindOf(question).note

export const emptySurvey = (): Survey => ({ title: '', description: '', questions: [] })

/** Undefined for a text that holds no questionnaire. */
export function readSurvey(content: unknown): Survey | undefined {
  const stored = parseStored<Partial<Survey>>(content)
  if (!stored || !Array.isArray(stored.questions)) return undefined
  const questions = stored.questions.map((question) => ({
    ...question,
    id: String(question.id),
    options: Array.isArray(question.options) ? question.options : [],
  }))
  return { ...emptySurvey(), ...stored, questions }
}

/** What two phones made of the same questionnaire, with the questions and words of both. */
export function mergeSurveys(before: Survey, mine: Survey, theirs: Survey): Survey {
  const named = (survey: Survey) => ({
    ...survey,
    questions: survey.questions.map((question) => ({ ...question, k: question.id })),
  })
  const { questions, ...merged } = mergeValues(named(before), named(mine), named(theirs))
  return {
    ...merged,
    questions: questions.map((question) => ({ ...question, k: undefined })),
  }
}

export const newQuestion = (type: string, now = Date.now()): Question => ({
  id: String(now),
  type,
  title: '',
  required: true,
  options: questionKinds[type]?.note ? [] : [{ label: '选项1' }, { label: '选项2' }],
})

/** Exchanges an entry with its neighbour; at the ends nothing moves. */
export function move<T>(list: T[], at: number, direction: 'up' | 'down') {
  const to = direction === 'up' ? at - 1 : at + 1
  if (to < 0 || to >= list.length) return
  ;[list[at], list[to]] = [list[to]!, list[at]!]
}

/** A questionnaire made from a template; its questions get ids of their own. */
export function fromTemplate(data: Survey, now = Date.now(), random = Math.random): Survey {
  const copy = JSON.parse(JSON.stringify({ ...emptySurvey(), ...data })) as Survey
  const word = () => uuid(5, random).toLowerCase()
  return {
    ...copy,
    questions: copy.questions.map((question) => ({
      ...question,
      id: `q_${now}${word()}`,
      options: question.options ?? [],
    })),
  }
}

export const openEnd = '3000-01-01 00:00:00'
export const pausedEnd = '2026-02-07 03:00:00'
export const isOpen = ({ dateEnd }: { dateEnd?: string }) => dateEnd === openEnd

export const emptyAnswers = ({ questions }: Survey): Answers =>
  Object.fromEntries(questions.map((question) => [question.id, kindOf(question).empty()]))

/** What was typed before, as far as the questions still take it. */
export function withKept(survey: Survey, kept: Partial<Answers> | undefined): Answers {
  const answers = emptyAnswers(survey)
  for (const question of survey.questions) {
    const labels = new Set(question.options.map(({ label }) => label))
    const before = kept?.[question.id]
    if (Array.isArray(before) !== Array.isArray(answers[question.id])) continue
    if (before === undefined) continue
    if (Array.isArray(before)) answers[question.id] = before.filter((label) => labels.has(label))
    else if (!isCounted(question) || labels.has(before)) answers[question.id] = before
  }
  return answers
}

/** The first question that must be answered and isn't. */
export const missingQuestion = ({ questions }: Survey, answers: Answers) =>
  questions.find(({ id, required }) => required && !answers[id]?.length)

/** Anybody sends answers: what is no text and no list of texts isn't one, and an option is chosen once. */
export function readSheet({ extJson, ...sheet }: Sheet): Sheet {
  const answers: Answers = {}
  for (const [id, answer] of Object.entries<unknown>(extJson)) {
    if (typeof answer === 'string') answers[id] = answer
    else if (Array.isArray(answer))
      answers[id] = [...new Set(answer.filter((one) => typeof one === 'string'))]
  }
  return { ...sheet, extJson: answers }
}

export type Tally = Map<string, Map<string, number>>

const vote = (count: Map<string, number>, label: string) => {
  const sum = count.get(label)
  if (sum !== undefined) count.set(label, sum + 1)
}

/** How often each option was chosen. Labels that a question no longer has count for nothing. */
export function tally({ questions }: Survey, sheets: Sheet[]): Tally {
  const counts: Tally = new Map(
    questions
      .filter(isCounted)
      .map(({ id, options }) => [id, new Map(options.map(({ label }) => [label, 0]))]),
  )
  // Plain loops: ten thousand sheets are counted while somebody waits.
  for (const [id, count] of counts) {
    for (const { extJson } of sheets) {
      const answer = extJson[id]
      if (typeof answer === 'string') vote(count, answer)
      else if (answer) for (const label of answer) vote(count, label)
    }
  }
  return counts
}

export const percentage = (count: number, total: number) =>
  total ? Math.round((count * 100) / total) : 0

export interface Bar {
  label: string
  count: number
  percent: number
}

/** The options of a question with their votes, most first. */
export const barsOf = (question: Question, counts: Tally, total: number): Bar[] =>
  question.options
    .map(({ label }) => {
      const count = counts.get(question.id)?.get(label) ?? 0
      return { label, count, percent: percentage(count, total) }
    })
    .sort((one, other) => other.count - one.count)

/** The same in a sentence. */
export function inWords(bars: Bar[], total: number): string {
  const most = bars[0]
  if (!total) return '还没有人回答。'
  if (!most?.count) return `${total}份答卷里，没有人选其中任何一项。`
  const first = bars.filter(({ count }) => count === most.count)
  const names = first.map(({ label }) => `“${label}”`).join('、')
  if (total === 1) return `只有1份答卷，选了${names}。`
  const each = first.length > 1 ? '并列最多，各' : '最多，'
  return `${total}份答卷里，选${names}的${each}${most.count}份，占${most.percent}%。`
}

export interface TextAnswer {
  id: number
  text: string
  time: string
}

/** What people wrote to a question, the newest first. */
export const textsOf = ({ id }: Question, sheets: Sheet[]): TextAnswer[] =>
  sheets
    .filter(({ extJson }) => extJson[id]?.length)
    .map((sheet) => ({
      id: sheet.id,
      text: [sheet.extJson[id]!].flat().join(),
      time: sheet.dateAdd,
    }))
    .sort((one, other) => (one.time < other.time ? 1 : one.time > other.time ? -1 : 0))

/** A whole sheet, a line for each answer. */
export function sheetLines({ questions }: Survey, { extJson }: Sheet) {
  const titles = new Map(questions.map(({ id, title }) => [id, title]))
  return Object.entries(extJson).map(([id, answer]) => ({
    title: titles.get(id) ?? id,
    answer: [answer].flat().join(),
  }))
}
