import { dataOf, rowsOf, type ApiResponse } from '@/backend/answers'
import { goodsCategory, goodsv2, type Goods, type Page } from '@/backend/operations'

/** The goods of the shop whose orders people follow, as `list` gives them for a category. */
export async function shopGoods<T extends { id: number } = Goods>(
  list: (categoryId: number) => Promise<ApiResponse<Page<T>>>,
): Promise<T[]> {
  // The number of the category differs between shops.
  const category = (await dataOf(goodsCategory(), [])).find(({ name }) => name === '产品')
  return category ? rowsOf(list(category.id)) : []
}

const MOST = 100
export const followedGoods = () =>
  shopGoods((categoryId) => goodsv2({ categoryId, page: 1, pageSize: MOST }))
