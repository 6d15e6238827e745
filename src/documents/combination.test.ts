/*
 * Follows a mode's template on its way into a document: its entries are read and grouped into
 * chapters, become sheets in stored groups, and the texts of those are carried on, listed or put
 * into a sentence. Small helpers build the input, and `read` turns stored groups into sheets
 * before a test looks at them. The tests share no state, so their order is free.
 */
import { expect, it } from 'vitest'
import type { CategoryDetail } from '@/backend/operations'
import type { SheetDefinition } from '@/records/modeTemplate'
import { readGroups, sheetsOf, type StoredGroups } from '@/sheets/core/contentGroups'
import type { GridSheet } from '@/sheets/core/model'
import { albumLayers } from './albumLayers'
import { chaptersOf, combinationTemplate } from './combinationTemplate'
import { circlesOf, contentSheet, firstGroups } from './contentSheets'
import { transformArray } from './stepMenu'
import { structureText } from './structureText'
import { carriedOn } from './summaryFlow'

const entry = (title1: string, title: string, more: object = {}) =>
  ({ sheettype: 'liushui', title1, title, biaoti: '甲,乙', ...more }) as SheetDefinition
const read = (groups: StoredGroups) => sheetsOf(readGroups(groups))
const mode = (template: object, id = 1) =>
  ({
    info: { id, pid: 0, name: '模式', type: '' },
    extJson: { data: JSON.stringify(template) },
  }) as CategoryDetail

it('groups belong to the chapter before them, a response matrix to none', () => {
  const entries = [
    entry('', '前言'),
    entry('一', '起'),
    entry('', '承'),
    entry('', '应变矩阵'),
    entry('二', ''),
  ]
  // Entry 0 comes before the first chapter and is in none. Entry 1 opens a chapter that takes in
  // 2, the matrix at 3 is passed over, and entry 4 opens the next one although its own title is
  // empty.
  expect([...chaptersOf(entries)]).toEqual([
    [1, [1, 2]],
    [4, [4]],
  ])
  // The step menu counts differently: three items for chapter 1, against two groups above. A step
  // outside the chapters has no list at all, not an empty one.
  expect(transformArray(entries).map(({ id, subItems }) => [id, subItems?.length])).toEqual([
    ['title-0', undefined],
    ['title1-1', 3],
    ['title1-4', 0],
  ])
})

it('reads the pages of a template as the kind of document wants them', () => {
  // Place 2 is empty and yields no entry, so two are left. The template counts `foldPlace` from 2:
  // '3' becomes index 1, and a number below 2 gives none.
  const pages = [
    { 1: entry('章', '一'), 2: '', 3: entry('', '二', { row: ['a'] }), switchText: '甲' },
  ]
  const ofKind = (kind: string, id?: number) =>
    combinationTemplate(mode({ switch: pages, foldPlace: '3' }, id), kind)
  expect(ofKind('zuhe').entries.map(({ title1 }) => title1)).toEqual(['章', ''])
  expect(ofKind('zuhe').foldPlace).toBe(1)
  // A panorama takes 2 whatever the template's `foldPlace` says, hence 0. Its entries lose their
  // chapter title, and the one with a `row` becomes a grid.
  expect(ofKind('quanjing')).toMatchObject({
    foldPlace: 0,
    entries: [
      { sheettype: 'liushui', title1: '' },
      { sheettype: 'quanjing', title1: '' },
    ],
  })
  expect(ofKind('zuhe', 159348).entries.map(({ title }) => title)).toEqual(['二'])
  // Each item of `biao` becomes a flow with nine names. Without a `biaoti` they are empty but
  // still nine, hence the eight commas.
  const flows = mode({ biao: [{ tip: '吐槽', biaoti: '话' }, { tip: '静' }] })
  expect(combinationTemplate(flows, 'tucao').entries.map(({ biaoti }) => biaoti)).toEqual([
    '话1,话2,话3,话4,话5,话6,话7,话8,话9',
    ',,,,,,,,',
  ])
})

it('circles of a game stand for something, those of other documents only where the mode says so', () => {
  const stands = (more: object, isGame: boolean, known = 0) => {
    const pages = [
      { 1: { sheettype: 'quanjing', type1: 'energy', row: ['a'], col: ['b'], ...more } },
    ]
    const [chain] = combinationTemplate(mode({ switch: pages }), 'zuhe', 0, isGame).entries
    const circles = known
      ? circlesOf(contentSheet(chain!)!, chain!.milestones, known)
      : contentSheet(chain!)!.circles!
    return circles.map(({ rest }) => rest?.milestone)
  }
  expect(stands({}, true)).toEqual(['流水', '首模型'])
  // The milestone becomes the pattern '能量#', whose '#' is replaced by known + position + 1: 0 + 0
  // + 1 here, 2 + 0 + 1 in the next case.
  expect(stands({ milestone: '能量' }, true)).toEqual(['能量1'])
  expect(stands({ milestone: '能量' }, true, 2)).toEqual(['能量3'])
  expect(stands({}, false)).toHaveLength(3)
})

it('petals of a game ask what the columns of its template say', () => {
  const spiral = {
    sheettype: 'quanjing',
    type: 'luoxuan',
    row: ['圈', '事', '话'],
    col: ['一', '总'],
  }
  const petals = (isGame: boolean) => {
    const template = combinationTemplate(mode({ switch: [{ 1: spiral }] }), 'zuhe', 0, isGame)
    const sheet = contentSheet(template.entries[0]!) as GridSheet
    return sheet.layers[0]!.rows[1]!.slice(1).map(({ html }) => html)
  }
  expect(petals(true)).toEqual(['事', '话'])
  expect(petals(false)).toEqual(['内容', '内容'])
})

it('a new document has the sheets of its template, and room for those of its longest page', () => {
  const entries = [
    entry('', '一'),
    entry('', '应变矩阵'),
    { sheettype: 'quanjing', type1: 'energy', row: ['a', 'b'], col: ['c'] } as SheetDefinition,
    { sheettype: 'write', btntext: '再来' } as SheetDefinition,
  ]
  // The larger of `count` and the number of entries decides: max(5, 4) makes five groups, and the
  // fifth stays empty because no entry describes it.
  const groups = read(firstGroups(entries, '<p>题</p>', { isEmpty: false, count: 5 }))
  expect(groups.map(([sheet]) => sheet?.kind)).toEqual([
    'liushui',
    'liushui',
    'dan',
    'write',
    undefined,
  ])
  expect(groups[0]![0]!.title.html).toBe('<p>题</p>')
  expect(groups[1]![0]!.title.html).toContain('填写模型名称')
  expect(groups[2]![0]!.circles).toHaveLength(3)
  expect(read(firstGroups(entries, '', { isEmpty: true, count: 0 }))[0]).toEqual([])
})

it('summaries go on into the next group where the template wants that', () => {
  const flow = (title: string, summaries: string[]) => ({
    sheettype: 'liushui',
    biaoti: title,
    onezong: `${title}总`,
    cateInfo: summaries.map((_, at) => ({ cate1Name: `头${at}` })),
    jilu: summaries.map((text) => ['', text]),
  })
  const groups = read([[flow('一', ['a', 'b', 'c'])], [flow('二', ['', '', ''])]])
  const entries = [
    entry('', '', { 'zong-zhuti': 1, 'dan-biaoti': 1 }),
    entry('', '', { 'zong-zhuti': 1 }),
  ]
  const [from, to] = [groups[0]![0]!, groups[1]![0]!] as never as Record<
    'columns',
    { head: { key: string }; summary: { key: string } }[]
  >[]
  const keys = new Set([
    groups[0]![0]!.summary.key,
    ...from!.columns.map(({ summary }) => summary.key),
  ])
  // The overall summary becomes the next group's title, and the summaries of columns become its
  // heads, by position. 'c' is not carried, and the last group has none after it to hand anything
  // to.
  expect(carriedOn([groups, groups], entries, keys, '')).toEqual([
    [groups[1]![0]!.title.key, '一总'],
    [to!.columns[0]!.head.key, 'a'],
    [to!.columns[1]!.head.key, 'b'],
  ])
  expect(carriedOn([groups, groups], [entry('', ''), entry('', '')], keys, '')).toEqual([])
})

// A title may be replaced while it equals the summary as it stood before, or the document's own
// title. Words that the author put there stay.
it.each([
  ['<p>睡</p>', true], // carried at the last letter
  ['<p>文档</p>', true],
  ['<p>睡，我自己写的</p>', false],
])('a summary takes the place of the next title %s: %s', (title, isCarried) => {
  const flow = (biaoti: string, onezong: string) => ({
    sheettype: 'liushui',
    biaoti,
    onezong,
    cateInfo: [{ cate1Name: '头' }],
    jilu: [['', '']],
  })
  const at = (summary: string) => read([[flow('一', summary)], [flow(title, '')]])
  const [before, now] = [at('<p>睡</p>'), at('<p>睡够</p>')]
  const entries = [entry('', '', { 'zong-zhuti': 1 }), entry('', '')]
  const carried = carriedOn([before, now], entries, new Set([now[0]![0]!.summary.key]), '文档')
  expect(carried.map(([, html]) => html)).toEqual(isCarried ? ['<p>睡够</p>'] : [])
})

it('an album tells the names of its layers in three fields', () => {
  // Cleaned names have 3 letters up to 9 and 4 from 10 on. With commas between them that is 30 +
  // 360 + 99 = 489, more than two fields of 195 hold.
  const rows = ['头', ...Array.from({ length: 100 }, (_, at) => `<b>${at},</b>层<s>妈</s>`), '总']
  const jilu = rows.map((text) => [{ text }])
  const [[sheet]] = read([[{ sheettype: 'quanjing', type: 'dan', jilu }]]) as [[never]]
  const { tags = '', income = '', descript = '' } = albumLayers(sheet)
  // The fields are joined with nothing between them and must give one list again. A plain comma
  // inside a name would split it in two, so it arrives as a full-width one.
  const names = (tags + income + descript).split(',')
  expect([tags.length, income.length]).toEqual([195, 195])
  // Others read the record: private words stay in the table.
  expect(names.slice(0, 2)).toEqual(['0，层', '1，层'])
  expect(albumLayers(undefined)).toEqual({ tags: '', income: '', descript: ' ' })
})

it('a step of a topology hands on its structure and what was made of it', () => {
  const flow = (title: string, heads: string[]) => ({
    sheettype: 'liushui',
    biaoti: `<p>${title}</p>`,
    cateInfo: heads.map((cate1Name) => ({ cate1Name })),
    jilu: heads.map((head) => [`<p>${head}文</p>`, '']),
  })
  const groups = read([[], [flow('城', ['基础代码', '别的', '编织原理'])], [flow('想', ['一'])]])
  // The column 别的 is left out of the structure, and the last group supplies the understanding. The
  // empty group in front changes nothing.
  expect(structureText(groups)).toBe(
    '我把【城】解构为：【基础代码文编织原理文】。我的理解是【一文，】。接下来我想解决的问题是：',
  )
})
