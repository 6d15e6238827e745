/*
 * Fetches the category tree, the goods and the recommended goods together and joins them into tabs
 * and sections. The banner is requested beside them without being waited for, so a slow one
 * doesn't hold up the tree. The index of the active tab then decides which sections are shown.
 */
import { computed, ref, shallowRef } from 'vue'
import { answered, dataOf, isNone, isOk, rowsOf } from '@/backend/answers'
import { banners, goodsCategory, goodsv2, type Banner } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { confirmed } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import { shopTree, withGoods } from '@/shop/shopTree'

const MOST = 500
/** What the shop window shows. */
export function useShop() {
  const cover = shallowRef<Banner>()
  const active = ref(0)

  async function loadCover() {
    const answer = await answered(banners({ type: 'goods' }))
    if (isOk(answer)) cover.value = answer.data[0]
    if (!isNone(answer) || tree.value) return // told once
    const content = '请在后台添加 banner 轮播图片，自定义类型填写 goods'
    await confirmed({ title: '提示', content, showCancel: false })
  }

  const {
    value: tree,
    problem,
    load,
    refresh,
  } = useAnswer(async () => {
    void loadCover()
    const categoryId = globalData.goodsCate
    const [categories, all, recommended] = await Promise.all([
      dataOf(goodsCategory()),
      rowsOf(goodsv2({ categoryId, page: 1, pageSize: MOST })),
      rowsOf(goodsv2({ categoryId, recommendStatus: 1 })),
    ])
    const { tabs, sections } = shopTree(categories, categoryId)
    return { tabs, sections: withGoods(sections, all, recommended) }
  })

  // Sections without goods are left out. Before the tree has arrived this is undefined, not an
  // empty list.
  const shown = computed(() => {
    const main = tree.value?.tabs[active.value]?.id
    return tree.value?.sections.filter(
      ({ mainCategoryId, goodsList }) => mainCategoryId === main && goodsList.length,
    )
  })

  return { tree, shown, cover, active, problem, load, refresh }
}
