/*
 * Taps keywords one after another, starting from typed text, and compares the style text that
 * results. Each tap works on the text that the one before it left.
 */
import { expect, test } from 'vitest'
import { tapTag } from './styleTags'

/**
 * The order matters: `tapTag` lets several be chosen in the group at place 2 only, here the
 * instruments.
 */
const groups = [
  { title: '流派', child: ['摇滚', '民谣'] },
  { title: '情绪', child: ['温暖'] },
  { title: '乐器', child: ['钢琴', '吉他'] },
]

test.each([
  [
    'one of a group takes the place of another',
    '',
    [
      [0, '摇滚'],
      [0, '民谣'],
    ],
    '民谣，',
  ],
  [
    'a chosen one stays',
    '',
    [
      [0, '摇滚'],
      [0, '摇滚'],
    ],
    '摇滚，',
  ],
  [
    'instruments play together',
    '',
    [
      [2, '钢琴'],
      [2, '吉他'],
    ],
    '钢琴，吉他，',
  ],
  ['and can be left out again', '钢琴，吉他，', [[2, '钢琴']], '吉他，'],
  [
    'typed words stay, also one that holds a keyword',
    '后摇滚',
    [
      [0, '摇滚'],
      [0, '民谣'],
    ],
    '后摇滚，民谣，',
  ],
] as const)('%s', (_, typed, taps, tags) => {
  // The commas in the expected text are the full-width ones that `tapTag` writes, with one at the
  // end.
  expect(taps.reduce((now, [group, tag]) => tapTag(now, groups, group, tag), typed as string)).toBe(
    tags,
  )
})
