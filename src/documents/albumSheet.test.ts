/*
 * Files links into album texts with fileLink and reads the result back through the document's
 * parts, so the checks cover the stored form and not just the sheet in memory. The albums range
 * from one without any text to tables with moved rows, with two levels of layers and without the
 * wanted layer. Row and column 0 hold the headings and the layer names, which is why the first
 * link of layer 0 lies at row 1, column 1.
 */
import { expect, it } from 'vitest'
import { cellAt } from '@/sheets/core/cells'
import { readContentSheet } from '@/sheets/core/contentLayout'
import { fileLink, type AlbumLink } from './albumSheet'
import { readParts, writeParts } from './parts'

const layers = Array.from({ length: 9 }, (_, at) => `分层${at + 1}`)
const link = (layer: number, title = '搬家'): AlbumLink => ({
  album: '想回头看的',
  title,
  address: `/pages/think/project?id=${title}`,
  layer,
  layers,
})

/**
 * Keeps only parts whose value is an array, so the closing number 567 isn't taken for a group.
 */
const groupsOf = (text: string) =>
  readParts(text).flatMap((part) =>
    'value' in part && Array.isArray(part.value) ? [part.value as unknown[]] : [],
  )
const sheetOf = (text: string) => readContentSheet(groupsOf(text)[0]![0])!
const cell = (text: string, row: number, col: number, layer = 0) =>
  cellAt(sheetOf(text), { layer, row, col })

// A text without the separator makes fileLink build a new album with nine item columns behind the
// names. After nine links the free place is 10, equal to the row's length, so the tenth call adds
// a column first.
it('files links of an album that was never opened one behind the other', () => {
  let text = ' '
  for (let count = 1; count <= 10; count++) text = fileLink(text, link(2, `第${count}份`))!
  expect(sheetOf(text).title.html).toBe('<p>想回头看的</p>')
  expect(cell(text, 3, 1)).toMatchObject({
    html: '<p>第1份</p>',
    link: encodeURI('/pages/think/project?id=第1份'),
  })
  // The tenth needs a column more.
  expect(cell(text, 0, 10)?.html).toBe('事项10')
  expect(cell(text, 3, 10)?.html).toBe('<p>第10份</p>')
  expect(cell(text, 4, 10)).toMatchObject({ html: '', link: '' })
})

it('hands nobody the key by which a friend’s document was opened', () => {
  const shared = { ...link(0), address: '/pages/think/project?groupKey=k&id=5&cateId=7' }
  expect(cell(fileLink(' ', shared)!, 1, 1)?.link).toBe('/pages/think/project?id=5&cateId=7')
})

// The link still says layer 0, but that row is now called 分层3; the search by name finds 分层1 in row
// 2, and both links end up there.
it('finds a layer that was moved, and keeps everything else in the album', () => {
  const [first, group, end] = readParts(fileLink(' ', link(0))!)
  const records = (group as { value: { jilu: unknown[][] }[] }).value
  const { jilu } = records[0]!
  jilu.splice(1, 0, ...jilu.splice(3, 1)) // the third layer comes first
  const others = { value: [{ cateInfo: [{}], jilu: [['a|b']], sheettype: 'liushui' }] }
  const text = fileLink(writeParts([first!, group!, others, end!]), link(0, '旅行'))!
  expect(cell(text, 2, 1)?.html).toBe('<p>搬家</p>')
  expect(cell(text, 2, 2)?.html).toBe('<p>旅行</p>')
  expect(groupsOf(text)[1]).toMatchObject([{ jilu: [['a|b', '']] }])
  expect(readParts(text).at(-1)).toEqual({ value: 567 })
})

// Layer 1 is the only row of the second big layer. Its two cells are both in use, so a column is
// added; the heads count the big and small names too, hence 3 - 1 gives 事项2.
it('counts the small layers of all big ones, and widens them together', () => {
  const head = { text: '大' }
  const record = {
    type: 'shuang',
    cateInfo: ['大', '小', '事项1'].map((cate1Name) => ({ cate1Name })),
    yiju: [['']],
    jilu: [
      { ren: head, clue: [[{ text: '分层1' }, { text: '有' }]] },
      { ren: head, clue: [[{ text: '分层2' }, { text: '满' }]] },
    ],
  }
  const text = fileLink(`""||||${JSON.stringify([record])}||||567`, link(1))!
  expect(cell(text, 0, 2, 1)?.html).toBe('<p>搬家</p>')
  expect(cell(text, 0, 2, 0)?.html).toBe('')
  const { cateInfo, yiju } = groupsOf(text)[0]![0] as typeof record
  expect(cateInfo.map(({ cate1Name }) => cate1Name)).toEqual(['大', '小', '事项1', '事项2'])
  expect(yiju).toHaveLength(2)
})

// No row is called 分层5 and none lies at index 4, so there is nothing to fall back on.
it('files nothing where the album has no such layer', () => {
  const record = { type: 'dan', jilu: [[{ text: '分层分类' }], [{ text: '单列总结' }]] }
  expect(fileLink(`[]||||${JSON.stringify([record])}||||567`, link(4))).toBeUndefined()
})
