/*
 * Checks on one small category tree which places are offered and how they are named, and apart
 * from that how ids are taken from the ends of lines.
 */
import { expect, test } from 'vitest'
import { endingIds } from '@/text/endingIds'
import { placeName, publishTree } from './publishing'

const category = (id: number, pid: number, name: string, type = '') => ({ id, pid, name, type })
const categories = [
  category(1, 0, '流水线'),
  category(2, 1, '我的'),
  category(3, 1, '公共广场', 'square'),
  category(4, 3, '学习'),
  category(5, 4, '读书'),
  category(6, 4, '外面', 'link'),
  category(7, 3, '空的'),
  category(8, 1, '没有位置的广场', 'square'),
  category(9, 8, '空的'),
]

test('only what leads to a place is offered', () => {
  // Square 8 drops out because its only category has no children; in square 3, category 7 goes for
  // the same reason.
  const [square, ...others] = publishTree(categories)
  expect(others).toEqual([])
  expect(square!.children.map(({ name }) => name)).toEqual(['学习'])
  expect(square!.children[0]!.children.map(({ name }) => name)).toEqual(['读书'])
})

// Category 2 has no square above it and 99 doesn't exist, so both names are empty.
test.each([
  [5, '公共广场-学习-读书'],
  [2, ''],
  [99, ''],
])('%i is %s', (id, name) => {
  expect(placeName(categories, id)).toBe(name)
})

test('lines that end in an id name somebody, whatever stands before it', () => {
  expect(endingIds('审核老师 1000003\r\n1000004  \n2026年\n\n7')).toEqual([
    '1000003',
    '1000004',
    '7',
  ])
})
