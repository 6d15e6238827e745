/*
 * Runs sheetFill on a fake document: an outline answer goes in by pieces, people's edits come
 * between, and the cells are read back. A fill replaces a text only while it is the one it found
 * or last put there; others are held, and undo compares against the same records. Saves wait for
 * the fake clock, so it has to pass before the server's writes are counted.
 */
import { expect, it } from 'vitest'
import { allCells, findCell } from '../core/cells'
import { addRows, removeRows } from '../core/ops'
import { bodyKey, fakeDocument, grid } from '../store/fakeDocument.fixture'
import { isCut, isWritten, outlineReader, reachedCells, sheetFill } from './sheetFill'

/**
 * The row list is the top line and the col list the first cells below it, so text(1, 0) starts as
 * 甲. Each of the three body rows has a head and two points.
 */
const template = { type: 'dan', row: ['头', '一', '二'], col: ['甲', '乙', '丙', '总结'] }

/** A table with an answer on its way into it. */
async function stand() {
  const { clock, server, open } = await fakeDocument(template)
  const store = await open('1')
  const sheet = () => grid(store)
  const begin = () => sheetFill(store, sheet(), outlineReader(sheet()))
  const text = (row: number, col: number) =>
    sheet().layers[0]!.rows[row]![col]!.html.replace(/<[^>]*>/g, '')
  const key = (row: number, col: number) => bodyKey(store, row, col)
  return { clock, server, open, store, sheet, begin, text, key }
}

const answer = [1, 2, 3]
  .map((n) => `## ${n} 题${n}\n### ${n}.1 点\n${'说明'.repeat(20)}\n### ${n}.2 另\n完\n`)
  .join('')
const ending = '## 最终总结\n**总结提炼**：\n一句话\n'

it('fills the cells sign by sign and saves each of them once', async () => {
  const { clock, server, store, sheet, begin, text } = await stand()
  const fill = begin()
  for (const sign of answer + ending) {
    fill.add(sign)
    // No heading shows before it is whole: a closing one would name a row.
    expect(['甲', '题1']).toContain(text(1, 0))
    await clock.pass(5)
  }
  expect([1, 2, 3].map((row) => text(row, 0))).toEqual(['题1', '题2', '题3'])
  expect(text(3, 2)).toBe('2. 另。完')
  expect(sheet().summary.html).toBe('<p>一句话</p>')
  await clock.pass(3000)
  expect(store.unsaved).toBe(false)
  // Three rows of three cells and the summary make 10, however many signs went into each.
  expect(server.writes).toHaveLength(10)
})

// A body row has 3 cells, its head included: 2 points fit, a third is cut. A fourth theme has no
// row, which counts as 0 cells.
it.each([
  ['fits', answer + ending, false],
  ['has a row too many', `${answer}## 4 题4\n### 4.1 点\n说明`, true],
  ['has a cell too many', `${answer}### 3.3 再\n说明`, true],
])('knows whether an answer %s', async (_, text, expected) => {
  const { sheet } = await stand()
  expect(isCut(sheet(), text)).toBe(expected)
})

it('leaves what somebody writes meanwhile, until told otherwise', async () => {
  const { store, sheet, begin, text, key } = await stand()
  const fill = begin()
  // These 30 signs end 12 signs into the text of the first point, so the edits below hit one cell
  // that is being written and one head not yet reached.
  fill.add(answer.slice(0, 30))
  store.edit(key(1, 1), { html: '<p>我的话</p>' })
  store.edit(key(2, 0), { html: '<p>我的头</p>' })
  void store.change(sheet().title.key, addRows(key(1, 0), 1, '#fff'))
  fill.add(answer.slice(30))
  expect([text(1, 1), text(3, 0), text(4, 0)]).toEqual(['我的话', '我的头', '题3'])
  expect(fill.held.size).toBe(2)
  fill.insist()
  expect([text(1, 1), text(3, 0)]).toEqual([`1. 点。${'说明'.repeat(20)}`, '题2'])
})

it('never replaces what is locked', async () => {
  const { store, sheet, text, key } = await stand()
  store.edit(key(1, 1), { html: '<p><s>秘密</s></p>' })
  const isLocked = (html: string) => html.includes('<s')
  sheetFill(store, sheet(), outlineReader(sheet()), undefined, isLocked).add(answer)
  // A locked cell is skipped and not held, so insist would have nothing to put there.
  expect([text(1, 0), text(1, 1), text(1, 2)]).toEqual(['题1', '秘密', '2. 另。完'])
})

it('is taken back as a whole, except where somebody wrote since', async () => {
  const { clock, open, store, sheet, begin, key } = await stand()
  const texts = () => allCells(sheet()).map((cell) => cell.html)
  const before = texts()
  const fill = begin()
  fill.add(answer + ending)
  expect(reachedCells(sheet()).some(isWritten)).toBe(true)
  store.edit(key(3, 2), { html: '<p>我改过</p>' })
  await clock.pass(3000)
  const theirs = await open('2')
  theirs.edit(key(1, 2), { html: '<p>朋友也改过</p>' })
  await clock.pass(3000)
  const undone = fill.undo()
  await clock.pass(3000)
  await undone
  expect(texts().filter((text, at) => text !== before[at])).toEqual([
    '<p>朋友也改过</p>',
    '<p>我改过</p>',
  ])
})

it('gives replaced words back also where somebody wrote on behind the answer', async () => {
  const { clock, store, sheet, begin, text, key } = await stand()
  // Written before the fill begins, so these words belong to its base: the answer may replace them
  // and undo can give them back.
  store.edit(key(1, 1), { html: '<p>我原来的话</p>' })
  store.edit(key(1, 2), { html: '<p>另一句</p>' })
  const fill = begin()
  fill.add(answer)
  const { html } = findCell(sheet(), key(1, 1))!
  store.edit(key(1, 1), { html: html.replace(/<\/p>$/, '朋友加的</p>') })
  store.edit(key(1, 2), { html: '<p>全改了</p>' })
  const undone = fill.undo()
  await clock.pass(3000)
  await undone
  expect(text(1, 1)).toBe('我原来的话朋友加的')
  expect(text(1, 2)).toBe('另一句全改了')
})

it('has nothing to take back once its rows are gone', async () => {
  const { clock, store, sheet, begin, key } = await stand()
  const fill = begin()
  fill.add('## 1 题1\n### 1.1 点\n好\n')
  void store.change(sheet().title.key, removeRows(key(1, 0)))
  const undone = fill.undo()
  await clock.pass(3000)
  // Both cells that the answer changed went with the row, so undo finds no text to set back.
  expect(await undone).toBe(false)
})

it('empties what the new answer leaves of the old one, and nothing that it says again', async () => {
  const { begin, text } = await stand()
  begin().add(answer)
  const shorter = begin()
  shorter.add('## 1 题1\n### 1.1 点\n好')
  expect([text(1, 1), text(2, 0)]).toEqual(['1. 点。好', '题2'])
  // 题1 was said again, so it counts as written although its text stayed the same; row 2 was not
  // mentioned and is emptied.
  shorter.clearRest()
  expect([text(1, 0), text(1, 2), text(2, 0)]).toEqual(['题1', '', ''])
})
