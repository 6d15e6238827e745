/*
 * Checks the first two lines of flowIdea; the doubled stop ending the first is the last thought's
 * own plus the sentence's.
 */
import { expect, test } from 'vitest'
import { flowIdea } from './flowIdea'

test('the columns written so far are numbered by their place; empty ones are left out', () => {
  const thoughts = [
    { text: '甲', summary: '一' },
    { text: '', summary: '二' },
    { text: '', summary: '' },
    { text: '丁', summary: '' },
  ]
  const [first, second] = flowIdea('搬家', thoughts, '资料').split('\n')
  expect(first).toBe('关于主题 搬家，我的思考是 1. 甲。总结为一。2. 总结为二。4. 丁。。')
  expect(second).toBe('请你学习以下内容:【资料】。')
})
