import { expect, test } from 'vitest'
import { privateRuns } from '../src/text/privateText.ts'
import { veiled } from './privateCells.ts'
import { demoAnswer } from './services/demoModel.ts'
import { fileTypeOf } from './services/fileTypes.ts'
import { testServer } from './testing.ts'

const MANY = 60_000
const text = (part: string, end = '') => part.repeat(MANY) + end
const ask = (content: string) => demoAnswer([{ role: 'user', content }])
const layout = (lines: string) => ask(`写吧。格式要求如下：\n## 1 {主题}\n${lines}`)
const file = (part: string) =>
  fileTypeOf(new TextEncoder().encode(part.repeat(4096 / part.length)), 'a.txt')

// Each took many seconds or forever, since its pattern tried every way to fail.
test.each<[string, () => unknown]>([
  ['comments of a drawing', () => file('<!---->')],
  ['tags of private text', () => privateRuns(text('<s '))],
  ['tags of private text in a cell', () => veiled(`{"data":"${text('<s ')}"}`, 1, 2)],
  ['question marks', () => ask(text('？', '。'))],
  ['choices', () => ask(text('还是'))],
  ['half a letter', () => ask(text('祝你快', '乐'))],
  ['repeated blanks of a letter', () => ask(text('想对说说，我记得'))],
  ['a summary of no length', () => ask(text('话，', '请对前面所有内容做一个摘要总结。不超过0字'))],
  ['braces of a layout', () => layout(`- ${text('{')}`)],
  ['digits of a layout', () => layout(`- {${text('1')}}`)],
  ['an endless text', () => layout('- {不少于99999999999字}')],
  ['many long texts', () => layout('- {不少于9999字}\n'.repeat(MANY / 10))],
  ['a word without an end', () => layout(`### 1. ${text('a', '：')}`)],
])('costs its length, not more: %s', (_, run) => {
  const start = performance.now()
  run()
  expect(performance.now() - start).toBeLessThan(3000)
})

test('a topic full of quotes is tagged at once', async () => {
  const { app } = testServer()
  const start = performance.now()
  const body = new URLSearchParams({ txt: text("主题是'") })
  expect((await app.request('/checkTxt', { method: 'POST', body })).status).toBe(200)
  expect(performance.now() - start).toBeLessThan(3000)
})
