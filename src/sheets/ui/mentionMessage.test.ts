/*
 * Checks the text and link that a mention sends, and what counts as a name being typed.
 */
import { expect, it } from 'vitest'
import { mentionedIn, mentionMessage } from './mentionMessage'

it('a mention leads to the cell, also from a page that a mention opened', () => {
  const path =
    '/pages/think/project?id=7&cateId=9&income=%E6%97%A7-%E6%B2%9F%E9%80%9A&loc=ls1_0_th_1'
  const text = mentionMessage({ nick: '小雨', path, income: '甲&乙-二期-沟通', loc: 'ls1_0_td1_2' })
  const [kind, value, words, link] = text.split('|')
  // The last "-" parts the title from the kind, so the one inside "甲&乙-二期" stays in the title.
  expect([kind, value, words]).toEqual(['@', '', '小雨 在沟通 【甲&乙-二期】中@了你。'])
  const query = new URLSearchParams(link!.split('?')[1])
  expect(Object.fromEntries(query)).toEqual({
    id: '7',
    cateId: '9',
    income: '甲＆乙-二期-沟通',
    loc: 'ls1_0_td1_2',
  })
})

// A bare "@" gives an empty name, not undefined.
it.each([
  ['问问@', ''],
  ['问问@小', '小'],
  ['小雨@公司 ', undefined],
  ['a@b', undefined],
  ['没有人', undefined],
])('in "%s" the name begins with %s', (before, name) => {
  expect(mentionedIn(before)).toBe(name)
})
