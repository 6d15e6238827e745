/*
 * Takes a turn from its topic to record fields and back, then checks the AI's messages and the
 * short labels. topicChange gives no content, so tests that read a record add it before readTurn
 * parses it. withSpeech needs nothing but the content.
 */
import { expect, test } from 'vitest'
import type { Article } from '@/backend/operations'
import {
  conversation,
  emptyTopic,
  onTwoLines,
  readTurn,
  shortName,
  topicChange,
  withSpeech,
} from './turns'

test('a turn comes back from its record, with a bar that somebody typed', () => {
  const topic = emptyTopic()
  // The bar divides name from flag in the stored field; left as typed, it would make 班主任 the flag
  // and switch the AI off.
  const speakers = { ...topic.speakers, 第三方: { name: '老师|班主任', useAI: true } }
  const change = topicChange({ topic: '作业', description: '', speakers }, '#ff0000')
  expect(change).toMatchObject({ title: '作业', descript: ' ', income: '|0', tags: '#d80000' })
  const turn = readTurn({ ...change, content: '<p>[]</p>' } as Article)
  expect(turn.speakers.第三方).toEqual({ name: '老师｜班主任', useAI: true })
  expect(turn).toMatchObject({ topic: '作业', description: '', speeches: [] })
})

test('a speech that arrives twice stands once', () => {
  const speech = { id: 'a', role: '主动方', content: '我先说' } as const
  let stored = { content: '[]' }
  // The second "a" finds its own id at index 0 and replaces that entry, while "b" is added despite
  // its equal words.
  for (const one of [speech, { ...speech, id: 'b' }, speech])
    stored = withSpeech(stored, one) as { content: string }
  expect(JSON.parse(stored.content)).toHaveLength(2)
})

test("what is no speech hides nobody's words", () => {
  const speech = { role: '主动方', content: '我先说' }
  const content = JSON.stringify([null, 5, { role: '主动方' }, speech])
  expect(
    readTurn({ ...topicChange(emptyTopic(), '#ff0000'), content } as Article).speeches,
  ).toEqual([speech])
})

test('the AI knows who said what', () => {
  const speeches = [{ role: '主动方', content: '我先说' }] as const
  const asked = conversation({ ...emptyTopic(), topic: '周末', speeches }, '第三方')
  expect(asked[0]!.content).toContain('本次游戏的主题是：周末')
  expect(asked.at(-2)).toEqual({ role: 'assistant', content: '我先说' })
  expect(asked.at(-1)!.content).toContain('现在你来扮演第三方发言')
  expect(asked[0]!.content).not.toContain('反客为主')
  expect(conversation({ ...emptyTopic(), speeches }, '主动方', true)[0]!.content).toContain(
    '反客为主',
  )
})

test.each([
  ['一二三四五六', 6, ['一二三四五六']],
  ['一二三四五六七', 6, ['一二三四五六', '七']],
  ['一二三四五六七八九十甲乙丙丁', 6, ['一二三四五六', '七八九...']],
])('"%s" on a board', (text, first, lines) => {
  // Fourteen signs are over ten, so line two stops after the ninth and gets the dots; seven signs
  // run on whole.
  expect(onTwoLines(text, first)).toEqual(lines)
})

// A comma at index 0 cuts nothing off, so that text just ends after five signs, the comma counted.
test.each([
  ['张三，公司经理', '张三'],
  ['，张三是经理人', ',张三是经'],
  ['一二三四五六', '一二三四五'],
])('"%s" is called "%s"', (text, name) => {
  expect(shortName(text)).toBe(name)
})
