/*
 * Checks which cells of a small circle take over texts from the flow sheets, and which stay as
 * they are.
 */
import { expect, it } from 'vitest'
import { readContentSheet } from '@/sheets/core/contentLayout'
import type { GridSheet } from '@/sheets/core/model'
import { objectiveView } from './objectiveView'

const cells = (...texts: string[]) => texts.map((text) => ({ text }))
const flow = (...jilu: string[][]) =>
  readContentSheet({ sheettype: 'liushui', type: 'liushui', cateInfo: [], jilu })
/**
 * The flows are read from places 5 to 7, hence the five empty ones before them.
 */
const thought = [
  ...Array.from({ length: 5 }, () => undefined),
  flow(['代码', ''], ['原理', '']),
  flow(['本质', '']),
  flow(['', ''], ['', '行动']),
]
const circle = (written: string, name = '乙') =>
  readContentSheet({
    sheettype: 'quanjing',
    type: 'dan',
    jilu: [cells('', '一', '二'), cells('甲', written, ''), cells(name, '', '')],
  }) as GridSheet

it('fills the rows of a circle, but none in which somebody wrote', () => {
  const texts = (...written: Parameters<typeof circle>) =>
    [...objectiveView(circle(...written), thought)!.values()]
      .map(({ html }) => html)
      .filter(Boolean)
  expect(texts('')).toEqual(['基础代码', '代码', '编织原理', '原理'])
  // One written cell keeps its whole row from changing, its head included.
  expect(texts('我改过')).toEqual(['编织原理', '原理'])
  // An edited head stays, but the empty cells beside it are still filled.
  expect(texts('我改过', '<p>我的叫法</p>')).toEqual(['原理'])
})
