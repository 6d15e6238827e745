/*
 * Plays the five elements test from end to end: a name and birthday are sent for an id, the id for
 * a result, and the digits in that result for a story. The texts come from the page file that is
 * kept with the server, so the checks cover its wording as well as the code. The last test needs
 * no server and compares those texts with the grid they must cover.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { elementGrid, elements } from '../../src/settings/fiveElements.ts'
import { testServer } from '../testing.ts'

/**
 * The path is relative, so the tests have to run from the root of the project.
 */
const texts = readFileSync('server/content/pages/1035-five-elements.json', 'utf8')

function service() {
  const { app, db } = testServer()
  // The service reads its texts from this row. Without it each `jiedu` would be an empty paragraph
  // and fail the check on its length.
  db.prepare("INSERT INTO page (key, title, content) VALUES (1035, '', ?)").run(texts)
  return async (path: string, body: object) => {
    const answer = await app.request(path, { method: 'POST', body: JSON.stringify(body) })
    return (await answer.json()) as { code: number; result: never }
  }
}

test('one name and birthday give one picture, which only its id opens', async () => {
  const ask = service()
  const person = { nickname: '小思', birthday: '1990-05-01', user_id: 1 }
  const ids = [await ask('/wuxingTest', person), await ask('/wuxingTest', person)].map(
    ({ result }) => String(result),
  )
  expect(ids[0]).toMatch(/^[0-9a-f]{32}$/)
  expect(ids[0]).not.toBe(ids[1])
  const [first, second] = [
    await ask('/wuxingTestResult', { d_id: ids[0] }),
    await ask('/wuxingTestResult', { d_id: ids[1] }),
  ]
  // The ids differ, but the result doesn't contain them, so the two answers can be equal as a
  // whole.
  expect(first).toEqual(second)
  const result = first.result as {
    thenum: string
    mingweiwuxing: string
    rescount: string[]
    thewuxingMYFX: { jiedu: string }[]
  }
  expect(result.thenum).toMatch(/^[1-9](,[1-9]){4}$/)
  // An entry reads like "火-2", and its number starts at index 2. Five places hold one element
  // each, so the counts add up to five.
  expect(result.rescount.map((one) => Number(one.slice(2))).reduce((a, b) => a + b)).toBe(5)
  for (const { jiedu } of result.thewuxingMYFX) expect(jiedu.length).toBeGreaterThan(20)
  // Titles such as "烛火2" shrink to their digit, which leaves five digits in the order of
  // `elements`.
  const contrast = [...result.mingweiwuxing.replace(/\D/g, '')]
  expect(await ask('/casePcDetail', { contrast })).toMatchObject({ code: 0, result: [{}] })
  expect(await ask('/casePcDetail', { contrast: [] })).toEqual({ code: 0, result: '' })
  expect(await ask('/wuxingTestResult', { d_id: '1' })).toMatchObject({ code: 700 })
  expect(await ask('/wuxingTest', { ...person, birthday: "x'" })).toMatchObject({ code: 400 })
})

test('the story is about an element that the person has most of', async () => {
  const ask = service()
  for (const nickname of ['江晚', '小思', '外婆', '阿元', '老赵', '林小满']) {
    const { result: id } = await ask('/wuxingTest', { nickname, birthday: '1980-01-01' })
    const { result } = await ask('/wuxingTestResult', { d_id: id })
    const { mingweiwuxing, rescount } = result as { mingweiwuxing: string; rescount: string[] }
    const contrast = [...mingweiwuxing.replace(/\D/g, '')]
    const stories = (await ask('/casePcDetail', { contrast })).result as { content: string }[]
    const most = Math.max(...rescount.map((one) => Number(one.slice(2))))
    // The story names its element right before "多的人", and that element must have the highest
    // count. Earth has 5 for both of its numbers and can't be told by its digit; its story comes
    // only when no other element is strong, and then earth itself has the most.
    expect(rescount).toContain(`${/(.)多的人/.exec(stories[0]!.content)![1]}-${most}`)
  }
})

test('something is said about whatever the grid brings together', () => {
  const { over, cases } = JSON.parse(texts) as Record<string, Record<string, string>>
  const pairs = elementGrid.flatMap((column, at) =>
    column.map(({ element }) => `${elements[at]}${element}`),
  )
  // Comparing a list with an empty one makes a failure print the pairs that have no text.
  expect(pairs.filter((pair) => !over![pair])).toEqual([])
  expect(Object.keys(cases!)).toEqual([...elements])
})
