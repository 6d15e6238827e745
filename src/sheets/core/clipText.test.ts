/*
 * Writes sheets, rows and cells as clipboard texts and reads them back, expecting the same words
 * and links. Sheets made by `sheetOf` go through a writer such as `sheetClipText` and return
 * through `readClip` or `readCellClip`. Copied rows go one step further, into `pasteLine`, which
 * turns them into changes by key. Foreign, blank and damaged texts are tried as well.
 */
import { describe, expect, it } from 'vitest'
import { allCells, mapCells } from './cells'
import {
  cellClipText,
  flowClipText,
  hasLinks,
  lineOf,
  pasteLine,
  readCellClip,
  readClip,
  rowClipText,
  sheetClipText,
  withoutLinks,
} from './clipText'
import type { Sheet } from './model'
import { newSheet } from './newSheet'

const template = { row: ['大,a,b', '小,c', '末,d'], col: ['甲,1,2', '乙,3'], color: '#eee' }

/** A sheet whose cells all differ, with a link and a text that looks like a marker. */
function sheetOf(type: string): Sheet {
  const sheet = newSheet(
    { type, ...template },
    type === 'liushui' || type === 'lian' ? type : 'quanjing',
  )!
  let count = 0
  // The running number exposes cells that change places. The quotes must survive the JSON, and the
  // `##$$` inside must not be taken for the marker that opens the clip. Only the ninth cell of a
  // `dan` sheet gets a link.
  return mapCells(sheet, (cell) => ({
    ...cell,
    html: `<p title="x">##$$ ${++count}</p>`,
    link: type === 'dan' && count === 9 ? '/pages/think/project?id=5' : '',
  }))
}

/**
 * Compares words and links in the order in which `mapCells` visits the cells; colours and weights
 * are left out.
 */
const looks = (sheet: Sheet) => allCells(sheet).map(({ html, link }) => [html, link])

describe('copied texts', () => {
  it.each([
    ['dan', 'field'],
    ['dan', 'content'],
    ['luoxuan', 'field'],
    ['luoxuan', 'content'],
    ['dan2', 'field'],
    ['shuang', 'field'],
    ['shuang', 'content'],
    ['liushui', 'field'],
    ['liushui', 'content'],
    ['lian', 'field'],
  ] as const)('bring back a whole %s sheet from the %s form', (type, form) => {
    const sheet = sheetOf(type)
    const text = sheetClipText(sheet, form)
    const clip = readClip(text)
    expect(clip?.type === 'sheet' && [clip.form, clip.sheet.kind, looks(clip.sheet)]).toEqual([
      form,
      type,
      looks(sheet),
    ])
    // Some editors store the whole text as a JSON string. It then begins with a quote, which makes
    // `findClip` unwrap it before looking for a marker.
    expect(readClip(JSON.stringify(text))).toEqual(clip)
  })

  // Cutting off '复制' leaves the marker at position 0, and `findClip` accepts only positions above
  // 0.
  it('count only with something in front of the marker', () => {
    const text = sheetClipText(sheetOf('dan'), 'content')
    expect(readClip(text.slice('复制'.length))).toBeUndefined()
    expect(readClip('普通文字')).toBeUndefined()
    expect(readClip('复制$#@!{broken')).toBeUndefined()
  })

  it('leave links out when asked', () => {
    expect(hasLinks(sheetOf('dan'))).toBe(true)
    expect(hasLinks(withoutLinks(sheetOf('dan')))).toBe(false)
  })

  it.each([
    ['field', (cell) => cellClipText(cell, 'field', '9')],
    ['content', (cell) => cellClipText(cell, 'content', '9')],
    ['flow', flowClipText],
  ] as [string, (cell: ReturnType<typeof allCells>[number]) => string][])(
    'carry one cell in the %s form, its quotes too',
    (_, write) => {
      // Index 8 is the ninth cell, the one with the link. The '9' passed to the writers is the
      // document's id, which stands in front of the marker.
      const cell = allCells(sheetOf('dan'))[8]!
      expect(readCellClip(write(cell))?.html).toBe(cell.html)
    },
  )

  it('make a cell of any other text, and nothing of blanks', () => {
    expect(readCellClip('a < b')).toEqual({ html: '<p>a &lt; b</p>', bg: '', color: '' })
    expect(readCellClip(' \n')).toBeUndefined()
  })

  // Bare words without a tag count as a template's placeholder. Reading the clip wraps them in a
  // paragraph, so that they stay when somebody types in the cell.
  it('make text of what a template says, which typing would replace', () => {
    const heads = lineOf(sheetOf('liushui'), 'heads').map((cell) => ({ ...cell, html: '起因' }))
    const row = readClip(rowClipText(heads, 'content'))
    const [first] = pasteLine(heads, row?.type === 'row' ? row.cells : []).values()
    expect(first?.html).toBe('<p>起因</p>')
  })

  it('fill a row as far as both reach', () => {
    const source = lineOf(sheetOf('liushui'), 'flows')
    // Keys of their own keep the entries apart: under a shared key a second change would replace
    // the first in the map, and the count would prove nothing.
    const target = lineOf(sheetOf('shuang'), 'totals').map((cell, at) => ({
      ...cell,
      key: `t${at}`,
    }))
    for (const form of ['field', 'content'] as const) {
      const clip = readClip(rowClipText(source, form))
      const changes = pasteLine(target, clip?.type === 'row' ? clip.cells : [])
      // One entry is expected because the shorter of the two rows sets how many cells are filled.
      expect([...changes]).toEqual([['t0', { html: source[0]?.html, link: '' }]])
    }
  })
})
