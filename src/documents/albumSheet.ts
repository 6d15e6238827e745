import { openWords, textCell } from '@/sheets/core/cellHtml'
import { allCells, isGrid } from '@/sheets/core/cells'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import type { GridSheet, Row } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import { addColumn, bodyRows } from '@/sheets/core/ops'
import { isBlankHtml } from '@/text/html'
import { firstParts } from './contentSheets'
import { readParts, type Part } from './parts'
import { documentAt } from './publishLinked'
import { withoutKey } from './shareLink'
import { sheetContent } from './sheetContent'

// An album is a table: a row for each layer, and in its cells the ways to documents.

const HEAD_COLOUR = '#ddebf7'

export interface AlbumLink {
  readonly album: string
  readonly title: string
  readonly address: string
  /** The layer's place among the album's layers, as they were when it was chosen. */
  readonly layer: number
  readonly layers: readonly string[]
}

function newAlbum({ album, layers }: AlbumLink): Part[] {
  const items = Array.from({ length: 9 }, (_, at) => `事项${at + 1}`)
  const names = { row: ['分层分类', ...items], col: [...layers, '单列总结'] }
  const sheet = newSheet({ ...names, color: HEAD_COLOUR }, 'quanjing', textCell(album))!
  return firstParts([[writeContentSheet(sheet)]], 'album')
}

const nameOf = (row: Row | undefined) => openWords(row?.[0]?.html ?? '')

/** The row of a layer, also when others have moved since it was chosen. */
function rowOf(sheet: GridSheet, { layer, layers }: AlbumLink): Row | undefined {
  const rows = bodyRows(sheet)
  const name = layers[layer]
  if (nameOf(rows[layer]) === name) return rows[layer]
  return rows.find((row) => nameOf(row) === name) ?? rows[layer]
}

/** The place behind the last cell in use. */
const freePlace = (row: Row) =>
  row.findLastIndex(({ html, link }, at) => at === 0 || !!link || !isBlankHtml(html)) + 1

const headsOf = (sheet: GridSheet) =>
  sheet.kind === 'shuang' ? sheet.heads : (sheet.layers[0]?.rows[0] ?? [])

/**
 * An album's text with one link more, in the first free cell of its layer; the table gets a column when
 * there is none. Undefined when it has no such layer.
 */
export function fileLink(text: string, link: AlbumLink, random = Math.random): string | undefined {
  const parts = text.includes('||||') ? readParts(text) : newAlbum(link)
  const { store, write } = sheetContent(parts, { uid: '', random, changed() {} })
  const now = () => store.groups.flat().find(isGrid)
  const sheet = now()
  const row = sheet && rowOf(sheet, link)
  if (!row) return undefined
  const free = freePlace(row)
  if (free === row.length) {
    const heads = headsOf(sheet)
    const { key, bg } = heads.at(-1)!
    void store.change(sheet.title.key, addColumn(key, bg || HEAD_COLOUR))
    const number = sheet.kind === 'shuang' ? heads.length - 1 : heads.length
    store.edit(headsOf(now()!).at(-1)!.key, { html: `事项${number}` })
  }
  const cell = rowOf(now()!, link)![free]!
  store.edit(cell.key, { html: textCell(link.title), link: withoutKey(link.address) })
  return write()
}

/** An album's text for somebody to whom some documents are closed: their entries say so, and lead nowhere. */
export function withClosed(text: string, closed: readonly number[]): string {
  const { store, write } = sheetContent(readParts(text), {
    uid: '',
    random: Math.random,
    changed() {},
  })
  for (const { key, html, link } of store.groups.flat().flatMap(allCells)) {
    if (link && closed.includes(Number(documentAt(link))))
      store.edit(key, { html: html + textCell('该内容未公开'), link: '' })
  }
  return write()
}
