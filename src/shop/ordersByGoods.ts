import type { Order, OrderGoods } from '@/backend/operations'

export type OrderWithGoods = Order & { goodsList: OrderGoods[] }

/** Orders in the order in which the shop lists their goods; each stands once. */
export function ordersByGoods(
  goods: { id: number }[],
  orders: Order[],
  goodsMap: Record<string, OrderGoods[]>,
): OrderWithGoods[] {
  const place = new Map(goods.map(({ id }, at) => [id, at]))
  const placeOf = ({ goodsList }: OrderWithGoods) =>
    Math.min(...goodsList.map(({ goodsId }) => place.get(goodsId) ?? Number.POSITIVE_INFINITY))
  return orders
    .map((order) => ({ ...order, goodsList: goodsMap[order.id] ?? [] }))
    .filter((order) => placeOf(order) < Number.POSITIVE_INFINITY)
    .sort((a, b) => placeOf(a) - placeOf(b))
}
