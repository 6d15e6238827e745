// A sheet is laid out in blocks of some rows: a change makes the browser measure one block, and what is
// far from the screen isn't drawn at all. Smaller blocks would cost more than they save, for each
// has a part of its own that stays while the sheet moves sideways.
import type { Cell, Layer, Row } from '../core/model'

const SIZE = 32

export interface BlockLayer {
  /** The cell that stands beside all rows of the layer. */
  readonly head: Cell | null
  /** The first cells of its rows, which stay in view. */
  readonly labels: Row
  /** Lines that it takes; one even without rows. */
  readonly span: number
}

export interface Block {
  readonly key: string
  readonly layers: readonly BlockLayer[]
  /** The other cells, row by row; null keeps the place of a layer without rows. */
  readonly rows: readonly (Row | null)[]
}

const bodies = new WeakMap<Row, Row>()
function bodyOf(row: Row): Row {
  let body = bodies.get(row)
  if (!body) bodies.set(row, (body = row.slice(1)))
  return body
}

const same = <T>(one: readonly T[], other: readonly T[] | undefined) =>
  one.length === other?.length && one.every((item, at) => item === other[at])

function keepLayer(layer: BlockLayer, old: BlockLayer | undefined): BlockLayer {
  if (!old || !same(layer.labels, old.labels)) return layer
  return layer.head === old.head && layer.span === old.span ? old : { ...layer, labels: old.labels }
}

/** A block in which nothing changed stays the same object. */
function keepBlock(block: Block, old: Block | undefined): Block {
  if (!old) return block
  const layers = block.layers.map((layer, at) => keepLayer(layer, old.layers[at]))
  return same(layers, old.layers) && same(block.rows, old.rows) ? old : { ...block, layers }
}

interface Growing {
  key: string
  layers: { head: Cell | null; labels: Cell[]; span: number }[]
  rows: (Row | null)[]
}

/** Cuts the rows into blocks. The cuts stay where they were, so that a new row changes one block. */
export function blocksOf(layers: readonly Layer[], old: readonly Block[] = []): Block[] {
  const known = new Map(old.map((block) => [block.key, block]))
  const blocks: Growing[] = []

  /** The block that the next `count` rows go into. */
  function blockFor(key: string, count: number): Growing {
    const last = blocks.at(-1)
    const size = last?.rows.length ?? 0
    const isCut = known.size ? known.has(key) || size + count > 2 * SIZE : size >= SIZE
    if (last && !isCut) return last
    const block = { key, layers: [], rows: [] }
    blocks.push(block)
    return block
  }

  for (const { head, rows } of layers) {
    if (head) {
      const block = blockFor(head.key, rows.length)
      const span = Math.max(1, rows.length)
      block.layers.push({ head, labels: rows.map((row) => row[0]!), span })
      block.rows.push(...(rows.length ? rows.map(bodyOf) : [null]))
      continue
    }
    // This runs at every letter: it leaves little behind for the browser to clear away.
    for (const row of rows) {
      const label = row[0]!
      const block = blockFor(label.key, 1)
      const layer = (block.layers[0] ??= { head, labels: [], span: 0 })
      layer.span = layer.labels.push(label)
      block.rows.push(bodyOf(row))
    }
  }
  return blocks.map((block) => keepBlock(block, known.get(block.key)))
}
