import type { Order, OrderGoods } from '@/backend/operations'

export type OrderWithGoods = Order & { goodsList: OrderGoods[] }

/**
 * Orders in the order in which the shop lists their goods; `read` gives those of one item. An order of two
 * items stands once.
 */
export async function ordersByGoods<T extends { id: number }>(
  goods: readonly { id: number }[],
  read: (goodsId: number) => Promise<T[]>,
): Promise<T[]> {
  const found = await Promise.all(goods.map(({ id }) => read(id)))
  return [...new Map(found.flat().map((order) => [order.id, order])).values()]
}
