/*
 * Checks the way of cells out to other programs and back again on small sheets with numbered keys.
 * Copying goes from selected keys through `selectedGrid` to text or HTML; pasting goes from text
 * or HTML to rows of changes, which `pasteGrid` lays onto a sheet from a starting place. Some
 * tests join both directions, so that a link or text has to survive the whole trip.
 */
import { parseHTML } from 'linkedom'
import { describe, expect, it } from 'vitest'
import { cellsBetween, changeCells, mapCells, newCell } from './cells'
import {
  convertTextHtmlToArray,
  convertTextPlainToArray,
  gridHtml,
  gridText,
  pasteGrid,
  selectedGrid,
} from './gridPaste'
import type { GridSheet, Sheet } from './model'
import { newSheet } from './newSheet'

const parse = (html: string) => parseHTML(html).document as unknown as Document

function sheetOf(type: string): Sheet {
  // In a `shuang` sheet the numbers behind each name become the rows of one big layer, here 2, 3
  // and 1.
  const template = { type, row: ['角', '角', 'A', 'B'], col: ['甲,1,2', '乙,3,4,5', '总,6'] }
  let count = 0
  const sheet = newSheet(template, type === 'liushui' ? type : 'quanjing')!
  // Selections and changes find cells by key, so each cell needs one of its own.
  return mapCells(sheet, (cell) => ({ ...cell, key: `k${++count}` }))
}

const texts = (sheet: Sheet) =>
  (sheet as GridSheet).layers.map(({ rows }) => rows.map((row) => row.map((cell) => cell.html)))

describe('tables from other programs', () => {
  it('are read from tab-separated text', () => {
    // Both `\r\n` and a lone `\r` end a line, and the line holding only a tab is dropped. `""""`
    // loses its outer quotes, and the `""` that remains counts as empty.
    expect(
      convertTextPlainToArray('a\t<b>\r\n\t\r"x"\t""""').map((row) => row.map((one) => one.html)),
    ).toEqual([
      ['<p>a</p>', '<p>&lt;b&gt;</p>'],
      ['<p>x</p>', ''],
    ])
  })

  it('are read from HTML with their links and colours', () => {
    const html =
      '<table><tr><th>h</th><td style="background-color:#ff0;font-weight:bold">1<br>2</td>' +
      '<td><a href="/pages/think/zuhe?id=9">看</a> <a href="a@b.c">信</a></td></tr></table>'
    // Text without a closing tag is wrapped in a paragraph, even with a `<br>` in it. The page
    // address moves from its anchor into `link`, while the mail address stays in the text.
    expect(convertTextHtmlToArray(html, parse)).toEqual([
      [
        { html: '<p>h</p>', link: '' },
        { html: '<p>1<br>2</p>', link: '', bg: '#ff0', weight: 'bold' },
        { html: '<a>看</a> <a href="a@b.c">信</a>', link: '/pages/think/zuhe?id=9' },
      ],
    ])
  })

  it('keep each text in its column beside merged cells', () => {
    const html =
      '<table><tr><td rowspan="2">a</td><td colspan="2">b</td><td>c</td></tr>' +
      '<tr><td>d</td><td>e</td><td>f</td></tr></table>'
    const texts = convertTextHtmlToArray(html, parse).map((row) => row.map((cell) => cell.html))
    // `a` also covers column 0 of the second row, so `d` starts in column 1; `b` covers columns 1
    // and 2, which puts `c` in column 3.
    expect(texts).toEqual([
      ['<p>a</p>', '<p>b</p>', '', '<p>c</p>'],
      ['', '<p>d</p>', '<p>e</p>', '<p>f</p>'],
    ])
  })

  const rows = convertTextPlainToArray('a\nb\nc\nd\ne\nf\ng\nh')

  it('go on in the next big layer, and end with the sheet', () => {
    const sheet = sheetOf('shuang')
    const pasted = changeCells(sheet, pasteGrid(sheet, { layer: 0, row: 1, col: 1 }, rows))
    const first = texts(pasted).map((layer) => layer.map((row) => row[1]))
    // Starting in the last row of the first layer, `a` fits there, `b` to `d` fill the second and
    // `e` the third; `f` to `h` are dropped.
    expect(first).toEqual([['', '<p>a</p>'], ['<p>b</p>', '<p>c</p>', '<p>d</p>'], ['<p>e</p>']])
  })

  it('fill only the two rows of a flow sheet', () => {
    const sheet = sheetOf('liushui')
    // The empty `link` of each pasted value is left out here, so a paste can't clear a link.
    expect([...pasteGrid(sheet, { layer: 0, row: 0, col: 2 }, rows).values()]).toEqual([
      { html: '<p>a</p>' },
      { html: '<p>b</p>' },
    ])
  })
})

describe('copied cells', () => {
  it('make a grid with empty places where nothing is selected', () => {
    const sheet = sheetOf('dan')
    const [first] = cellsBetween(sheet, { layer: 0, row: 0, col: 2 }, { layer: 0, row: 0, col: 2 })
    const [last] = cellsBetween(sheet, { layer: 0, row: 1, col: 0 }, { layer: 0, row: 1, col: 0 })
    const linked = changeCells(sheet, new Map([[last!, { link: '/pages/a?x="1"' }]]))
    const grid = selectedGrid(linked, new Set([first!, last!]))
    // Rows 0 and 1 with columns 0 and 2 make four places, of which the two unselected ones become
    // empty text around the tabs.
    expect(gridText(grid)).toBe('\tA\n甲,1,2\t')
    const typed = newCell({ html: '<p>1&lt;2 &amp;&nbsp;3</p><p>乙</p>' })
    expect(gridText([[typed, typed]])).toBe('1<2 & 3 乙\t1<2 & 3 乙')
    const html = gridHtml(grid, { webAddress: 'https://web/' })
    expect(html).toContain('<a href="https://web/pages/a?x=&quot;1&quot;">甲,1,2</a>')
    const again = convertTextHtmlToArray(html, parse, 'https://web/')
    // Only `html` is compared: a cell without a colour is copied with a white background and comes
    // back with `bg` set.
    expect(again.map((row) => row.map((one) => one.html))).toEqual([
      ['', '<p>A</p>'],
      ['<a>甲,1,2</a>', ''],
    ])
    expect(again[1]![0]!.link).toBe('/pages/a?x="1"')
  })

  it('lead to the same documents after pasting', () => {
    const linkOf = (link: string) => {
      const cell = newCell({ html: '看', link })
      const html = gridHtml([[cell]], { webAddress: 'https://web' })
      return convertTextHtmlToArray(html, parse, 'https://web')[0]![0]!.link
    }
    const links = ['4401234', '/pages/think/zuhe?id=9', 'https://website/1']
    expect(links.map(linkOf)).toEqual(links)
  })

  it('are selected like text through big layers, from either end', () => {
    const sheet = sheetOf('shuang')
    const [from, to] = [
      { layer: 0, row: 1, col: 2 },
      { layer: 2, row: 0, col: 1 },
    ]
    const keys = cellsBetween(sheet, from, to)
    // Two columns, over the last row of the first layer, all three of the second and the only one
    // of the third.
    expect(keys).toHaveLength(2 * (1 + 3 + 1))
    expect(cellsBetween(sheet, to, from)).toEqual(keys)
    // No row of the copy is empty: pasted, it would take what stands there.
    expect(selectedGrid(sheet, new Set(keys))).toHaveLength(1 + 3 + 1)
  })
})
