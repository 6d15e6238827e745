import type { Goods, GoodsCategory } from '@/backend/operations'

export interface ShopSection {
  mainCategoryId: number
  id: number
  name: string
  goodsList: Goods[]
}

/** The tabs of the shop and what stands under each: first what the shop recommends. */
export function shopTree(categories: GoodsCategory[], root: number) {
  const inside = (pid: number) => categories.filter((category) => category.pid === pid)
  const mains = inside(root)
  const sections = mains.flatMap((main) => {
    const parts = inside(main.id)
    return (parts.length ? parts : [main]).map(({ id, name }): ShopSection => ({
      mainCategoryId: main.id,
      id,
      name,
      goodsList: [],
    }))
  })
  return {
    tabs: [{ id: 0, name: '推荐' }, ...mains.map(({ id, name }) => ({ id, name }))],
    sections: [{ mainCategoryId: 0, id: 1, name: '推荐', goodsList: [] }, ...sections],
  }
}

/** Puts each item where its category is. The recommended ones have a section of their own. */
export const withGoods = (
  sections: ShopSection[],
  all: Goods[],
  recommended: Goods[],
): ShopSection[] =>
  sections.map((section, at) => ({
    ...section,
    goodsList: at ? all.filter(({ categoryId }) => categoryId === section.id) : recommended,
  }))
