import { shallowRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { goodsDetail, type GoodsDetail } from '@/backend/operations'
import { useWaysOn } from '@/platform/pages'
import { shareLink } from '@/platform/sharing'
import { store } from '@/session/store'
import { ownLink } from '@/shop/inviter'

/** Goods at this price are shown, but not sold here. */
const NOT_FOR_SALE = 1_000_000

export const isForSale = ({ minPrice }: { minPrice: number }) => minPrice !== NOT_FOR_SALE

/** One item of the shop, and what every page of goods offers. */
export function useGoods() {
  const { goBack } = useWaysOn()
  const goods = shallowRef<GoodsDetail>()
  const leaveIn = (time: number) => void setTimeout(goBack, time)

  async function load(id: string) {
    const answer = await answered(goodsDetail(id, store.token))
    if (isOk(answer)) {
      goods.value = answer.data
      return
    }
    showRefusal(answer)
    leaveIn(3000)
  }

  const share = () => {
    const { name, characteristic } = goods.value!.basicInfo
    return shareLink({ title: name, text: characteristic, url: ownLink() })
  }

  return { goods, load, share, leaveIn }
}
