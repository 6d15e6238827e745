/*
 * Checks how words get into tables: speech that flows from column to column, and answers that
 * arrive in pieces and are laid out by their headings. Most cases start from a fresh store with
 * one table and compare its text or its records afterwards. The remaining ones test the text
 * helpers around that: cutting, splitting into sentences, choosing between table and bubble, and
 * joining what is heard to what is already there.
 */
import { expect, it } from 'vitest'
import { writeAnswer } from '../../../server/ai/demo/model'
import type { SheetDefinition } from '@/records/modeTemplate'
import type { ColumnSheet } from '@/sheets/core/model'
import { detectContentFormat, parseMarkdownContent, splitAnswer } from './answerParts'
import { sentenceCutter } from '@/ai/speech/sentenceCutter'
import { goesIntoTable, heardBehind } from './words'
import { createConversation } from './conversation'
import type { FlowMode } from './flowMode'
import type { FlowStep } from './flowSteps'
import { cutWords, flowTables, SIMPLE } from './flowTables'

const flow: SheetDefinition = {
  sheettype: 'liushui',
  title: '流水',
  biaoti: '一,二,三,四,五,六,七,八,九',
}
const grid: SheetDefinition = {
  sheettype: 'quanjing',
  type: 'dan',
  row: ['主题', '甲', '乙', '丙'],
  col: ['一', '二', '三', '四', '总结'],
}
/**
 * `more` adds another table of the same kind; writeFrom calls it when the words outgrow the table
 * they began in.
 */
const setUp = (entry = flow) => {
  const tables = flowTables([], { uid: '1', changed() {} })
  const more = () => tables.add(entry)
  return { tables, more, first: more() }
}
/**
 * Names are made anew in each store, so they are taken out before two stores are compared as text.
 */
const records = (tables: ReturnType<typeof flowTables>) =>
  JSON.stringify(tables.store.records()).replace(/"uuid":"\w+"|"k":"\w+/g, '')

it.each([
  ['ailiushui', 0],
  ['aithinkmode', 1], // its steps go on with their sheets
])('what a deleted message of %s showed is read by nobody', (worktype, left) => {
  const mode = { id: 7, name: '试', keywords: '', config: { worktype } } as unknown as FlowMode
  const talk = createConversation({ mode, key: 'k', place: { id: 0, known: [] }, isMine: false })
  const table = talk.tables.add(flow)
  talk.tables.writeFrom(table, () => '').write('私房话')
  const { id } = talk.put({ role: 'my', type: 'think', content: '私房话', tablesData: table })
  talk.drop((message) => message.id === id)
  // With aithinkmode the table itself stays, so the next line matters there: its words must be
  // gone although it is still counted.
  expect(talk.tables.store.groups.flat()).toHaveLength(left)
  expect(JSON.stringify(talk.tables.store.records())).not.toContain('私房话')
})

it('words fill column after column, then a new table, and a correction takes back what it leaves', () => {
  const { tables, more, first } = setUp()
  tables.writeFrom(first, more).write('如果a<b，就停')
  const speech = tables.writeFrom(first, more)
  // The first words hold one of the nine columns, which leaves eight of 150 signs each: 1200 fit,
  // and the last one opens a second table.
  speech.write('说'.repeat(8 * 150 + 1))
  expect(speech.tables).toHaveLength(2)
  expect(tables.textOf(speech.tables[1]!)).toBe('说')
  // A writer gets its whole text each time, not an addition. 400 signs now need 150, 150 and 100,
  // so the later columns and the second table are emptied, while the eight signs of the earlier
  // writer stay.
  speech.write('说'.repeat(400))
  expect(tables.textOf(speech.tables[1]!)).toBe('')
  const cells = tables.textOf(first).split('\n')
  expect(cells.map(({ length }) => length)).toEqual([8, 150, 150, 100])
  expect(cells[0]).toBe('如果a<b，就停')
})

it('no sign is cut in two', () => {
  // The emoji takes two units, at 149 and 150, so a cut at 150 would split it. It moves whole into
  // the second piece: 2 + 10 = 12.
  const text = `${'好'.repeat(149)}😀${'好'.repeat(10)}`
  expect(cutWords(text).map(({ length }) => length)).toEqual([149, 12])
  expect(cutWords(text).join('')).toBe(text)
})

it.each([
  ['一句话。', 'text'],
  ['## 标题', 'markdown'],
  ['- 一条', 'markdown'],
  ['#话题', 'text'],
])('%s is %s', (text, format) => expect(detectContentFormat(text)).toBe(format))

it('plain sections are read by their headings and sentences', () => {
  // Words before the first heading are left out once there is a heading; without any, as below,
  // they all go under a default title.
  expect(parseMarkdownContent('导语\n### A\nx。y！\n\nz')).toEqual([
    { title: 'A', paragraphs: ['x。', 'y！', 'z'] },
  ])
  expect(parseMarkdownContent('一\n\n二')).toEqual([
    { title: '默认部分', paragraphs: ['一', '二'] },
  ])
})

const themes = [1, 2, 3, 4].map(
  (number) => `## ${number} {主题名称}
### 1 {要点名称}
1. {说明，不超过20字}
### 2 {要点名称}
1. {说明，不超过20字}
**主题${number}总结**：{一句话总结，15个字以内}`,
)
const layout = `请整理【早起】。格式要求如下：
${themes.join('\n')}
## 助手思考结论
**结论**：{一句话，不超过60字}`

it.each([
  ['a grid', grid],
  ['a flow', flow],
  ['a chain', { ...flow, sheettype: 'lian' as const }],
  ['plain sections', { ...grid, aitip: SIMPLE }],
])('an answer cut at any place fills %s like the uncut one', (_, entry) => {
  const answer = `\n${writeAnswer(layout)}`
  // Each cut is the end of a longer beginning of the answer, as if it were still arriving. The
  // split is done anew on that whole beginning, and only what lies beyond `fed` is passed on.
  const laidOut = (...cuts: number[]) => {
    const { tables, first } = setUp(entry)
    const fill = tables.fill(first)!
    let fed = 0
    for (const end of [...cuts, answer.length]) {
      const { table } = splitAnswer(answer.slice(0, end), entry.aitip === SIMPLE)
      if (table.length > fed) fill.add(table.slice(fed))
      // The table part may come out shorter than before; `fed` never goes back, so nothing is
      // added twice.
      fed = Math.max(fed, table.length)
    }
    return records(tables)
  }
  const whole = laidOut()
  // Without this, the comparisons below would also hold if no answer ever reached the table.
  expect(whole).not.toBe(records(setUp(entry).tables))
  for (let at = 1; at < answer.length; at++) expect(laidOut(at), `cut at ${at}`).toBe(whole)
  // Here the cuts are 0, 1, 2 and so on within one run, so the answer grows sign by sign.
  expect(laidOut(...Array.from(answer, (_sign, at) => at))).toBe(whole)
})

it('an answer that is asked for again leaves what was written into its table since', () => {
  const { tables, first } = setUp(flow)
  const { table } = splitAnswer(`\n${writeAnswer(layout)}`, false)
  // Looked up at each call, so the last check sees the columns as they are after the second fill.
  const flows = () => (tables.find(first) as ColumnSheet).columns.map((column) => column.flow)
  tables.fill(first)!.add(table)
  // Changes the first column between two fills with the same answer; the second fill must not
  // overwrite it.
  tables.store.edit(flows()[0]!.key, { html: '<p>我改过</p>' })
  tables.fill(first)!.add(table)
  expect(flows()[0]!.html).toBe('<p>我改过</p>')
})

it('an answer is read sentence by sentence, whatever its pieces', () => {
  const cutter = sentenceCutter()
  expect(cutter.take('第一句。第')).toEqual(['第一句。'])
  // The cutter is given the text from its beginning each time and returns only sentences it hasn't
  // returned yet. The unfinished last line waits for `rest`, which also strips its heading and
  // bold marks.
  expect(cutter.take('第一句。第二句，价格是3.5元。\n## **尾')).toEqual([
    '第二句，价格是3.',
    '5元。',
  ])
  expect(cutter.rest('第一句。第二句，价格是3.5元。\n## **尾巴**')).toBe('尾巴')
})

// In a step of type aichat 150 spoken signs are the limit: 149 stay out of the table. An ailiushui
// step takes even five.
it.each([
  ['ailiushui', 'liushui', undefined, 5, true],
  ['ailiushui', 'answer', undefined, 500, false],
  ['aiAdaptChat', 'liushui', undefined, 500, false],
  ['aiStepTasks', 'answer', 'ailiushui', 5, true],
  ['aiStepTasks', 'answer', 'aichat', 149, false],
  ['aiStepTasks', 'answer', 'aichat', 150, true],
] as const)(
  '%s, %s, step %s: %d spoken signs in a table: %s',
  (worktype, thinkmode, type, length, isTable) => {
    const step = type && ({ type } as FlowStep)
    expect(goesIntoTable({ worktype, thinkmode }, step, { length, isSpoken: true })).toBe(isTable)
    // What is typed in a step stays where it was typed.
    const typed = goesIntoTable({ worktype, thinkmode }, step, { length, isSpoken: false })
    // Typed words reach the table only where the whole mode is ailiushui; a step of that type
    // doesn't suffice.
    expect(typed).toBe(isTable && worktype === 'ailiushui')
  },
)

it('what is heard comes behind a word that was mended meanwhile', () => {
  let box = '先写的'
  const hear = heardBehind(() => box)
  box = hear('今天和章三')
  // The listener still reports 章三 afterwards. Only what is new behind it, 去爬山 and then 了, may be
  // added, so the mended 张三 remains.
  box = box.replace('章', '张')
  box = hear('今天和章三去爬山')
  expect((box = hear('今天和章三去爬山了'))).toBe('先写的今天和张三去爬山了')
})
