/*
 * Checks by example that found words count, a tag's own name outweighs them, and unmatched topics
 * get the default.
 */
import { expect, test } from 'vitest'
import { topicTag } from './topicTag.ts'

test.each([
  ['孩子写作业总拖拉', '孩子教育'],
  ['想跳槽，又怕面试', '职业规划'],
  ['关于沟通的工作', '沟通'],
  ['<b>abc</b>', '个人成长'],
])('%s: %s', (topic, tag) => {
  expect(topicTag(topic)).toBe(tag)
})
