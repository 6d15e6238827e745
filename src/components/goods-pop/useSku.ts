/*
 * Keeps what is chosen of the goods and works out price, score and stock from it. `choose` changes
 * the variant and asks its price; while `variantOf` gives nothing, the figures of the cheapest are
 * shown. Add-ons are counted in the computed price alone, so `toggle` asks the back end nothing.
 * When the goods change, `start` sets everything back.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import {
  goodsAddition,
  goodsPriceV2,
  type GoodsAddition,
  type GoodsDetail,
} from '@/backend/operations'
import { store } from '@/session/store'
import { chooseValue, noChoice, priceWith, toggleAddOn, variantOf } from '@/shop/skuChoice'

/** What is chosen of the goods, with its picture, its price and how many there are. */
export function useSku(goods: () => GoodsDetail) {
  const choice = shallowRef(noChoice())
  const additions = shallowRef<GoodsAddition[]>([])
  const priced = shallowRef({ price: 0, score: 0, stores: 0 })
  const pic = ref('')
  const number = ref(1)
  const properties = computed(() => goods().properties ?? [])
  // The number of the latest price request. If a second choice raises it from 4 to 5, a late
  // answer to number 4 is dropped.
  let asked = 0

  function showCheapest() {
    const { minPrice: price, minScore: score, stores } = goods().basicInfo
    priced.value = { price, score, stores }
  }

  async function readPrice() {
    const propertyChildIds = variantOf(choice.value, properties.value)
    // Raised before the return below, so a choice that no longer makes a variant also outdates the
    // price still on its way.
    const own = ++asked
    if (!propertyChildIds) return showCheapest()
    const { id } = goods().basicInfo
    const answer = await answered(
      goodsPriceV2({ token: store.token, goodsId: id, propertyChildIds }),
    )
    // Only the price of what is chosen now counts.
    if (own !== asked) return
    if (isOk(answer)) priced.value = answer.data
    else showRefusal(answer)
  }

  function choose(at: number, value: number) {
    choice.value = chooseValue(choice.value, properties.value, at, value)
    number.value = 1
    // A value without a picture of its own leaves the last one standing.
    pic.value =
      goods().subPics?.find(({ optionValueId }) => optionValueId === value)?.pic ?? pic.value
    void readPrice()
  }

  async function start() {
    choice.value = noChoice()
    additions.value = []
    number.value = 1
    pic.value = goods().basicInfo.pic
    // Outdates a price that was asked for the goods shown before.
    asked++
    showCheapest()
    const { id, hasAddition } = goods().basicInfo
    const answer = hasAddition && (await answered(goodsAddition(id)))
    // The goods may have changed during the wait, so add-ons are taken only if the id is still the
    // same. Goods without any keep the empty list.
    if (answer && isOk(answer) && id === goods().basicInfo.id) additions.value = answer.data
  }
  watch(goods, start, { immediate: true })

  return {
    choice,
    properties,
    additions,
    pic,
    number,
    choose,
    toggle: (group: GoodsAddition, item: number) =>
      (choice.value = toggleAddOn(choice.value, group, item)),
    /** With the add-ons, which have a price only beside a variant. */
    price: computed(() => {
      const { price } = priced.value
      const isVariant = variantOf(choice.value, properties.value)
      return isVariant ? priceWith(price, choice.value, additions.value) : price
    }),
    score: computed(() => priced.value.score),
    stores: computed(() => priced.value.stores),
  }
}
