import type { ColumnSheet } from '../core/model'
import type { CellTexts } from './answerCells'

/** A blank that doesn't vanish when texts are tidied. */
const FILLER = 'ㅤ'

export interface ColumnText {
  head: string
  flow: string
}

const paragraph = (html: string) => `<p>${html}</p>`

/** An article about a hexagram: what stands before its lines, and each of these. */
export function hexagramParts(article: string): { text: string; lines: string[] } {
  const content = article
    .replaceAll('&nbsp;', FILLER)
    .replaceAll('h2>', 'h3>')
    .replaceAll('<h3>', '<h3 style="margin-bottom:8px">')
    .replaceAll(`<p><strong>${FILLER}</strong></p>`, paragraph(FILLER))
  const [text = '', lines = ''] = content.split('<p><strong>【爻辞新解】</strong></p>')
  return {
    text,
    lines: lines
      .split(paragraph(FILLER))
      .map((line) => line.replace('<strong>新解：</strong>', '<strong>【新解】</strong><br />')),
  }
}

/**
 * An article about a hexagram, cut into columns: its text, what it says about each part of life, and
 * one of its six lines. Parts that an article lacks are left out.
 */
export function hexagramColumns(article: string, line: number): ColumnText[] {
  const { text: head, lines: all } = hexagramParts(article)
  const [text = '', meanings = ''] = head.split('<p><strong>【新解】</strong></p>')
  const items = meanings.split('<li><strong>').slice(1)
  return [
    { head: paragraph('卦辞'), flow: text.replace(/width(="?|:\s?)180/, 'width$160') },
    ...items.map((item) => {
      const [name = '', meaning = ''] = item.split('</strong></li>')
      return { head: paragraph(name), flow: paragraph(meaning.replace(/<\/?ul>/g, '').trim()) }
    }),
    { head: paragraph('爻辞'), flow: all[line % all.length]! },
  ].filter(({ flow }) => flow.trim())
}

/** Ready columns as the cells of a flow sheet; those that find no place are dropped. */
export const columnCells = (sheet: ColumnSheet, texts: readonly ColumnText[]): CellTexts =>
  new Map(
    sheet.columns.slice(0, texts.length).flatMap(({ head, flow }, at) => [
      [head.key, texts[at]!.head],
      [flow.key, texts[at]!.flow],
    ]),
  )
