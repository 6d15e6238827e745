/*
 * Checks that `blocksOf` keeps all rows in order, hands back the former block objects where
 * nothing changed, and never splits a layer that has a head.
 */
import { expect, test } from 'vitest'
import { newCell } from '../core/cells'
import type { Layer, Row } from '../core/model'
import { blocksOf, type Block } from './gridBlocks'

const row = (name: string): Row => [0, 1, 2].map((col) => newCell({ key: `${name}-${col}` }))
const rows = Array.from({ length: 100 }, (_, at) => row(`r${at}`))
const one = (list: readonly Row[]): Layer[] => [{ head: null, rows: list }]
/** The rows as the blocks draw them: first cells and the others put together again. */
const drawn = (blocks: readonly Block[]) =>
  blocks.flatMap(({ layers, rows }) => {
    const labels = layers.flatMap((layer) => layer.labels)
    return rows.map((cells, at) => [labels[at]!, ...cells!].map((cell) => cell.key))
  })
const keys = (list: readonly Row[]) => list.map((cells) => cells.map((cell) => cell.key))

// 100 rows are first cut at r0, r32, r64 and r96. Each step starts from these blocks: the new row
// makes the first one 33 long, the deleted row makes the second one 31, and the cuts stay.
test('a changed cell, a new row and a deleted row each concern one block', () => {
  const first = blocksOf(one(rows))
  expect(drawn(first)).toEqual(keys(rows))
  const steps = [
    rows.with(40, rows[40]!.with(1, newCell({ key: 'r40-1', html: '新' }))),
    [...rows.slice(0, 20), row('new'), ...rows.slice(20)],
    rows.filter((_, at) => at !== 50),
  ]
  for (const next of steps) {
    const blocks = blocksOf(one(next), first)
    expect(drawn(blocks)).toEqual(keys(next))
    expect(blocks.filter((block) => !first.includes(block))).toHaveLength(1)
  }
})

test('a big layer stays in one piece, also without rows', () => {
  const layers = [5, 0, 40, 1, 3].map((count, at) => ({
    head: newCell({ key: `h${at}` }),
    rows: rows.slice(at * 10, at * 10 + count),
  }))
  // A block takes layers until it has 32 lines: h0, h1 and h2 fill the first with 5 + 1 + 40 = 46,
  // and h3 starts the next.
  const blocks = blocksOf(layers)
  const found = blocks.flatMap((block) => block.layers)
  expect(found.map(({ head, span }) => [head?.key, span])).toEqual([
    ['h0', 5],
    ['h1', 1],
    ['h2', 40],
    ['h3', 1],
    ['h4', 3],
  ])
  for (const block of blocks) {
    expect(block.layers.reduce((sum, { span }) => sum + span, 0)).toBe(block.rows.length)
  }
})
