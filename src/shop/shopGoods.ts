import { answered, isOk, type ApiResponse } from '@/backend/answers'
import { goodsCategory, goodsv2, type Goods, type Page } from '@/backend/operations'

/** The category whose goods have orders that people follow; its number differs between shops. */
async function productCategory(): Promise<number | undefined> {
  const answer = await answered(goodsCategory())
  return isOk(answer) ? answer.data.find(({ name }) => name === '产品')?.id : undefined
}

/** The goods of the shop, as `list` gives them for a category. */
export async function shopGoods<T extends { id: number } = Goods>(
  list: (categoryId: number) => Promise<ApiResponse<Page<T>>>,
): Promise<T[]> {
  const category = await productCategory()
  if (category === undefined) return []
  const answer = await answered(list(category))
  return isOk(answer) ? answer.data.result : []
}

const MOST = 100
export const followedGoods = () =>
  shopGoods((categoryId) => goodsv2({ categoryId, page: 1, pageSize: MOST }))
