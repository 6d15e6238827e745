import { sql } from '../db.ts'
import { goodsCategories, readGoods, type Goods } from '../goods.ts'
import { nothing, ok, Refusal, type Call, type Operations } from '../operation.ts'
import { listRows } from '../paging.ts'

const MANY = 999_999

function numberOrders({ db }: Call, id: number): number {
  const count = sql<number>(
    db,
    `SELECT count(*) FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
     WHERE goodsId = ? AND status > 0`,
  )
  return count.pluck().get(id) ?? 0
}

const goodsOf = ({ db, form }: Call, field: string): Goods => {
  const goods = readGoods(db, form.number(field))
  if (!goods) throw new Refusal(700, '商品不存在')
  return goods
}

function goodsRecord(call: Call, goods: Goods) {
  const { id, name, pic, categoryId, dateAdd } = goods
  const sold = numberOrders(call, id)
  return {
    id,
    name,
    pic,
    categoryId,
    dateAdd,
    minPrice: goods.cents / 100,
    originalPrice: goods.cents / 100,
    minScore: goods.score,
    numberOrders: sold,
    numberSells: sold,
    stores: MANY,
    shopId: 0,
    logisticsId: 0,
    hasAddition: false,
  }
}

/** What the shop sells. */
export const goodsOperations: Operations = {
  '/shop/goods/category/all': () => ok(goodsCategories),

  '/shop/goods/list/v2'(call) {
    const category = call.form.number('categoryId')
    return listRows<Goods>(
      call,
      {
        // Goods outside every category are services that pages order by their id.
        from: 'goods WHERE categoryId > 0 AND (? = 0 OR categoryId = ?) AND instr(name, ?) > 0',
        values: [category, category, call.form.text('nameLike')],
        order: 'id',
      },
      (goods) => goodsRecord(call, goods),
    )
  },

  '/shop/goods/detail'(call) {
    const goods = goodsOf(call, 'id')
    return ok({
      basicInfo: goodsRecord(call, goods),
      category: { id: goods.categoryId },
      content: goods.content,
      pics: goods.pic ? [{ pic: goods.pic }] : [],
    })
  },

  // Goods here come without options, reviews or shops of their own.
  '/shop/goods/goodsAddition': () => nothing(),
  '/shop/goods/reputation/v2': () => nothing('暂无评价'),
  '/shop/subshop/list': () => nothing('暂无店铺'),
  '/shop/subshop/detail/v2': () => nothing('店铺不存在'),

  '/shop/goods/price'(call) {
    const { cents, score } = goodsOf(call, 'goodsId')
    return ok({ price: cents / 100, score, stores: MANY })
  },
}
