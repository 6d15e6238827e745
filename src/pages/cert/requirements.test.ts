/*
 * Checks how finished work is measured against the requirements of a coach item, using one list of
 * articles for all expectations.
 */
import { expect, test } from 'vitest'
import { checkRequirements, type Requirements } from './requirements'

const article = (audio: string, title = '', descript = '更新') => ({ audio, title, descript })
const tools: Requirements = [
  ['九步梳理', '300111'],
  ['利弊称重', '113'],
]
const all = (matrix: string, days: string, text: string): Requirements => [
  ['应变矩阵', matrix],
  ['打卡', days],
  ['心得', text],
  ...tools,
]

test('what was done is compared with what is asked', () => {
  // The third article isn't kept because of its descript, and the fourth holds the way to somebody
  // else's document; so 利弊称重 counts as unused.
  const done = [
    article('project,300111,122322,0'),
    article('project,51130,122322,0'), // the number of another tool is part of this one
    article('project,113,122322,0', '', '二级'),
    article('project,113,122322,0||/pages/think/project?groupKey%3Dk', '朋友的【参与】'),
    article('', '打卡'),
  ]
  const states = (requirements: Requirements, matrices = 0) =>
    checkRequirements(requirements, done, matrices).map(({ text, state }) => [text, state])
  const used = [
    ['九步梳理', 'used'],
    ['利弊称重', undefined],
  ]
  // Counts of 0 and a 心得 value without a comma give no line, which leaves only the tools.
  expect(states(all('0', '0', '200'))).toEqual(used)
  expect(states(all('2', '1', '200,1'), 1)).toEqual([
    ['2个应变矩阵（完成1）', 'failed'],
    ['1次打卡', 'passed'],
    ['以下工具2选1 (完成1)', 'passed'],
    ...used,
  ])
  // One day of two and one tool of two are done, so both lines fail.
  expect(
    states(all('1', '2', '200,2'), 1)
      .map(([, state]) => state)
      .slice(0, 3),
  ).toEqual(['passed', 'failed', 'failed'])
})
