/*
 * Takes the goods handed over, has the back end price them, makes the order and starts its
 * payment. The page calls take first, because pricing needs lines; refresh then reads the address
 * and prices. Every pricing closes canSubmit until its answer is in, and submit needs both that
 * price and the account balance. Once the order is made, isMade stops further pricing, so the same
 * goods can't be submitted again from here.
 */
import { computed, ref, shallowRef } from 'vue'
import { answered, isOk, isUndecided, showRefusal } from '@/backend/answers'
import {
  defaultAddress,
  userAmount,
  type Address,
  type Balance,
  type NewOrder,
} from '@/backend/operations'
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { useWaysOn, type Query } from '@/platform/pages'
import { order, priceOf } from '@/session/order'
import { nickName, store } from '@/session/store'
import { markOrdered, readHandOver } from '@/shop/handOver'
import { inviterOf } from '@/shop/inviter'
import { goodsJson, totalsOf, type BuyLine } from '@/shop/lines'
import { usePayment } from '@/shop/usePayment'
import { shopAccountUid } from '@/settings/settings'

/** From the goods handed over to a paid order. Prices are the shop's alone. */
export function useCheckout() {
  const { goBack, redirectPage } = useWaysOn()
  const { code, pay } = usePayment()
  const lines = shallowRef<BuyLine[]>([])
  const totals = computed(() => totalsOf(lines.value))
  const address = shallowRef<Address>()
  const couponId = ref<number | ''>('')
  const orderInfo = shallowRef<NewOrder>()
  const account = shallowRef<Balance>()
  const canSubmit = ref(false)
  /** The order is made, and its payment has come to nothing: it waits in the list of orders. */
  const waits = ref(false)
  let goodsName = ''
  let pageKey = ''
  // Numbers the pricings, so that a late answer can be told from the latest.
  let asked = 0
  let isMade = false

  // Pricing and ordering both build their request here, so the order carries the same fields that
  // were priced, plus pageKey.
  function form() {
    const { remark, goodsType, kjid } = totals.value
    const wanted = {
      goodsJsonStr: goodsJson(lines.value, inviterOf),
      remark,
      goodsType,
      couponId: couponId.value,
      kjid,
      extType: 'jidi',
    }
    // Goods can be priced before there is an address; the place fields are then left out
    // altogether.
    if (!address.value) return wanted
    const { provinceId, cityId, districtId, streetId, linkMan, mobile } = address.value
    const place = { provinceId, cityId, districtId, streetId, linkMan, mobile }
    return { ...wanted, ...place, address: address.value.address }
  }

  async function calculatePrice() {
    // Closed before the checks below, so an empty list or an order already made leaves it closed.
    canSubmit.value = false
    if (!lines.value.length || isMade) return
    const own = ++asked
    const answer = await answered(priceOf(form()))
    // With two pricings under way, the first holds 1 while asked is 2, so its answer is dropped
    // and the second decides.
    if (own !== asked) return
    if (!isOk(answer)) return showRefusal(answer)
    orderInfo.value = answer.data
    // The order may have been made while this answer was on its way; submitting must then stay
    // closed.
    canSubmit.value = !isMade
  }

  /** Who comes back from WeChat with a code goes on paying here. */
  function take({ mod, code: wechatCode }: Query) {
    const handed = readHandOver()
    waits.value = !!handed.isOrdered
    // Goods already ordered lead to the list of orders, unless a WeChat code shows that a payment
    // is being continued.
    if (handed.isOrdered && !wechatCode) return redirectPage('pages/order/index')
    goodsName = handed.goodsName
    pageKey = handed.pageKey
    if (mod === 'buy') lines.value = handed.lines
  }

  async function readAccount() {
    const answer = await answered(userAmount(store.token))
    if (isOk(answer)) account.value = answer.data
  }

  /** Prices with the address that holds now: it may have been chosen just before. */
  async function refresh() {
    // False when the goods need no address, which skips both branches below. An undecided answer
    // keeps the address already there; a clear refusal removes it.
    const answer = totals.value.showAddress && (await answered(defaultAddress(store.token)))
    if (answer && isOk(answer)) address.value = answer.data.info
    else if (answer && !isUndecided(answer)) address.value = undefined
    await calculatePrice()
  }

  async function payNow(made: NewOrder) {
    const text = `${nickName.value} 购买了商品【${goodsName}】`
    const payment = await pay(made, {
      payName: goodsName,
      notice: { to: shopAccountUid, tag: 'shop', text },
      end: 'pages/order/index',
    })
    hideLoading()
    if (payment !== 'paid') {
      // The order exists by now, so a payment that fails or is broken off marks it as waiting
      // instead of opening submit again.
      waits.value = true
      return
    }
    toast('支付成功', { icon: 'success' })
    // Leaves the success message a second on the page before going back two pages.
    setTimeout(() => goBack(2), 1000)
  }

  async function submit() {
    if (!canSubmit.value) return
    const priced = orderInfo.value
    if (!priced || !account.value) return toast('请稍后')
    // A balance of 50 against a price of 80 points stops here, before any order is made.
    if (account.value.score < priced.score) return toast('可用积分不足')
    canSubmit.value = false
    showLoading('创建订单...')
    const answer = await order('goods', { ...form(), pageKey })
    if (!isOk(answer)) {
      hideLoading()
      showRefusal(answer)
      // No order came of it, so the person may try again with the same price.
      canSubmit.value = true
      return
    }
    // Set before the payment starts, since the order stands whatever becomes of paying.
    // markOrdered leaves the same mark on the handed-over goods, which take reads on a return.
    isMade = true
    markOrdered()
    await payNow(answer.data)
  }

  return {
    code,
    lines,
    totals,
    address,
    couponId,
    orderInfo,
    account,
    canSubmit,
    waits,
    take,
    readAccount,
    refresh,
    calculatePrice,
    submit,
  }
}
