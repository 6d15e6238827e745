import { speechText } from './cellHtml'
import { isGrid } from './cells'
import type { Cell, Sheet } from './model'

/** One thing to read aloud; the cell with this id on screen is marked meanwhile. */
export interface ReadItem {
  readonly id: string
  readonly text: string
  /** The key of the cell. */
  readonly key: string
}

/** The element id of a part of a sheet: what is being read is found by it. */
const ttsId = (sheetId: string, part: string, ...at: readonly number[]) =>
  ['tts', sheetId, part, ...at].join('-')

/** What is read aloud of a sheet, in order. `summaryName` is what the screen calls its summary. */
export function readList(sheet: Sheet, sheetId: string, summaryName = '一句总结'): ReadItem[] {
  const items: ReadItem[] = []
  const read = (cell: Cell | null | undefined, part: string, at: number[] = [], name = '') => {
    const text = speechText(cell?.html ?? '')
    if (!cell || !text) return
    const id = ttsId(sheetId, part, ...at)
    items.push({ id, text: name ? `${name}：${text}` : text, key: cell.key })
  }
  read(sheet.title, 'biaoti')

  if (!isGrid(sheet)) {
    const isChain = sheet.kind === 'lian'
    if (isChain) read(sheet.summary, 'onezong', [], '存量')
    sheet.columns.forEach(({ head, flow, summary }, at) => {
      if (!isChain) read(head, 'cateinfo', [at])
      read(flow, 'jilu-content', [at], isChain ? '变量' : '')
      read(summary, 'jilu-summary', [at], isChain ? '补充增量' : '单列总结')
      if (isChain) read(head, 'cateinfo', [at], '创新增量')
    })
    if (isChain) return items
  } else if (sheet.kind === 'dan2') {
    const { rows } = sheet.layers[0]!
    let col = 0
    sheet.groups.forEach((group, big) => {
      read(group.head, 'cateInfo', [big])
      group.columns.forEach((head, small) => {
        col++
        if (!speechText(head.html)) return
        read(head, 'cateInfo', [big, small])
        rows.forEach((row, at) => read(row[col], 'jilu-content', [at, col]))
      })
    })
  } else if (sheet.kind === 'shuang') {
    sheet.layers.forEach(({ head, rows }, layer) => {
      read(head, 'jilu-content', [layer])
      rows.forEach((row, at) =>
        row.forEach((cell, col) => read(cell, 'jilu-content', [layer, at, col])),
      )
    })
    sheet.totals.forEach((cell, at) => read(cell, 'yiju', [at], at === 0 ? '单列总结' : ''))
  } else {
    sheet.layers[0]!.rows.forEach((row, at) => {
      if (at > 0) row.forEach((cell, col) => read(cell, 'jilu-content', [at, col]))
    })
  }
  read(sheet.summary, 'onezong', [], summaryName)
  read(sheet.golden, 'jinju', [], '九行金句')
  return items
}
