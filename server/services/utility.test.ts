/*
 * Asks the utility routes over HTTP, with a new test server for each test. One test puts shop
 * orders straight into the database and asks about them; the others send whole prompts. The prompt
 * route answers with JSON text inside `result`, so its replies are parsed twice.
 */
import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'

test('an order counts as settled for its buyer once it is paid', async () => {
  const { db, app, person } = testServer()
  const [one, other] = [person().uid, person().uid]
  const add = db.prepare(
    `INSERT INTO shopOrder (id, uid, status, cents, score, autoDeliver, remark, dateAdd)
     VALUES (?, ?, ?, 0, 1, 1, '', '')`,
  )
  // Status 4 is above 0 and counts as paid; order 2 stays at 0 and doesn't.
  add.run(1, one, 4)
  add.run(2, one, 0)
  const check = async (uid: number, order_id: number) => {
    const body = new URLSearchParams({ subMain: 'kestweb', uid: `${uid}`, order_id: `${order_id}` })
    const answer = await app.request('/checkOrder', { method: 'POST', body })
    return ((await answer.json()) as { message: string }).message
  }
  expect(await check(one, 1)).toBe('SUCCESS')
  expect(await check(one, 2)).toBe('FAIL')
  expect(await check(other, 1)).toBe('FAIL')
})

test('only the quoted topic decides on its tag, not the tags listed after it', async () => {
  const { app } = testServer()
  // What is judged is cut out between the quotes, 和妈妈吵架; the listed 情绪管理 would otherwise be read
  // as well.
  const txt = "用户写的主题是'和妈妈吵架'，你从以下几个标签中选择：情绪管理、个人成长"
  const body = JSON.stringify({ txt })
  const answer = await app.request('/checkTxt', { method: 'POST', body })
  const { result } = (await answer.json()) as { result: string }
  expect(JSON.parse(result)).toEqual({ code: 0, choices: [{ message: { content: '家庭' } }] })
})

test('a question finds the game that is good for it', async () => {
  const { app } = testServer()
  const ask = async (question: string) => {
    const txt = `心理松弛：太紧张、睡不着\n心情雷达：心里乱、事情多。上面是我们的所有游戏，列出了。现在用户有以下问题：${question}。请给他推荐一个游戏`
    const answer = await app.request('/checkTxt', { method: 'POST', body: JSON.stringify({ txt }) })
    const { result } = (await answer.json()) as { result: string }
    return JSON.parse(result).choices[0].message.content
  }
  // The question shares 睡不着 with the first game's description, the next one shares 事情多 and 心里乱
  // with the second's.
  expect(await ask('最近总是睡不着')).toBe('心理松弛')
  expect(await ask('事情多得心里乱')).toBe('心情雷达')
})
