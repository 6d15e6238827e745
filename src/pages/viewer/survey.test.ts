/*
 * Checks the questionnaire functions on one survey of three questions, from making and storing it
 * to answering, counting and merging. Most tests share that survey, so the functions must leave it
 * unchanged. Fixed numbers stand in for the clock where ids matter.
 */
import { expect, test } from 'vitest'
import {
  barsOf,
  emptyAnswers,
  fromTemplate,
  inWords,
  mergeSurveys,
  missingQuestion,
  move,
  newQuestion,
  percentage,
  readSheet,
  readSurvey,
  tally,
  textsOf,
  withKept,
  type Answers,
  type Survey,
} from './survey'

const options = (...labels: string[]) => labels.map((label) => ({ label }))
/**
 * b is the one question that may stay unanswered, and c the one that is listed instead of counted.
 */
const survey: Survey = {
  title: '早餐',
  description: '',
  questions: [
    { id: 'a', type: 'radio', title: '吃了吗', required: true, options: options('吃了', '没吃') },
    {
      id: 'b',
      type: 'checkbox',
      title: '吃了什么',
      required: false,
      options: options('粥', '饼', '面'),
    },
    { id: 'c', type: 'text', title: '想说', required: true, options: [] },
  ],
}
/**
 * Ids count from 0 and each sheet is a day later than the one before, so the last one given is the
 * newest.
 */
const sheets = (...answers: Answers[]) =>
  answers.map((extJson, id) => ({ id, dateAdd: `2027-01-0${id + 1} 08:00:00`, extJson }))

test('votes are counted for the options there are, each once a sheet', () => {
  const answered = sheets(
    { a: '吃了', b: ['粥', '饼'], c: '好' },
    { a: '吃了', b: ['饼'], c: '' },
    { a: '改过名的', b: [], c: '早' },
  )
  // 改过名的 is no option of a and gets no vote, but its sheet still counts in the total: 2 of 3 makes
  // 67.
  const counts = tally(survey, answered)
  const [first, second, third] = survey.questions
  expect(barsOf(first!, counts, 3)).toEqual([
    { label: '吃了', count: 2, percent: 67 },
    { label: '没吃', count: 0, percent: 0 },
  ])
  // Sorted by votes, so 饼 passes 粥 although the question lists it second.
  expect(barsOf(second!, counts, 3).map(({ label, count }) => `${label}${count}`)).toEqual([
    '饼2',
    '粥1',
    '面0',
  ])
  expect(inWords(barsOf(first!, counts, 3), 3)).toBe('3份答卷里，选“吃了”的最多，2份，占67%。')
  // The empty answer of the second sheet is left out, and the newest text comes first.
  expect(textsOf(third!, answered).map(({ text }) => text)).toEqual(['早', '好'])
})

test('a sheet that no page of ours sent counts once, and only as far as it can be read', () => {
  // The number and the object are dropped with their keys; in b the null goes and the repeated 粥
  // is kept once.
  const sent = { a: 5, b: ['粥', '粥', null, '饼'], c: { length: 3 } } as unknown as Answers
  const [sheet] = sheets(sent).map(readSheet)
  expect(sheet!.extJson).toEqual({ b: ['粥', '饼'] })
  expect(tally(survey, [sheet!]).get('b')!.get('粥')).toBe(1)
})

// No sheets give 0 instead of a division by zero, and 12.5 is rounded up to 13.
test.each([
  [0, 0, 0],
  [1, 3, 33],
  [1, 8, 13],
  [2, 2, 100],
])('%i of %i are %i %%', (count, total, percent) => {
  expect(percentage(count, total)).toBe(percent)
})

test('the first unanswered question that must be answered', () => {
  const answers = emptyAnswers(survey)
  expect(answers).toEqual({ a: '', b: [], c: '' })
  // An empty string and an empty list both have length 0 and count as unanswered; b is passed over
  // because it isn't required.
  expect(missingQuestion(survey, answers)?.id).toBe('a')
  expect(missingQuestion(survey, { ...answers, a: '吃了' })?.id).toBe('c')
  expect(missingQuestion(survey, { ...answers, a: '吃了', c: '好' })).toBeUndefined()
})

test('answers kept on the phone return as far as the questions still take them', () => {
  const kept = { a: '不再有的', b: ['粥', '没有的'], c: '写了很久', gone: '…' }
  // A choice must still be among the labels, while text returns whatever it says. gone belongs to
  // no question and is never looked up.
  expect(withKept(survey, kept)).toEqual({ a: '', b: ['粥'], c: '写了很久' })
  // A list where a string is expected, or the reverse, leaves the empty answer in place.
  expect(withKept(survey, { a: ['吃了'], b: '粥' })).toEqual(emptyAnswers(survey))
})

test('a template gives a copy with ids of its own and all its other keys', () => {
  const template = { ...survey, theme: 'blue' }
  const made = fromTemplate(template, 5)
  expect(made).toMatchObject({ title: '早餐', theme: 'blue' })
  for (const { id } of made.questions) expect(id).toMatch(/^q_5[0-9a-z]{5}$/)
  // The copy is deep, so new ids don't reach the template.
  expect(template.questions[0]!.id).toBe('a')
  expect(readSurvey(JSON.stringify(made))).toEqual(made)
})

test('texts that hold no questionnaire', () => {
  // A title alone isn't enough: without a list of questions the result is undefined.
  for (const text of ['', ' ', '[]', '{"title":"a"}', '<p>'])
    expect(readSurvey(text)).toBeUndefined()
})

test('questions of every kind begin with what they need, and change places', () => {
  expect(newQuestion('radio', 7)).toMatchObject({ id: '7', options: options('选项1', '选项2') })
  expect(newQuestion('date').options).toEqual([])
  const list = [1, 2, 3]
  // Both moves point past an end of the list and change nothing.
  move(list, 0, 'up')
  move(list, 2, 'down')
  expect(list).toEqual([1, 2, 3])
  move(list, 0, 'down')
  expect(list).toEqual([2, 1, 3])
})

test('two phones that change a questionnaire publish the questions of both', () => {
  const [eaten, , said] = survey.questions as [
    Survey['questions'][0],
    unknown,
    Survey['questions'][0],
  ]
  // Mine only adds a question; theirs renames a, drops b and adds another. The merge takes all of
  // these, and their addition stands before mine.
  const mine = { ...survey, questions: [...survey.questions, newQuestion('text', 1)] }
  const theirs = {
    ...survey,
    title: '早餐和午餐',
    questions: [{ ...eaten, title: '今天吃了吗' }, said, newQuestion('date', 2)],
  }
  // mergeSurveys leaves k undefined, and JSON omits such keys, so the questions return without it.
  const merged = readSurvey(JSON.stringify(mergeSurveys(survey, mine, theirs)))!
  expect(merged.title).toBe('早餐和午餐')
  expect(merged.questions.map(({ id, title }) => id + title)).toEqual([
    'a今天吃了吗',
    'c想说',
    '2',
    '1',
  ])
  expect(merged.questions[0]).toEqual({ ...eaten, title: '今天吃了吗' })
})
