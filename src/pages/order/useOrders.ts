import { reactive, ref, shallowRef } from 'vue'
import { answered, isNone, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import {
  orderClose,
  orderDelete,
  orderList,
  orderStatisticsv2,
  refundApplyCancel,
} from '@/backend/operations'
import { $showModal, toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import { ordersByGoods, type OrderWithGoods } from '@/shop/ordersByGoods'
import { followedGoods } from '@/shop/shopGoods'
import { usePayment } from '@/shop/usePayment'

const WAITING = 1

/** The person's orders by state, and what can be done to them from the list. */
export function useOrders() {
  const { code, pay } = usePayment()
  const tabs = reactive([
    { name: '全部', query: { statusBatch: '0,1,2,3,4' }, count: 0 },
    { name: '待付款', query: { status: 0 }, count: 0 },
    { name: '待发货', query: { status: 1 }, count: 0 },
    { name: '待收货', query: { status: 2 }, count: 0 },
    { name: '已收货', query: { status: 3 }, count: 0 },
  ])
  const current = ref(0)
  const orders = shallowRef<OrderWithGoods[]>([])
  const doneload = ref(false)
  const problem = ref('')
  let asked = 0

  async function count() {
    const answer = await answered(orderStatisticsv2({ token: store.token }))
    if (!isOk(answer)) return
    const { count_id_no_pay, count_id_no_transfer, count_id_no_confirm } = answer.data
    tabs[1]!.count = count_id_no_pay
    tabs[2]!.count = count_id_no_transfer
    tabs[3]!.count = count_id_no_confirm
  }

  /** Shows a tab. What a slower tab still answers belongs to nobody. */
  async function change(index = current.value, keepShown = false) {
    const own = ++asked
    current.value = index
    problem.value = ''
    if (!keepShown) {
      doneload.value = false
      orders.value = []
    }
    void count()
    const goods = await followedGoods()
    const goodsId = goods.map(({ id }) => id).join()
    const form = { token: store.token, goodsId, ...tabs[index]!.query }
    const answer = goodsId ? await answered(orderList(form)) : undefined
    if (own !== asked) return
    if (answer && !isOk(answer) && !isNone(answer)) return void (problem.value = answer.msg)
    orders.value =
      answer && isOk(answer)
        ? ordersByGoods(goods, answer.data.orderList, answer.data.goodsMap)
        : []
    doneload.value = true
  }

  /** Asks first; then does it and shows what has become of the list. */
  async function act(content: string, done: string, call: () => Promise<ApiResponse>) {
    await $showModal({ title: '提示', content })
    const answer = await answered(call())
    if (!isOk(answer)) return showRefusal(answer)
    toast(done)
    await change(current.value, true)
  }

  async function payOrder(order: OrderWithGoods) {
    const payment = await pay(order, order.goodsList[0]?.goodsName ?? '')
    if (payment === 'paid') toast('支付成功', { icon: 'success' })
    // Whatever came of it, the list says what holds now.
    await change(payment === 'paid' ? WAITING : current.value, true)
  }

  return {
    code,
    tabs,
    current,
    orders,
    doneload,
    problem,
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
