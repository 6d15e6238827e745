import { ref } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { showActionSheet, toast } from '@/platform/dialogs'
import { order, priceOf } from '@/session/order'
import { requireLogin } from '@/session/session'
import { holds } from './holds'
import { inviterOf } from './inviter'
import { redeem } from './redeem'
import { usePayment } from './usePayment'

/**
 * Buys one piece of goods that nobody delivers, such as an e-book or a course. Show `code` in a
 * `<PayPanel>` and `showmodal` in a `<CouponDialog>`. `sharedAs` is under what the page remembers who
 * sent the link, if not under the goods.
 */
export function usePurchase(about: () => { payName: string; remark?: string; extType?: string }) {
  const { code, pay } = usePayment()
  const goodsId = ref<Id>('')
  const sharedAs = ref<Id>('')
  const isBuy = ref(false)
  const isBusy = ref(false)
  const showmodal = ref(false)

  /** Whether the person has it already. Who buys it twice on a bad line is told so and pays nothing. */
  async function look(id: Id, shared: Id = id) {
    goodsId.value = id
    sharedAs.value = shared
    isBuy.value = await holds(id).catch(() => false)
    return isBuy.value
  }

  const orderForm = (withCoupon: boolean) => {
    const inviter = withCoupon ? '' : inviterOf(sharedAs.value)
    const line = { goodsId: goodsId.value, number: 1, ...(inviter && { inviter_id: inviter }) }
    return {
      goodsJsonStr: JSON.stringify([line]),
      autoDeliver: true,
      extType: about().extType,
      ...(withCoupon && { couponPriority: true }),
    }
  }

  async function buy(withCoupon: boolean) {
    const made = await order('goods', orderForm(withCoupon))
    if (made.code === 92002) {
      isBuy.value = await holds(goodsId.value).catch(() => true)
      return toast('你已购买，无需重复购买')
    }
    if (!isOk(made)) return showRefusal(made)
    if ((await pay(made.data, about())) !== 'paid') return
    isBuy.value = true
    toast('支付成功', { icon: 'success' })
  }

  /** One purchase at a time: a second tap makes no second order. */
  async function buyOnce(withCoupon: boolean) {
    if (isBusy.value) return
    isBusy.value = true
    await buy(withCoupon).finally(() => (isBusy.value = false))
  }

  async function buynow() {
    if (isBuy.value || !(await requireLogin())) return
    const way = await showActionSheet(['用优惠券购买', '直接购买'])
    if (way === 0) showmodal.value = true
    else await buyOnce(false)
  }

  /** What the person would pay. */
  const askPrice = () => answered(priceOf(orderForm(false)))

  /** Takes what costs nothing, silently; what has a price waits for the person. */
  async function takeFree() {
    const price = await askPrice()
    if (!isOk(price) || price.data.amountReal > 0 || price.data.score > 0) return
    isBuy.value = isOk(await order('goods', orderForm(false)))
  }

  async function modalConfirm(cardNo: string) {
    const isGood = await redeem(cardNo)
    if (isGood) setTimeout(() => buyOnce(true), 500)
    return isGood
  }

  return { code, isBuy, isBusy, showmodal, look, askPrice, buynow, buyOnce, takeFree, modalConfirm }
}
