/*
 * Gathers an after-sale application, checks it with missingText and sends it. The kind of order
 * decides where the choices come from: fixed lists for own goods, stored type codes and fetched
 * reasons for joycity, and answers about one chosen line for vop. load must run before the others,
 * because it sets the order id and reads the order that they use. Everything chosen ends in the
 * reactive form, which submit sends whole.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import {
  joycityPointsSearchAfsApplyReasonList,
  jdvopQueryCanRefundNumber,
  jdvopQueryGoodsBackType,
  jdvopQueryRefundType,
  orderDetail as readOrder,
  orderSet,
  refundApply,
  type OrderDetail,
  type OrderGoods,
} from '@/backend/operations'
import { toast, whileLoading } from '@/platform/dialogs'
import { usePage, useWaysOn } from '@/platform/pages'
import { getStorage } from '@/platform/storage'
import { fieldText } from '@/session/keptText'
import { store } from '@/session/store'
import { afterSaleReasons, afterSaleTypes, orderTypes } from '@/shop/core/afterSale'
import { tellShop } from '@/shop/tellShop'
import { missingText } from './missing'

interface Option {
  code: number
  name: string
}

/**
 * Type codes for which sendTo gives the return address; for others, or with no type chosen, it is
 * empty.
 */
const SEND_BACK = new Set([1, 2])

/** An after-sale application: of the shop's own goods, or as the supplier of the order wants it. */
export function useApplication() {
  const { goBack } = useWaysOn()
  // Read once at setup, so the kind of order is fixed for the life of the page. A missing value
  // becomes NaN and, like 0, falls back to own.
  const orderType = Number(getStorage('orderType')) || orderTypes.own
  const isVop = orderType === orderTypes.vop
  const isJoycity = orderType === orderTypes.joycity
  const orderDetail = shallowRef<OrderDetail>()
  const afterSaleAddress = ref('')
  const types = shallowRef<Option[]>([])
  const goodsBackTypes = shallowRef<Option[]>([])
  const supplierReasons = shallowRef<{ applyReasonId: number; applyReasonName: string }[]>([])
  const curGoodsMaxNumber = ref(0)
  const pictures = ref<string[]>([])
  const isBusy = ref(false)
  /** From then on the form says which rows are still empty. */
  const isTried = ref(false)
  // The names are those of the request, as submit spreads the whole form into it.
  const form = reactive({
    type: 0 as number | undefined,
    logisticsStatus: 0,
    orderId: '',
    reasonId: '' as number | '',
    reason: '',
    remark: fieldText('refund', usePage()?.query.orderId),
    skuId: undefined as number | undefined,
    skuName: undefined as string | undefined,
    skuNum: undefined as number | undefined,
    goodsBackType: undefined as number | undefined,
    packageDesc: '10',
    queryType: '10',
  })

  // Needs form.orderId and form.type to be set, and has to run again when the type changes.
  async function readReasons() {
    const goodsId = getStorage<string>('afsGoodsId')
    const { type: afsType = '', orderId } = form
    const query = { token: store.token, afsType, orderId, goodsId }
    // Cleared before asking, since the reason chosen for one type may not exist for the next.
    form.reason = ''
    const answer = await answered(joycityPointsSearchAfsApplyReasonList(query))
    // Asked for type 10 while the form now says 20: the answer would put the wrong reasons in the
    // list.
    if (afsType !== form.type) return // another one was chosen meanwhile
    supplierReasons.value = isOk(answer) ? answer.data : []
    if (!isOk(answer)) showRefusal(answer)
  }

  async function load(orderId: string) {
    form.orderId = orderId
    // Runs beside the rest; if it is refused, the address stays empty and the form still works.
    void answered(orderSet()).then((answer) => {
      if (isOk(answer)) afterSaleAddress.value = answer.data.afterSaleAddress ?? ''
    })
    if (isJoycity) {
      const codes = getStorage<number[]>('supportAfsTypeList') || []
      types.value = codes.map((code) => ({ code, name: code === 10 ? '退货' : '换货' }))
      // The first stored code is preselected. With no codes it is undefined, which missingText
      // counts as not filled in.
      form.type = codes[0]
      // For vop neither branch applies: its types stay empty until chooseGoods has asked the
      // supplier.
      void readReasons()
    } else if (!isVop) types.value = afterSaleTypes.map((name, code) => ({ code, name }))
    const answer = await answered(readOrder(store.token, orderId))
    if (isOk(answer)) {
      orderDetail.value = answer.data
      return
    }
    showRefusal(answer)
    // Without the order there is nothing to apply for, so the page closes.
    goBack()
  }

  /** Asks the supplier what can be done about one line. True once it is chosen. */
  async function chooseGoods(goods: OrderGoods): Promise<boolean> {
    const jdOrderId = orderDetail.value?.orderInfo.orderNumberOuter ?? ''
    const query = {
      token: store.token,
      jdOrderId,
      skuId: goods.supplyGoodsId ?? '',
      queryType: 10,
    } as const
    // The three questions go one after another, and a refusal ends the choice before the next is
    // asked.
    const number = await answered(jdvopQueryCanRefundNumber(query))
    if (!isOk(number)) return showRefusal(number)
    // Written as a negation so that NaN is turned away together with 0.
    if (!(Number(number.data) >= 1)) return (toast('当前商品无法申请售后'), false)
    // The same number is both the preset amount and the upper limit: an answer of "3" gives 3 for
    // each.
    form.skuNum = curGoodsMaxNumber.value = Number(number.data)
    const offered = await answered(jdvopQueryRefundType(query))
    if (!isOk(offered)) return showRefusal(offered)
    types.value = offered.data
    // The first offer is preselected; an empty list gives undefined, and missingText then holds
    // the form back.
    form.type = offered.data[0]?.code
    const ways = await answered(jdvopQueryGoodsBackType(query))
    if (!isOk(ways)) return showRefusal(ways)
    goodsBackTypes.value = ways.data
    form.goodsBackType = ways.data[0]?.code
    // Set after all three answers. If a first choice is refused halfway, skuId stays undefined and
    // missingText asks for the goods.
    form.skuId = goods.goodsId
    form.skuName = goods.goodsName
    return true
  }

  async function submit() {
    if (isBusy.value) return
    isTried.value = true
    // The form holds the reason by name, so its id has to be looked up in the supplier's list.
    const known = supplierReasons.value.find((one) => one.applyReasonName === form.reason)
    const missing = missingText({
      ...form,
      orderType,
      isKnownReason: !!known,
      pictures: pictures.value.length,
    })
    // isTried is already set here, so the form marks its empty rows along with this message.
    if (missing) return toast(missing)
    // Stays empty for reasons that don't come from the supplier's list.
    form.reasonId = known?.applyReasonId ?? ''
    // Nothing is awaited between the check at the top and this line, so a second tap finds it set
    // and returns.
    isBusy.value = true
    const { type = 0 } = form
    // The pictures go as one text: a.png and b.png become "a.png,b.png", and none gives "". The
    // type default merely satisfies the compiler, since missingText has turned undefined away.
    const sent = { ...form, type, token: store.token, amount: 0, pic: pictures.value.join() }
    const answer = await whileLoading(answered(refundApply(sent)))
    isBusy.value = false
    if (!isOk(answer)) return showRefusal(answer)
    // Emptied after success; a refusal returns earlier and keeps the remark for another try.
    form.remark = ''
    toast('提交成功，请耐心等待客服处理', { icon: 'success' })
    // Not awaited, so the way back doesn't depend on the shop being told.
    void tellShop('有用户发起了退货申请，请及时去后台处理')
    goBack()
  }

  return {
    isVop,
    isJoycity,
    orderDetail,
    types,
    goodsBackTypes,
    curGoodsMaxNumber,
    pictures,
    isBusy,
    isTried,
    form,
    reasons: computed(() =>
      isJoycity ? supplierReasons.value.map((one) => one.applyReasonName) : afterSaleReasons,
    ),
    /** Where the goods go back to, when they do. */
    sendTo: computed(() => (SEND_BACK.has(form.type ?? 0) ? afterSaleAddress.value : '')),
    load,
    chooseGoods,
    readReasons,
    submit,
  }
}
