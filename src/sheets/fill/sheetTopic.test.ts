/*
 * Checks which title gives a sheet its topic, and when there is none.
 */
import { expect, it } from 'vitest'
import { newSheet } from '../core/newSheet'
import { sheetTopic } from './sheetTopic'

const about = { thinkTitle: '换工作', modeName: '能量链' }
const called = (title: string, type = 'dan') => ({
  ...newSheet({ row: ['角', 'A'], col: ['1', '总'], type }, 'quanjing')!,
  title: { ...newSheet({}, 'liushui')!.title, html: title },
})

// 新的能量链 is 新的 before the mode's name, so it counts as unnamed and the document's title steps in;
// an unnamed spiral gets no topic even though 换工作 is there.
it.each([
  ['its own title', called('<p>早起</p>'), { topic: '早起' }],
  ['what others may read of it', called('<p>早起<s>去见她</s></p>'), { topic: '早起' }],
  [
    "the document's, while it has the one it was made with",
    called('新的能量链'),
    { topic: '换工作' },
  ],
  ['never that for a spiral without a name', called('螺旋线标题', 'luoxuan'), undefined],
])('a sheet is about %s', (_, sheet, found) => {
  const topic = sheetTopic(sheet, about)
  expect('topic' in topic ? topic : undefined).toEqual(found)
})
