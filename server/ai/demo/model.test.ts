/*
 * Checks the demo model from outside, through writeAnswer for the whole text and demoAnswer for
 * its pieces and its end. The cases go from outline layouts to prompts with a form of their own,
 * then to conversations and steering words. Exact results can be compared because the same prompt
 * gets the same answer.
 */
import { describe, expect, test } from 'vitest'
import { MarkdownParser } from '@/ai/outline'
import { studyPrompt } from '@/ai/prompts/studyPrompt'
import { thinkPrompt } from '@/ai/prompts/thinkPrompt'
import { demoAnswer, writeAnswer } from './model.ts'

/**
 * The model looks for a layout only after the last "格式要求如下", so the task before it supplies just
 * the topic, here 换工作.
 */
const ask = (template: string, task = '我想解决【换工作】。') =>
  writeAnswer(`${task}\n输出格式使用markdown格式，格式要求如下：\n${template}`)
const headings = (answer: string, mark: string) =>
  answer.split('\n').filter((line) => line.startsWith(`${mark} `))

test('an outline keeps its fixed names and loses placeholders and notes', () => {
  const answer = ask(`...(先复述)...
## 1 存量1
### 1.1 {}
1. {出声地想，180字}
**主题1总结**：{一句感受，15个字以内}
## 2 {视角1：视角名称}
### 2.1 {要点1}
1. --{描述，不超过30字}
## 最终总结
**总结提炼**：
1. 存量：{我面对的存量}
...(写几条视情况而定)...
**诗歌创作**：
1. {诗的题目}
2. {诗句}`)
  expect(answer).not.toMatch(/[{}]|\.\.\.\(|undefined/)
  expect(headings(answer, '##')).toEqual(['## 1 存量1', '## 2 视角1：自己', '## 最终总结'])
  // Takes the first two lines that begin with "1. ": the 180-sign thought and the "--" point. For
  // 180 signs the writer adds sentences until it has at least 159.
  const [long, short] = answer.match(/(?<=^1\. ).*$/gm)!
  expect(long!.length).toBeGreaterThan(130)
  expect(long!.length).toBeLessThanOrEqual(180)
  expect(short).toMatch(/^--.{5,30}$/)
  expect(/\*\*主题1总结\*\*：(.*)/.exec(answer)![1]!.length).toBeLessThanOrEqual(15)
  // The layout shows two lines, yet the whole poem is written: a title and nine verses make ten.
  expect(answer.split('**诗歌创作**：\n')[1]!.split('\n')).toHaveLength(10)
})

describe('themes that the template leaves out are written', () => {
  const stages = [1, 2, 3]
    .map((n) => `## ${n} {阶段${n}}\n### ${n}.1 变量\n1. 变量${n}：{不超过30字}`)
    .join('\n')
  const numbers = (answer: string) =>
    headings(answer, '##').map((line) => Number(line.split(' ')[1]))

  // The last open theme is copied under new numbers. With 3 followed by 7, the copies are 4, 5 and
  // 6; a note "最少五个阶段" after 3 adds 4 and 5. A count of 要点 is about points, so it adds no theme.
  test.each([
    ['up to the next number', `${stages}\n## 7 基础代码\n### 7.1 {代码}`, 7],
    ['as many as a note says', `${stages}\n...(一共九个核心点，每个要点60字)...`, 9],
    ['as few as a note allows', `${stages}\n...(最少五个阶段，最多九个阶段)...`, 5],
    [
      'never one with its own name',
      `${stages}\n## 4 共性\n### 4.1 变量\n1. 变量4：{描述}\n...(一共6到9个主题)...`,
      4,
    ],
    ['none for a count of points', `${stages}\n...(每个主题最少6个要点，最多9个要点)...`, 3],
  ])('%s', (_, template, count) => {
    const answer = ask(template)
    expect(numbers(answer)).toEqual(Array.from({ length: count }, (_, at) => at + 1))
    if (count > 3) expect(answer).toMatch(/### 4\.1 变量\n1\. 变量4：/)
    expect(new Set(headings(answer, '##')).size).toBe(count)
  })
})

type Builder = (topic: unknown, sheet: unknown) => string

test.each(Object.entries({ ...thinkPrompt, ...studyPrompt }))(
  '%s gets a full sheet',
  (name, build) => {
    const sheet = { keywordsData: '长江，', lianInputData: '拖延' }
    // These builders take the sheet as their first argument; the others take the topic there and
    // may read the sheet from the second.
    const takesSheet = /resolveProblem|WenShengLian/.test(name)
    const prompt = (build as Builder)(takesSheet ? sheet : '拖延', sheet)
    const answer = writeAnswer(prompt)
    const { themes } = new MarkdownParser().parse(answer)
    expect(answer).not.toMatch(/[{}]|\.\.\.\(|undefined/)
    expect(themes.length).toBeGreaterThanOrEqual(3)
    expect(themes.filter(({ points }) => !points.length)).toEqual([])
    if (name in thinkPrompt) expect(answer).toContain('拖延')
  },
)

test('headings in what the user wrote are no template', () => {
  const answer = ask('## 1 {主题}\n### 1.1 {要点}', '我的笔记是：【\n## 我的标题\n正文】')
  // The topic is drawn from the quoted notes, so 我的标题 may well stand inside a sentence. Only with
  // a line break behind it would it be a copied heading.
  expect(answer).not.toContain('我的标题\n')
  expect(headings(answer, '##')).toHaveLength(1)
})

// writeAnswer tries its forms in a fixed order, so each prompt must also slip past the forms
// before its own. For the summary within 8 signs, all three clauses make 12, so every second one
// is taken: 成长，坚持运动, which is 7.
test.each([
  [
    'a list',
    '请输出9个与成长强相关的理性的内容，要求简明扼要，一行一个，不要有其他内容',
    /^([^\n]+\n){8}[^\n]+$/,
  ],
  [
    'a poem',
    '每天读书。请根据前面所有内容写一首诗，写九行。不超过150字。不要加注释说明',
    /^([^\n]+\n){8}[^\n]+$/,
  ],
  [
    'a summary',
    '成长，每天读书，坚持运动请对前面所有内容做一个摘要总结。不超过8字',
    /^成长，坚持运动$/,
  ],
  [
    'a summary of a grid',
    '1. 早睡。2. 散步。请对前面所有内容做一个摘要总结，不超过200字。不要加注释说明',
    /^早睡，散步$/,
  ],
  ['a script', '请写剧本。先写标题，标题和正文前都加上####', /^####\n[^\n]+\n####\n[^]+$/],
  ['an empty cell', '先告诉谁', /^[^演示]{60,100}$/],
  ['a cell that holds something', '先告诉谁,妈妈', /^[^演示]{60,100}$/],
  ['a question', '我想学画画，怎么开始？', /“学画画”[^#]+演示回答/],
  ['what follows an empty part', '我已经想过：。现在我想说：学游泳', /“学游泳”/],
  ['nothing', '', /这件事/],
  [
    'an account',
    '沿着我的描述（我想搬家），根据我的思路，继续说一说我的想法，大概200字左右。',
    /^[^描]{150,}$/,
  ],
  ['a picture', '（图片：/files/1.jpg）', /^图片收到了/],
])('%s is answered in its own form', (_, prompt, form) => {
  expect(writeAnswer(prompt)).toMatch(form)
})

test('every writing template becomes a text of its own, out of the blanks', async () => {
  const { default: tabs } = await import('../../content/pages/1013-writing.json')
  for (const { title, contentData, prompt } of tabs.flatMap(({ child }) => child)) {
    const blanks = contentData.map(({ text, tip }) => text ?? tip).join('')
    const answer = writeAnswer(`。${blanks}。${prompt}`)
    expect(answer, title).not.toMatch(/演示|undefined|[#*]/)
    // The end of the last tip shows that the last blank reached the text. A blank need not come
    // through whole, since some letters turn 他 and 她 into 你.
    expect(answer, title).toContain(contentData.findLast(({ tip }) => tip)!.tip!.slice(-2))
  }
})

test('a conversation goes on where it was, and says once that no real model speaks', () => {
  const before = [
    { role: 'user', content: '怎么开始早起？' },
    { role: 'assistant', content: writeAnswer('怎么开始早起？') },
  ]
  expect(before[1]!.content).toContain('演示')
  // 继续 is too short to count as a subject, so the talk returns to 早起. The note about the demo is
  // left out once an assistant has spoken.
  expect(writeAnswer('继续', before)).toMatch(/^接着刚才的“早起”((?!演示)[^])*$/)
})

test('the last message counts, in small pieces, the same each time', () => {
  const messages = ['你好', '在的', '怎么早起？'].map((content) => ({ role: 'user', content }))
  const { pieces, end } = demoAnswer(messages)
  expect(end).toBe('done')
  // A piece holds up to six code points, and a sign outside the basic plane counts as two in
  // length.
  expect(Math.max(...pieces.map((piece) => piece.length))).toBeLessThan(10)
  expect(pieces.join('')).toBe(writeAnswer('怎么早起？'))
  expect(demoAnswer(messages).pieces).toEqual(pieces)
})

test.each([
  ['ReachMaxLen', ['ReachMaxLen'], 'done'],
  ['otherError', ['otherError'], 'done'],
  ['KeepSilent', [], 'silence'],
])('the word %s steers the answer', (word, pieces, end) => {
  expect(demoAnswer([{ role: 'user', content: `主题是${word}` }])).toEqual({ pieces, end })
})

test('who asks for a tool gets one that fits what was said', () => {
  const before = [{ role: 'system', content: '你熟悉这个应用里的思考工具。' }]
  expect(writeAnswer('我在想要不要换工作。', before)).toContain('**利弊称重**')
  expect(writeAnswer('说不清。', before)).toContain('**九步梳理**')
})
