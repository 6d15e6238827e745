/*
 * Holds the rules for stored and typed text to worked examples: likes, comments and their threads,
 * the sheets of a writing, and tips. The tests hand strings or rows straight to the functions, so
 * no store or server is set up.
 */
import { expect, it, vi } from 'vitest'
import type { Comment } from '@/backend/operations'
import { isAnonymous, readComment, writeComment } from '@/text/commentText'
import { commentTree } from './comments'
import { changeLikes } from './likes'
import { readAmount, tipLine } from './tip'
import { parseWordLists } from './wordLists'
import { readWriting } from './writingBody'

vi.mock('@/platform/pages', () => ({}))
vi.mock('@/platform/dialogs', () => ({}))

// Ids are compared whole, so 12 is added beside 123. Adding appends to the text as it stands,
// which leaves the old commas in front; removing rebuilds the list.
it.each([
  ['', '12', true, ',12,'],
  [',,', '12', true, ',,,12,'],
  [',123,', '12', true, ',123,,12,'],
  [',123,,12,', '12', false, ',123,'],
  [',12,', '12', true, ',12,'],
])('liked %j: %s becomes %s', (stored, id, isLiked, wanted) => {
  expect(changeLikes(stored, id, isLiked)).toBe(wanted)
})

it('a reply says whom it answers, and its typed bars cut nothing', () => {
  const stored = writeComment('好||真的', '小|明')
  expect(readComment(stored)).toEqual({ text: '好｜｜真的', answers: '小｜明' })
  expect([isAnonymous('匿 我'), isAnonymous('好||匿名的人')]).toEqual([true, false])
})

it.each([
  ['1 &lt; 2 &amp;&amp; 3', '1 < 2 && 3'],
  ['<p>&amp;ldquo;好&amp;amp;rdquo;&mdash;＆hellip;</p>', '“好”—…'],
  ['&#39;a&#39;&nbsp;&ndash; b<br/>c; clamp;', "'a' – b\nc; clamp;"],
])('the comment %j reads %j', (stored, text) => {
  expect(readComment(stored).text).toBe(text)
})

// The line of dashes parts the words barred from names from those barred from texts. Comment 9
// answers 8, which isn't among the rows, so it stands at the top.
it('threads: replies below their comment, orphans alone, anonymous ones without a name', () => {
  const one = (id: number, pid: number, content: string, uid = 7): Comment => ({
    id,
    pid,
    uid,
    content,
    dateAdd: '',
    commentUserInfo: { nick: '小编', avatarUrl: '/a.svg' },
  })
  const rows = [one(3, 0, '匿 我也是算命'), one(4, 3, '算命||小编'), one(9, 8, '还在', 1)]
  const tree = commentTree(rows, '7', parseWordLists('小编\r\n客服\r\n——\r\n算命\r\n'))
  expect(tree).toMatchObject([
    { nick: '微信用户', text: ' 我也是算命', isMine: true, replies: [{ text: '*', answers: '*' }] },
    { nick: '*', isMine: false },
  ])
})

// The first title already holds its kind's word and gets no prefix; the second sheet has no title
// and falls back to that word. The third has no text, so its heading goes too, and the fourth
// hides only its title.
it('a writing has headings by the kind of its sheets, and its videos where they stood', () => {
  const sheet = (type: string, biaoti: string, text: string) => ({ type, biaoti, jilu: [[text]] })
  const content = JSON.stringify([
    sheet('type1', '<p>年度存量</p>', '<p>一&lt;b&gt;</p><p><br></p>'),
    sheet('type2', '', "前video ='abcdefghijk'中video='12345678901'"),
    sheet('type3', '空的', ''),
    sheet('type4', 'hideme', '尾'),
  ])
  const blocks = readWriting(`${content}||||[]`)
  // Dropping the first value leaves out the kind, so a heading reads as its text and colour.
  expect(blocks.map((block) => Object.values(block).slice(1).join())).toEqual([
    '年度存量,#158417',
    '<p>一&lt;b&gt;</p>',
    '变量,#aa3025',
    '前',
    'abcdefghijk',
    '中',
    '12345678901',
    '尾',
  ])
  expect(readWriting('坏了')).toEqual([])
})

// 2.346 rounds to 2.35, which is no set amount, so the fourth line's goods are ordered 2.35 times;
// 5 takes the second line once. 0.001 rounds to zero, and a minus or an exponent fails the
// pattern.
it.each([
  ['2.346', 2.35, { goodsId: '4', number: 2.35 }],
  ['5', 5, { goodsId: '2', number: 1 }],
  ['.5元', 0.5, { goodsId: '4', number: 0.5 }],
  ['-5', undefined, undefined],
  ['0.001', undefined, undefined],
  ['1e9', undefined, undefined],
  ['', undefined, undefined],
])('a tip of %j', (typed, yuan, line) => {
  const page = '1元,1\r\n5元,2\r\n10元，3\r\n其它,4'
  expect(readAmount(typed)).toBe(yuan)
  if (yuan) expect(tipLine(page, yuan, '9')).toEqual({ ...line, inviter_id: '9' })
})
