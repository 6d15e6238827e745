/*
 * Checks both halves of the AI's help with one cell: the question built from the texts around it,
 * and the reader that turns the arriving answer into cell texts. A reader keeps all it was given,
 * so each answer needs a new one, while pieces of one answer go to the same one.
 */
import { describe, expect, it } from 'vitest'
import { mapCells } from '../core/cells'
import type { ColumnSheet, GridSheet } from '../core/model'
import { newSheet } from '../core/newSheet'
import {
  cellQuestion,
  gridQuestion,
  headsReader,
  paragraphReader,
  scriptReader,
  splitScript,
} from './cellAnswer'

function sheetWith(texts: Record<string, string>): ColumnSheet {
  const sheet = newSheet({}, 'liushui')! as ColumnSheet
  const columns = sheet.columns.map((column, at) => {
    // Keys are a name and the column counted from 1: td13 is the flow of column 3, td23 its
    // summary.
    const cell = (name: string) => ({
      ...column.flow,
      key: `${name}${at + 1}`,
      html: texts[`${name}${at + 1}`] ?? '',
    })
    return { head: cell('th'), flow: cell('td1'), summary: cell('td2') }
  })
  const frame = mapCells({ ...sheet, columns: [] }, (cell) => cell)
  return {
    ...(frame as ColumnSheet),
    title: { ...sheet.title, key: 'biaoti' },
    summary: { ...sheet.summary, key: 'zong' },
    golden: { ...sheet.golden, key: 'jinju' },
    columns,
  }
}

const sheet = sheetWith({
  th2: '现状', // as a template names it
  th3: '<p>成长</p>',
  td13: '<p>每天 <b>读书</b></p>',
  td23: '<p>好</p>',
})

describe('a question for one cell', () => {
  // Head, flow and summary each bring a comma, so an empty column still leaves three: column 2
  // gives 现状，，， and the last six columns 18 commas. The question for a flow keeps its comma even
  // when the flow is empty, as td12 shows.
  it.each<[key: string, goesTo: string, prompt: string]>([
    ['td23', 'td23', '成长，每天读书请对前面所有内容做一个摘要总结。不超过20字'],
    ['td13', 'td13', '成长,每天读书'],
    ['th3', 'td13', '成长'],
    ['td12', 'td12', '现状,'],
    [
      'zong',
      'zong',
      `，，，现状，，，成长，每天读书，好，${'，，，'.repeat(6)}请对前面所有内容做一个摘要总结。不超过80字`,
    ],
  ])('%s', (key, goesTo, prompt) => {
    expect(cellQuestion(sheet, key)).toEqual({ key: goesTo, prompt })
  })

  it('needs something to ask about', () => {
    expect(cellQuestion(sheet, 'td11')).toBe('请先在 标题 中输入内容')
    // A bare word counts as the template's name and not as something written, so there is nothing
    // to sum up yet.
    expect(cellQuestion(sheetWith({ th1: '现状' }), 'zong')).toBe('请先在 流水 中输入内容')
  })

  it('is cut to a bearable length', () => {
    const long = sheetWith({ th1: `<p>${'长'.repeat(1000)}</p>` })
    expect(cellQuestion(long, 'th1')).toEqual({ key: 'td11', prompt: '长'.repeat(900) })
  })
})

it('sums up a grid by what people wrote in its rows', () => {
  const grid = newSheet({ row: ['角', 'A'], col: ['1', '总'] }, 'quanjing')! as GridSheet
  const [head, row, total] = grid.layers[0]!.rows
  const filled = (text: string) => [row![0]!, { ...row![1]!, html: text }]
  const withText = (text: string) => ({
    ...grid,
    layers: [{ head: null, rows: [head!, filled(text), total!] }],
  })
  expect(gridQuestion(withText('<p>早睡</p>'), 'zong')).toEqual({
    key: 'zong',
    prompt: '早睡。请对前面所有内容做一个摘要总结，不超过200字。不要加注释说明',
  })
  expect(gridQuestion(withText(''), 'zong')).toBe('请先在 表格 中输入内容')
})

it('writes an answer behind the text of its cell', () => {
  const read = paragraphReader('td13', '<p>每天 <b>读书</b></p>')
  // Signs are stripped from each piece, so bold may open here and close in the next one; 一 and 二
  // meet in one paragraph because all the text so far is read again.
  read('## 标题\n**一')
  expect(read('二**\n<三>').get('td13')).toBe(
    '<p>每天 <b>读书</b></p><p> 标题</p><p>一二</p><p>&lt;三&gt;</p>',
  )
})

it('leaves out what an answer says to the person', () => {
  const written = (answer: string) => paragraphReader('td11', '')(answer).get('td11')
  expect(written('当然可以')).toBe('')
  expect(written('当然可以！以下是建议：\n\n早睡\n\n---\n希望对你有帮助！')).toBe('<p>早睡</p>')
  expect(written('底稿：\n> 见字如面。\n>\n> 1 > 0')).toBe(
    '<p>底稿：</p><p>见字如面。</p><p>1 &gt; 0</p>',
  )
  expect(written('当然要早睡\n')).toBe('<p>当然要早睡</p>')
})

// One numbered line is enough for only numbered ones to count, which drops the preface; without
// any, each line counts. Of eleven lines the last two find no column.
it.each([
  ['plain lines', '', ''],
  ['a list between other words', '这是9个标题：\n\n', '1. **'],
])('writes the first nine lines of an answer into the heads: %s', (_, before, mark) => {
  const lines = Array.from({ length: 11 }, (_, at) => `${mark}"第${at + 1}"`)
  const texts = headsReader(sheet)(`${before}${lines.join('\n')}\n\n希望有用。`)
  expect([...texts].map(([key, html]) => key + html).join()).toBe(
    Array.from({ length: 9 }, (_, at) => `th${at + 1}<p>第${at + 1}</p>`).join(),
  )
})

it('a composition is a title and a body between marks, also while it still arrives', () => {
  expect(splitScript('好的。\n####\n{雨天}\n####\n**小林**：第一句。\n####\n附注')).toEqual({
    title: '雨天',
    body: '小林：第一句。',
  })
  const composition = newSheet({}, 'write')! as ColumnSheet
  const named = mapCells(composition, (cell) => ({ ...cell, key: 'body' }))
  const read = (answer: string) => [...scriptReader(named)(answer).values()]
  expect(read('好的。')).toEqual([])
  expect(read('####\n雨')).toEqual(['雨'])
  // 50 times 8 signs make 400, above the 300 allowed without a mark, so all of it becomes the
  // body; the 3 signs of 好的。 may still be a preface.
  expect(read('没有记号的作文。'.repeat(50))).toHaveLength(1)
})
