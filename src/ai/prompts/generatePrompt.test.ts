/*
 * Runs promptRouter on a made-up document whose cells name their own place, so a quoted text shows
 * which group and column a step has read. The tests go through the choice by mode and step, both
 * ways of storing cells, the drawing of learning text, the structure text and a missing sheet.
 */
import { expect, it } from 'vitest'
import { promptRouter } from './generatePrompt'
import type { PromptPage, PromptSheet } from './page'

/**
 * Stores a text in one of the forms a cell may have; the type is taken from jilu because page.ts
 * doesn't export Cell.
 */
type Put = (text: string) => PromptSheet['jilu'][number][number]

/** Nine groups with a sheet of nine columns; each cell tells its place: group, column, a or b. */
function documentOf(put: Put, change: Partial<PromptPage> = {}): PromptPage {
  // "72a" is group 7, column 2, first cell. The tags around it must be gone from the prompt.
  const sheet = (group: number): PromptSheet => ({
    jilu: Array.from({ length: 9 }, (_, column) => [
      put(`<p>${group}${column}a</p>`),
      put(`<p>${group}${column}b</p>`),
    ]),
    cateInfo: Array.from({ length: 9 }, (_, column) => put(`<b>${column}头</b>`)),
    onezong: put(`<p>${group}总</p>`),
  })
  return {
    cateId: '172434',
    stepIdNoGoto: 'title-0',
    thinkTitle: '<p>拖延</p>',
    extJson: { thinkIntro: '收入<支出', studyCon: '<p>书</p>' },
    tablesData: Array.from({ length: 9 }, (_, group) => [sheet(group)]),
    ...change,
  }
}
const plain: Put = (text) => text
const field: Put = (text) => ({ content: { data: text } })

/**
 * A router with fixed tools: chance is one constant, storage knows just the key e7, and draws
 * fills up while prompts are built.
 */
function routerWith(random = 0) {
  const draws: [topic: string, count: number][] = []
  const router = promptRouter({
    random: () => random,
    stored: (key) => (key === 'e7' ? '结构' : ''),
    chouBiaoChi: async (topic, count) => {
      draws.push([topic, count])
      return '[尺] '
    },
  })
  return { ...router, draws }
}

it.each<[step: string, inputs: string[]]>([
  ['title-0', ['【拖延.收入<支出.】']],
  ['title-1', ['【我想解决的是：拖延.收入<支出.。我的触动是：71a】', '【[尺] 】']],
  ['title-2', ['【拖延.收入<支出】', '【72a】', '【[尺] 】']],
  ['title-3', ['【2总】', '【73a】']],
  [
    'title-4',
    [
      '【72a】',
      '【1总】',
      '【73a】',
      '【2总】',
      '【74a】',
      '【3总，30a，30b，0头，31a，31b，1头，',
    ],
  ],
  ['title-5', ['【40a，40b，41a，', '48b，】', '【75a】']],
  ['title-6', ['【40a，40b，41a，', '【71a。72a。73a。74a。75a。76a。】']],
  ['title-8', ['【60a，61a，62a，63a，64a，65a，66a，67a，68a，】']],
])('%s quotes what the document holds, however its cells are stored', async (step, inputs) => {
  const { generatePrompt } = routerWith()
  const prompt = await generatePrompt(documentOf(plain, { stepIdNoGoto: step }))
  for (const input of inputs) expect(prompt).toContain(input)
  // The same content in the other cell form has to give the very same prompt.
  expect(await generatePrompt(documentOf(field, { stepIdNoGoto: step }))).toBe(prompt)
})

// An empty start means that no prompt may come at all. The step "constructor" makes sure that
// names inherited from Object.prototype don't count as steps.
it.each<[mode: number, step: string, start: string]>([
  [195410, 'title-0-0', '我需要完整地学习：【<p>书</p>】'],
  [181254, 'title-1-0', '请追溯这个主题的整个历程：【<p>书</p>】'],
  [201722, 'title-0', '请沿着时间线，把“述”'],
  [201722, 'title-1', '我的情况是：【述】，【31a】'],
  [201722, 'title-2', '我的情况是：【述】，【31a。32a】'],
  [201722, 'title-4', ''],
  [172434, 'title-7', ''],
  [172434, 'constructor', ''],
  [1, 'title-0', ''],
])('mode %i, step %s', async (cateId, stepIdNoGoto, start) => {
  const page = documentOf(plain, { cateId, stepIdNoGoto, thinkIntro: '述' })
  const prompt = await routerWith().generatePrompt(page)
  expect(prompt.slice(0, start.length)).toBe(start)
  // Needed for the empty starts: slice(0, 0) is "" for any prompt, so the line above would pass
  // whatever came.
  expect(prompt === '').toBe(start === '')
})

it('draws learning text only for the ways of thinking that use it', async () => {
  const learning = []
  for (let slot = 0; slot < 8; slot++) {
    // A fresh router per slot keeps earlier draws out of the count. The slots cut the range of
    // random into eighths: slot 6 is 0.75.
    const { generatePrompt, draws } = routerWith(slot / 8)
    await generatePrompt(documentOf(plain, { stepIdNoGoto: 'title-1' }))
    if (draws.length) learning.push(slot)
  }
  expect(learning).toEqual([0, 1, 6])
})

it('takes the structure text of the topology that hosts the document', async () => {
  const { generatePrompt, getJiegouData } = routerWith()
  // Topology 7 leads to the key e7, and the parent category is given as text to show that it is
  // compared as a number.
  const hosted = documentOf(plain, { tuopuID: 7, parentCateId: '198665' })
  expect(await generatePrompt(hosted)).toContain('【拖延.收入<支出.结构】')
  expect(getJiegouData({ ...hosted, parentCateId: 1 })).toBe('')
  expect(getJiegouData({ ...hosted, tuopuID: '' })).toBe('')
})

it('gives no prompt when a sheet that the step reads is missing', async () => {
  // The step title-3 reads group 2, which an empty tablesData lacks.
  const page = documentOf(plain, { stepIdNoGoto: 'title-3', tablesData: [] })
  await expect(routerWith().generatePrompt(page)).rejects.toThrow('group 2')
})
