import { loadRow, tableShelf } from './contentRows.ts'
import { localTime, sql, type Db } from './db.ts'
import { toCents } from './money.ts'

/** One entry of content/goods.json. */
export interface GoodsEntry {
  id: number
  title: string
  /** Yuan, as "10.00". */
  price: string
  /** Points that one piece costs. */
  score?: number
  /** Points credited for each piece once it is paid. */
  givesScore?: number
  pic?: string
  categoryId?: number
  content?: string
  once?: boolean
}

export interface Goods {
  id: number
  categoryId: number
  name: string
  pic: string
  content: string
  cents: number
  score: number
  givesScore: number
  once: number
  dateAdd: string
}

/** Categories of the shop; the app finds the first one by its name. */
export const goodsCategories = [
  { id: 535866, pid: 0, name: '产品', level: 1 },
  { id: 387437, pid: 0, name: '电子书', level: 1 },
]

const shelf = tableShelf('goods', 'id', [
  'categoryId',
  'name',
  'pic',
  'content',
  'cents',
  'score',
  'givesScore',
  'once',
])

/** Puts goods on sale; those already there get their new price, unless the shop has set its own. */
export function loadGoods(db: Db, entries: GoodsEntry[]): void {
  for (const entry of entries) {
    const cents = toCents(entry.price)
    if (Number.isNaN(cents)) throw new Error(`goods ${entry.id}: "${entry.price}" is no price`)
    loadRow(db, shelf, entry.id, {
      categoryId: entry.categoryId ?? 0,
      name: entry.title,
      pic: entry.pic ?? '',
      content: entry.content ?? '',
      cents,
      score: entry.score ?? 0,
      givesScore: entry.givesScore ?? 0,
      once: entry.once ? 1 : 0,
      dateAdd: localTime(),
    })
  }
}

export function readGoods(db: Db, id: number): Goods | undefined {
  return sql<Goods>(db, 'SELECT * FROM goods WHERE id = ?').get(id)
}
