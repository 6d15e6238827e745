import { computed, ref, shallowRef } from 'vue'
import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import {
  banners,
  goodsCategory,
  goodsv2,
  type Banner,
  type Goods,
  type Page,
} from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import { shopTree, withGoods } from '@/shop/shopTree'

const MOST = 500
const rowsOf = (answer: ApiResponse<Page<Goods>>) => (isOk(answer) ? answer.data.result : [])

/** What the shop window shows. */
export function useShop() {
  const tree = shallowRef(shopTree([], 0))
  const cover = shallowRef<Banner>()
  const active = ref(0)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')

  async function loadCover() {
    const answer = await answered(banners({ type: 'goods' }))
    if (isOk(answer)) cover.value = answer.data[0]
    if (!isNone(answer)) return
    const content = '请在后台添加 banner 轮播图片，自定义类型填写 goods'
    await confirmed({ title: '提示', content, showCancel: false })
  }

  async function load() {
    state.value = 'loading'
    const answer = await answered(goodsCategory())
    if (!isOk(answer)) {
      state.value = 'failed'
      return
    }
    const categoryId = globalData.goodsCate
    const { tabs, sections } = shopTree(answer.data, categoryId)
    void loadCover()
    const [all, recommended] = await Promise.all([
      answered(goodsv2({ categoryId, page: 1, pageSize: MOST })),
      answered(goodsv2({ categoryId, recommendStatus: 1 })),
    ])
    tree.value = { tabs, sections: withGoods(sections, rowsOf(all), rowsOf(recommended)) }
    state.value = 'ready'
  }

  const shown = computed(() => {
    const main = tree.value.tabs[active.value]?.id
    return tree.value.sections.filter(
      ({ mainCategoryId, goodsList }) => mainCategoryId === main && goodsList.length,
    )
  })

  return { tabs: computed(() => tree.value.tabs), shown, cover, active, state, load }
}
