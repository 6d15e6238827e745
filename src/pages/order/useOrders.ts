/*
 * Loads the orders of the current tab, goods by goods, and runs the actions offered on them.
 * Changing the tab restarts the list, and each loading also refreshes the counts on the tabs.
 * Closing, deleting and withdrawing a refund share one path: confirm, call, report, reload. Paying
 * has its own, because it may go through a code shown on the page.
 */
import { reactive, ref, watch } from 'vue'
import { answered, dataOf, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import {
  orderClose,
  orderDelete,
  orderList,
  orderStatisticsv2,
  refundApplyCancel,
} from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { $showModal, toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import { ordersByGoods, type OrderWithGoods } from '@/shop/ordersByGoods'
import { followedGoods } from '@/shop/shopGoods'
import { usePayment } from '@/shop/usePayment'

const WAITING = 1

/** The person's orders by state, and what can be done to them from the list. */
export function useOrders() {
  const { code, pay } = usePayment()
  // The order matters: count() writes to positions 1 to 3, and current is an index into this list.
  const tabs = reactive([
    { name: '全部', query: { statusBatch: '0,1,2,3,4' }, count: 0 },
    { name: '待付款', query: { status: 0 }, count: 0 },
    { name: '待发货', query: { status: 1 }, count: 0 },
    { name: '待收货', query: { status: 2 }, count: 0 },
    { name: '已收货', query: { status: 3 }, count: 0 },
  ])
  const current = ref(0)
  const list = useAnswer(async () => {
    // Not awaited, so slow or refused counts don't hold up the orders.
    void count()
    const state = tabs[current.value]!.query
    return ordersByGoods(await followedGoods(), async (goodsId): Promise<OrderWithGoods[]> => {
      const asked = orderList({ token: store.token, goodsId, ...state })
      const found = await dataOf(asked, { orderList: [], goodsMap: {} })
      // goodsMap is keyed by order id. An order without an entry gets an empty list, and payOrder
      // then sends an empty name.
      return found.orderList.map((one) => ({ ...one, goodsList: found.goodsMap[one.id] ?? [] }))
    })
  })

  async function count() {
    const answer = await answered(orderStatisticsv2({ token: store.token }))
    // A refusal leaves the former numbers on the tabs.
    if (!isOk(answer)) return
    const { count_id_no_pay, count_id_no_transfer, count_id_no_confirm } = answer.data
    tabs[1]!.count = count_id_no_pay
    tabs[2]!.count = count_id_no_transfer
    tabs[3]!.count = count_id_no_confirm
  }

  function change(tab: number) {
    // Set before the restart, since the loader reads current when it runs.
    current.value = tab
    return list.restart()
  }

  /** Asks first; then does it and shows what has become of the list. */
  async function act(content: string, done: string, call: () => Promise<ApiResponse>) {
    // If the dialog rejects, act ends here and the call isn't made.
    await $showModal({ title: '提示', content })
    const answer = await answered(call())
    if (isOk(answer)) toast(done)
    else showRefusal(answer)
    await list.load() // what was refused may have been done before
  }

  async function payOrder(order: OrderWithGoods) {
    let isByCode = false
    // A change of code while pay is running marks a payment by code. The watch stops once pay has
    // returned, so later changes don't count.
    const stopLooking = watch(code, () => (isByCode = true))
    const payment = await pay(order, { payName: order.goodsList[0]?.goodsName ?? '' })
    stopLooking()
    if (payment === 'paid') toast('支付成功', { icon: 'success' })
    // Whatever came of it, the list says what holds now. Who paid elsewhere finds the order where it was.
    await (payment === 'paid' && !isByCode ? change(WAITING) : list.load())
  }

  return {
    ...list,
    code,
    tabs,
    current,
    change,
    pay: payOrder,
    close: ({ id }: OrderWithGoods) =>
      act('确定要取消该订单吗?', '已取消', () => orderClose(store.token, id)),
    remove: ({ id }: OrderWithGoods) =>
      act('确定要删除该订单吗？删除后无法恢复！', '删除成功', () => orderDelete(store.token, id)),
    refundCancel: ({ id }: OrderWithGoods) =>
      act('确定要撤销售后吗', '已撤销', () => refundApplyCancel(store.token, id)),
  }
}
