/*
 * Checks both layouts with small rings whose coordinates can be worked out by hand: circles around
 * a centre, then rows below it. The last test enlarges the nodes and looks only at whether
 * everything stays within the drawing. `round` cuts results to two decimals, because sines and
 * divisions leave long fractions.
 */
import { expect, it } from 'vitest'
import { layoutPanorama, layoutRing, ringSizes } from './rings'

const nodes = (count: number) => Array.from({ length: count }, (_, id) => ({ id }))
const round = (...numbers: number[]) => numbers.map((one) => Math.round(one * 100) / 100)

it('rings lie around the centre, each with its nodes from the top clockwise', () => {
  // The third ring has neither name nor nodes and isn't drawn, yet keeps its place: radius 460 is
  // skipped and the last title counts 4.
  const rings = [{ nodes: nodes(4) }, { name: '空' }, {}, { nodes: nodes(1) }]
  const { stageSize, circles, titles, nodes: drawn } = layoutRing(rings)
  expect(stageSize).toBe(2 * (160 + 450 + 80))
  expect(circles.map(({ radius }) => radius)).toEqual([160, 310, 610])
  expect(titles.map(({ text }) => text)).toEqual(['第1圈', '空', '第4圈'])
  const three = layoutRing(rings.slice(0, 3))
  // Three rings make a side of 1080 and a middle of 540. The first node's centre is 160 above
  // that, at 380, and half its size less gives 340.
  expect(round(three.nodes[0]!.x, three.nodes[0]!.y)).toEqual([500, 340])
  expect(round(three.nodes[1]!.x + 40, three.nodes[1]!.y + 40)).toEqual([700, 540])
  expect(round(three.titles[0]!.x, three.titles[0]!.y)).toEqual([588.23, 384.09])
  expect(drawn[4]!.x + 40).toBe(stageSize / 2)
  expect(drawn[4]!.raw.ringIndex).toBe(3)
  expect(layoutRing([]).stageSize).toBe(480)
})

it('rows lie below the centre, each with its cells side by side', () => {
  const drawing = layoutPanorama([{ nodes: nodes(3) }, { name: '乙', nodes: nodes(5) }])
  // Five cells decide the width: 150 + 5 * 120 + 200 = 950, plus 80 of padding on both sides.
  expect(drawing.stageSize).toBe(1110)
  expect(drawing.centre.y).toBe(384)
  expect(drawing.rows.map(({ y }) => y)).toEqual([564, 670])
  expect(drawing.rows.map(({ name }) => name)).toEqual(['层级1', '乙'])
  expect(round(drawing.rows[0]!.x, drawing.nodes[0]!.x)).toEqual([269.17, 374.17])
  expect(round(drawing.nodes[0]!.width, drawing.nodes[0]!.height)).toEqual([93.33, 56])
  expect([layoutPanorama([]).stageSize, layoutPanorama([]).centre.y]).toEqual([560, 190])
})

it('big nodes stay on the drawing, with the names beside them', () => {
  const sizes = { ...ringSizes, nodeSize: 200 }
  const rings = [{ name: '朋友和同事', nodes: nodes(9) }]
  const { stageSize, rows, nodes: cells } = layoutPanorama(rings, sizes)
  // The name has five letters, so the margin is 20 + 5 * 14 = 90, which is where the row begins.
  expect(rows[0]!.x).toBeGreaterThan(80)
  expect(cells[8]!.x + cells[8]!.width).toBeLessThan(stageSize)
  expect(layoutRing(rings, sizes).nodes[0]!.y).toBeGreaterThanOrEqual(0)
})
