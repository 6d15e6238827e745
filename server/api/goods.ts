/*
 * Answers the shop's public requests for categories, goods, add-ons, variant prices, shops and
 * banners, and redeems cards for a signed-in user. Handlers bind form fields to SQL and pass the
 * rows through goodsRecord or shopRecord, which give lists and detail pages the same shape.
 * Amounts are held in cents and leave as yuan. Opening a detail page also writes: it raises the
 * view count that goodsRecord reads afterwards. An unknown goods id ends the request through
 * goodsOf, while an empty add-on, shop or banner result is answered with nothing().
 */
import { countGuess } from '../bounds/attempts.ts'
import { listRows } from '../bounds/paging.ts'
import { sql } from '../db.ts'
import { nothing, ok, Refusal, type Call, type Operations } from '../operation.ts'
import { redeemCard } from '../shop/coupons.ts'
import {
  categoriesBelow,
  choose,
  goodsOfRow,
  piecesLeft,
  readGoods,
  type Goods,
} from '../shop/goods.ts'
import { toCents } from '../shop/money.ts'

/**
 * Counts paid order lines without a refund date, not pieces: each joined line adds one, however
 * many pieces it holds.
 */
function numberOrders({ db }: Call, id: number): number {
  const count = sql<number>(
    db,
    `SELECT count(*) FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
     WHERE goodsId = ? AND isPaid = 1 AND dateRefund IS NULL`,
  )
  // pluck() makes get() return the bare count instead of a row object.
  return count.pluck().get(id) ?? 0
}

/**
 * Throws for an unknown id, so callers can use the result without a null check. The field is a
 * parameter because the detail page sends `id` and the others send `goodsId`.
 */
const goodsOf = ({ db, form }: Call, field: string): Goods => {
  const goods = readGoods(db, form.number(field))
  if (!goods) throw new Refusal(700, '商品不存在')
  return goods
}

/**
 * Goods that nobody has opened have no goodsCount row, so a missing row reads as 0 views.
 */
const viewsOf = ({ db }: Call, id: number): number =>
  sql<number>(db, 'SELECT views FROM goodsCount WHERE goodsId = ?').pluck().get(id) ?? 0

/**
 * An absent price counts as '0'. The default covers undefined only.
 */
const yuan = (text = '0') => toCents(text) / 100

/**
 * Builds the record shared by lists and detail pages: 1250 cents leave as 12.5, and without an
 * original price the current one stands in. The sales and view counts each cost a query per goods,
 * so a list of 200 runs at least 400 more.
 */
function goodsRecord(call: Call, goods: Goods) {
  const { id, name, pic, categoryId, dateAdd, details } = goods
  const { characteristic = '', subName = '', tags = '', unit = '', purchaseNotes = '' } = details
  const sold = numberOrders(call, id)
  return {
    id,
    name,
    pic,
    categoryId,
    dateAdd,
    characteristic,
    subName,
    tags,
    unit,
    purchaseNotes,
    minPrice: goods.cents / 100,
    originalPrice: details.originalPrice ? yuan(details.originalPrice) : goods.cents / 100,
    minScore: goods.score,
    commission: yuan(details.commission),
    numberOrders: sold,
    numberSells: sold,
    views: viewsOf(call, id),
    stores: piecesLeft(call.db, id),
    shopId: details.shopId ?? 0,
    logisticsId: details.delivered ? 1 : 0,
    hasAddition: !!details.additions?.length,
    once: !!goods.once,
    supplyType: details.vop ? 'vop_jd' : details.joycity ? 'jdJoycityPoints' : '',
    yyId: details.vop ?? 0,
    yyIdStr: details.joycity ?? '',
  }
}

/**
 * A whole subShop row. shopRecord spreads it into the answer, so a column added to that table
 * reaches the clients as well.
 */
interface ShopRow {
  id: number
  name: string
  bossUid: number
  dateAdd: string
}

/**
 * Counts distinct orders, so two goods of one shop in the same order add one. Unlike numberOrders
 * it has no refund condition. nullif turns empty details into NULL, because json_extract would
 * raise an error on text that isn't JSON.
 */
const shopRecord = ({ db }: Call, shop: ShopRow) => ({
  ...shop,
  numberOrder: sql<number>(
    db,
    `SELECT count(DISTINCT orderId) FROM orderLine JOIN goods ON goods.id = goodsId
     WHERE isPaid = 1 AND json_extract(nullif(details, ''), '$.shopId') = ?`,
  )
    .pluck()
    .get(shop.id),
})

/** What the shop sells. */
export const goodsOperations: Operations = {
  '/shop/goods/category/all': ({ db }) =>
    ok(
      sql(
        db,
        `WITH RECURSIVE tree (id, level) AS (
           SELECT id, 1 FROM goodsCategory WHERE pid = 0 UNION
           SELECT goodsCategory.id, level + 1 FROM goodsCategory JOIN tree ON pid = tree.id)
         SELECT goodsCategory.id, pid, name, pic, remark, level
         FROM goodsCategory JOIN tree USING (id) ORDER BY paixu, id`,
      ).all(),
    ),

  '/shop/goods/list/v2'(call) {
    const { form } = call
    // '3,5' becomes [3, 5]. Without the filter an empty field would become [0], and its length of
    // 1 would switch the category condition on.
    const categories = form.text('categoryId').split(',').filter(Boolean).map(Number)
    // This subquery brings a placeholder of its own, which takes the category ids as one JSON
    // array.
    const below = `${categoriesBelow} SELECT id FROM place`
    // Conditions of the form `? = 0 OR` let every row pass when their filter is absent. The values
    // must follow the question marks exactly: the JSON array fills the one inside `below`, and
    // shopId is bound twice, once to test for 0 and once to compare.
    return listRows<Parameters<typeof goodsOfRow>[0]>(
      call,
      {
        // Goods outside every category are services that pages order by their id.
        from: `goods WHERE categoryId > 0 AND (? = 0 OR categoryId IN (${below}))
          AND instr(lower(name), lower(?)) > 0
          AND (? = 0 OR json_extract(nullif(details, ''), '$.shopId') = ?)
          AND (? = 0 OR json_extract(nullif(details, ''), '$.recommended'))`,
        values: [
          categories.length,
          JSON.stringify(categories),
          form.text('nameLike'),
          form.number('shopId'),
          form.number('shopId'),
          form.number('recommendStatus'),
        ],
        order: 'id',
        // Shelves, searches and recommendations ask for no page: they show all there are.
        size: 10_000,
      },
      (row) => goodsRecord(call, goodsOfRow(row)),
    )
  },

  '/shop/goods/detail'(call) {
    const goods = goodsOf(call, 'id')
    // Runs after goodsOf, so unknown ids get no counter, and before goodsRecord, so the answer
    // includes this visit: the first one shows 1.
    sql(
      call.db,
      `INSERT INTO goodsCount (goodsId, views) VALUES (?, 1)
       ON CONFLICT DO UPDATE SET views = views + 1`,
    ).run(goods.id)
    // Goods without a picture list show their main picture; if that is missing too, the list is
    // empty.
    const { pics = [], properties } = goods.details
    // The values of all properties in one list, from which subPics keeps those with a picture,
    // tied to childsCurGoods by the value's id.
    const values = properties?.flatMap((property) => property.values) ?? []
    return ok({
      basicInfo: goodsRecord(call, goods),
      category: { id: goods.categoryId },
      content: goods.content,
      pics: (pics.length ? pics : [goods.pic].filter(Boolean)).map((pic) => ({ pic })),
      properties: properties?.map(({ id, name, values: childs }) => ({
        id,
        name,
        childsCurGoods: childs.map((value) => ({ id: value.id, name: value.name })),
      })),
      subPics: values.flatMap(({ id, pic }) => (pic ? { optionValueId: id, pic } : [])),
    })
  },

  '/shop/goods/goodsAddition'(call) {
    const { additions = [] } = goodsOf(call, 'goodsId').details
    if (!additions.length) return nothing()
    // The group's id is renamed to pid so that each item can name its group beside its own id.
    return ok(
      additions.map(({ id: pid, items, required = false, ...group }) => ({
        ...group,
        id: pid,
        required,
        items: items.map(({ id, name, price }) => ({ id, pid, name, price: yuan(price) })),
      })),
    )
  },

  '/shop/goods/price'(call) {
    const goods = goodsOf(call, 'goodsId')
    const { details } = goods
    // Add-ons are chosen beside the variant; the caller adds their prices.
    const plain = { ...goods, details: { ...details, additions: undefined } }
    // The chosen variant goes on to piecesLeft, so the stock is asked for that choice; goodsRecord
    // asks without a variant.
    const { cents, variant } = choose(plain, call.form.text('propertyChildIds'))
    return ok({
      price: cents / 100,
      score: goods.score,
      stores: piecesLeft(call.db, goods.id, variant),
    })
  },

  '/shop/goods/reputation/v2': () => nothing('暂无评价'),

  '/shop/subshop/list'(call) {
    // Unlike the goods search, this match is case-sensitive.
    const shops = sql<ShopRow>(
      call.db,
      'SELECT * FROM subShop WHERE instr(name, ?) > 0 ORDER BY id LIMIT 1000',
    ).all(call.form.text('nameLike'))
    return shops.length ? ok(shops.map((shop) => shopRecord(call, shop))) : nothing('暂无店铺')
  },
  '/shop/subshop/detail/v2'(call) {
    const shop = sql<ShopRow>(call.db, 'SELECT * FROM subShop WHERE id = ?').get(
      call.form.number('id'),
    )
    return shop ? ok({ info: shopRecord(call, shop) }) : nothing('店铺不存在')
  },

  '/banner/list'({ db, form }) {
    const banners = sql(db, 'SELECT picUrl, linkUrl FROM banner WHERE type = ? ORDER BY id')
    const list = banners.all(form.text('type'))
    return list.length ? ok(list) : nothing()
  },

  '/discounts/exchange'({ db, form, needUser, address }) {
    const { id } = needUser()
    // The guess is counted before the card is tried. When redeemCard throws, wasRight is never
    // reached, so the order of these three calls matters. The key is per user: user 8 counts under
    // 'card:8'.
    const wasRight = countGuess(db, address, `card:${id}`)
    redeemCard(db, id, form.text('number'), form.text('pwd'))
    wasRight()
    return ok()
  },
}
