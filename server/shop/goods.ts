import { localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { loadRow, tableShelf } from './contentRows.ts'
import { toCents } from './money.ts'

interface Value {
  id: number
  name: string
  /** Shown once the value is chosen. */
  pic?: string
  /** Yuan on top of the price. */
  extra?: string
}

/** What goods are shown with beside their price; kept as JSON text. */
interface Details {
  /** The line below the name. */
  characteristic?: string
  subName?: string
  tags?: string
  /** Yuan before a reduction. */
  originalPrice?: string
  /** Yuan for whoever brought the buyer. */
  commission?: string
  pics?: string[]
  unit?: string
  /** Goods that open all that these open, and more. */
  partOf?: number
  purchaseNotes?: string
  recommended?: boolean
  /** Comes as a parcel. */
  delivered?: boolean
  /** Sold in hundredths of a piece too, for amounts that the buyer chooses. */
  fractions?: boolean
  shopId?: number
  /** The supplier's own number for goods of such a channel. */
  vop?: number
  joycity?: string
  properties?: { id: number; name: string; values: Value[] }[]
  additions?: {
    id: number
    name: string
    /** 0: only one may be chosen. */
    type: number
    required?: boolean
    items: { id: number; name: string; price: string }[]
  }[]
}

/** One entry of content/goods.json. */
export interface GoodsEntry extends Details {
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
  /** Pieces there are at first, or those of each variant, "11:111,12:121"; without it goods never run out. */
  stores?: number | Record<string, number>
}

interface GoodsRow {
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
  details: string
}

export type Goods = Omit<GoodsRow, 'details'> & { details: Details }

export const goodsOfRow = (row: GoodsRow): Goods => ({
  ...row,
  details: JSON.parse(row.details || '{}') as Details,
})

const shelf = tableShelf('goods', 'id', [
  'categoryId',
  'name',
  'pic',
  'content',
  'cents',
  'score',
  'givesScore',
  'once',
  'details',
])

/** Cents of a price in a content file. */
function centsOf(yuan: string, place: string): number {
  const cents = toCents(yuan)
  if (Number.isNaN(cents)) throw new Error(`${place}: "${yuan}" is no price`)
  return cents
}

/** Puts goods on sale; those already there get their new price, unless the shop has set its own. */
export function loadGoods(db: Db, entries: GoodsEntry[]): void {
  const addStock = sql(
    db,
    'INSERT OR IGNORE INTO stock (goodsId, variant, pieces) VALUES (?, ?, ?)',
  )
  for (const entry of entries) {
    const { id, title, price, score, givesScore, pic, categoryId, content, once, stores, ...rest } =
      entry
    const extras = rest.properties?.flatMap(({ values }) => values.map(({ extra }) => extra)) ?? []
    const additions = rest.additions?.flatMap(({ items }) => items.map((item) => item.price)) ?? []
    for (const yuan of [...extras, ...additions, rest.originalPrice, rest.commission]) {
      if (yuan !== undefined) centsOf(yuan, `goods ${id}`)
    }
    loadRow(db, shelf, id, {
      categoryId: categoryId ?? 0,
      name: title,
      pic: pic ?? '',
      content: content ?? '',
      cents: centsOf(price, `goods ${id}`),
      score: score ?? 0,
      givesScore: givesScore ?? 0,
      once: once ? 1 : 0,
      details: Object.keys(rest).length ? JSON.stringify(rest) : '',
      dateAdd: localTime(),
    })
    if (stores === undefined) continue
    const pieces = typeof stores === 'number' ? { '': stores } : stores
    for (const [variant, count] of Object.entries(pieces)) addStock.run(id, variant, count)
  }
}

export function readGoods(db: Db, id: number): Goods | undefined {
  const row = sql<GoodsRow>(db, 'SELECT * FROM goods WHERE id = ?').get(id)
  return row && goodsOfRow(row)
}

/** Goods of a supplier, by the supplier's own number. */
export function readSuppliedGoods(db: Db, channel: 'vop' | 'joycity', id: string) {
  const row = sql<GoodsRow>(
    db,
    `SELECT * FROM goods WHERE json_extract(nullif(details, ''), '$.${channel}') = ?`,
  ).get(channel === 'vop' ? Number(id) : id)
  return row && goodsOfRow(row)
}

/** A category and all below it. */
export const categoriesBelow = `WITH RECURSIVE place (id) AS (
  SELECT value FROM json_each(?) UNION
  SELECT goodsCategory.id FROM goodsCategory JOIN place ON pid = place.id)`

/** What was chosen of goods, with its price. */
export interface Choice {
  /** One value for each property, "11:111,12:121". */
  variant: string
  /** The same in words, with the add-ons. */
  property: string
  cents: number
  pic: string
}

/** Reads ",11:111,12:121" and the add-ons; refuses what isn't one value of each property. */
export function choose(
  { cents, pic, details: { properties = [], additions = [] } }: Goods,
  propertyChildIds = '',
  addOns: { pid?: unknown; id?: unknown }[] = [],
): Choice {
  const pairs = propertyChildIds.split(',').filter(Boolean)
  const words: string[] = []
  let sum = cents
  let shown = pic
  const variant = properties.map(({ id, name, values }) => {
    const value = values.find((one) => pairs.includes(`${id}:${one.id}`))
    if (!value) throw new Refusal(400, '请选择规格')
    words.push(`${name}:${value.name}`)
    sum += toCents(value.extra ?? '0')
    shown = value.pic ?? shown
    return `${id}:${value.id}`
  })
  if (pairs.length !== variant.length) throw new Refusal(400, '商品规格已变化，请重新选择')
  const left = new Set(addOns.map(({ pid, id }) => `${Number(pid)}:${Number(id)}`))
  for (const group of additions) {
    const chosen = group.items.filter(({ id }) => left.delete(`${group.id}:${id}`))
    if (group.required && !chosen.length) throw new Refusal(400, '请选择规格')
    if (group.type === 0 && chosen.length > 1) throw new Refusal(400, `${group.name}只能选一项`)
    for (const item of chosen) {
      words.push(`${group.name}:${item.name}`)
      sum += toCents(item.price)
    }
  }
  if (left.size) throw new Refusal(400, '商品规格已变化，请重新选择')
  return { variant: variant.join(), property: words.join(' '), cents: sum, pic: shown }
}

const MANY = 999_999

/** Pieces left of a variant, or of all variants together. */
export function piecesLeft(db: Db, goodsId: number, variant?: string): number {
  const rows = sql<{ variant: string; pieces: number }>(
    db,
    'SELECT variant, pieces FROM stock WHERE goodsId = ?',
  ).all(goodsId)
  if (!rows.length) return MANY
  if (variant === undefined) return rows.reduce((sum, { pieces }) => sum + pieces, 0)
  const row = rows.find((one) => one.variant === variant) ?? rows.find((one) => !one.variant)
  return row?.pieces ?? 0
}

export function needPieces(db: Db, goodsId: number, variant: string, number: number): void {
  if (piecesLeft(db, goodsId, variant) < number) throw new Refusal(20021, '库存不足')
}

/** Takes pieces out of the stock, or puts them back when `number` is below 0. */
export function takePieces(db: Db, goodsId: number, variant: string, number: number): void {
  needPieces(db, goodsId, variant, number)
  const { changes } = sql(
    db,
    'UPDATE stock SET pieces = pieces - ? WHERE goodsId = ? AND variant = ?',
  ).run(number, goodsId, variant)
  if (!changes && variant) takePieces(db, goodsId, '', number)
}
