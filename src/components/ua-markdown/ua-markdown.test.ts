/*
 * Checks how an answer in Markdown is shown while it arrives, where its links lead and how it is
 * read aloud. The growing text goes through one MarkdownBlocks again and again, and both its
 * result and its cost are compared with a measure. Speech uses the same blocks after the thinking
 * is split off.
 */
import MarkdownIt from 'markdown-it'
import { expect, test, vi } from 'vitest'
import { linkTarget } from './linkTarget'
import { MarkdownBlocks } from './markdownBlocks'
import { spokenLines } from './spokenLines'
import { splitThink } from './splitThink'

/**
 * Traps for a growing text: "1.5" begins like a list item, the fence holds a numbered line, and
 * the list jumps from 2 to 10.
 */
const text = `先看现状，再选一步。
1.5 公里也算。

## 三个问题
1. **你在怕什么？**
   - 怕慢
   - 怕错

2. 谁能帮你？
10. 今天先做哪一件？

| 时间 | 事项 |
| --- | --- |
| 早上 | 写下来 |

\`\`\`
1. 不是列表
\`\`\`
最后一句。`

test('a text that grows letter by letter looks like one that came whole', () => {
  const whole = new MarkdownBlocks().read(text)
  const growing = new MarkdownBlocks()
  let shown: string[] = []
  for (let length = 1; length <= text.length; length += 1)
    shown = growing.read(text.slice(0, length))
  expect(shown).toEqual(whole)
  expect(whole.join('')).toContain('<ol start="10">')
  // A text that doesn't continue the last one drops all kept blocks.
  expect(growing.read('另一篇')).toEqual(['<p>另一篇</p>\n'])
})

test('a long answer in small pieces costs as much as its length', () => {
  const parse = vi.spyOn(MarkdownIt.prototype, 'parse')
  const charactersRead = (times: number) => {
    parse.mockClear()
    const answer = text.repeat(times)
    const growing = new MarkdownBlocks()
    for (let length = 0; length < answer.length; length += 10) growing.read(answer.slice(0, length))
    return parse.mock.calls.reduce((sum, [source]) => sum + source.length, 0)
  }
  // Four times the text may cost at most 4.2 times the characters; parsing everything again at
  // each step would cost about 16 times.
  expect(charactersRead(40)).toBeLessThan(charactersRead(10) * 4.2)
})

test('the chain of thought is parted from the answer, also while it still arrives', () => {
  expect(splitThink('好<think>先想</think>的')).toMatchObject({
    thinkContent: '先想',
    mainContent: '好的',
  })
  expect(splitThink('<think>还在想')).toMatchObject({ thinkContent: '还在想', mainContent: '' })
})

test('links lead into the app or out of it', () => {
  const own = 'https://moravel.example'
  // The own domain counts only at the start of an address, so the third one, which has it in its
  // query, stays whole.
  const cases = [
    ['`example.com/a?b=1&amp;c=2`', 'http://example.com/a?b=1&c=2'],
    [`${own}/pages/help/detail?id=3`, '/pages/help/detail?id=3'],
    [`https://other.example/?from=${own}/x`, `https://other.example/?from=${own}/x`],
    ['%60https://a.example%60', 'https://a.example'],
  ]
  for (const [written, target] of cases) expect(linkTarget(written!, own)).toBe(target)
})

test('an answer is read aloud without marks, code, addresses and thinking', () => {
  const answer = `<think>嗯</think>## 早起
先喝**水**，见[指南](https://example.com/a)。

| 办法 | 难度 |
|---|---|
| 光照 | 低 &lt; 中 |

\`\`\`js
alarm()
\`\`\`
1. 出门
   - 见光`
  // A comma joins the cells of a row, while the end of a row, paragraph or item starts a new line.
  expect(spokenLines(answer)).toEqual([
    '早起',
    '先喝水，见指南。',
    '办法，难度',
    '光照，低 < 中',
    '出门',
    '见光',
  ])
})
