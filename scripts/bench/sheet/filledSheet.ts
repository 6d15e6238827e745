/*
 * Builds the filled sheet on which drawing and typing are measured. The template for the wanted
 * kind goes through newSheet, the keys are then replaced by counted ones, and changeCells puts a
 * text into the cells that are still blank. That order matters, because the changes are addressed
 * by the new keys.
 */
import { allCells, changeCells } from '@/sheets/core/cells'
import type { GridKind, GridSheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'

const columns = ['周一', '周二', '周三', '周四', '周五', '周六', '周日', '下周', '以后']
const texts = ['早起半小时，先写三件要紧的事', '散步', '给妈妈打电话，问问药吃了没有', '读二十页书']
export const color = '#e2f2fd'

/** A sheet with nine columns and a text in every cell. */
export function filledSheet(kind: GridKind, rows: number, empty = false): GridSheet {
  const names = Array.from({ length: rows }, (_, at) => `第${at + 1}件`)
  const layers = Array.from(
    { length: Math.ceil(rows / 3) },
    (_, at) => `阶段${at + 1},准备,行动,回看`,
  )
  // Only luoxuan pays no heed to rows. In shuang each layer holds three small ones, so 7 rows give
  // three layers with nine small ones.
  const template = {
    dan: { row: ['分层分类', ...columns], col: [...names, '单列总结'] },
    luoxuan: { row: ['分层分类', ...columns.slice(0, 4)], col: ['主题', '主题', '单列总结'] },
    dan2: { row: ['工作日,周一,周二,周三,周四', '周末,周六,周日'], col: [...names, '单列总结'] },
    shuang: { row: ['大层', '小层', ...columns], col: layers },
  }[kind]
  const sheet = newSheet({ type: kind, color, ...template }, 'quanjing', '<p>这一周怎样过</p>')
  let last = 0
  // The round trip makes a copy in which each key property is numbered as it is met: 0_0_c_0,
  // 0_0_c_1 and so on, with no key twice.
  const keyed = JSON.parse(
    JSON.stringify(sheet, (name, value: unknown) => (name === 'key' ? `0_0_c_${last++}` : value)),
  ) as GridSheet
  // Cells that already hold something keep it. With empty set nothing passes the filter, and the
  // sheet goes on without changes.
  const blank = allCells(keyed).filter((cell) => !cell.html && !empty)
  const changes = blank.map(
    ({ key }, at) => [key, { html: `<p>${texts[at % 4]}${at}</p>` }] as const,
  )
  return changeCells(keyed, new Map(changes)) as GridSheet
}
