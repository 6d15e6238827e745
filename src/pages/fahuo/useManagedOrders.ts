import { ref, shallowRef } from 'vue'
import * as admin from '@/backend/admin'
import { answered, isNone, isOk, silence } from '@/backend/answers'
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { saveFile } from '@/platform/media'
import { openPage } from '@/platform/pages'
import { adminLogin } from '@/session/adminSession'
import { shopGoods } from '@/shop/shopGoods'
import { ordersWorkbook } from './exportOrders'

const GOODS = 1000
/** All orders whose after-sale case is open. */
const PENDING = 42

export const tabs = [{ name: '待发货' }, { name: '待退款' }]

/** Lets the shop's staff in, anew for each page; "" for everybody else. */
export const adminToken = async () => (await adminLogin('orders'))?.xtoken ?? ''

/** The orders that the shop has to do something about. */
export function useManagedOrders() {
  const current = ref(0)
  const orders = shallowRef<admin.ManagedOrder[]>([])
  const doneshow = ref(false)
  const problem = ref('')
  const xtoken = ref('')
  /** Only the shop's own people see its orders. */
  const mayManage = ref(true)
  let asked = 0

  /** What waits for shipment; with an open case it waits for the shop's word instead. */
  async function toShip() {
    const page = { page: 1, pageSize: GOODS }
    const goods = await shopGoods((categoryIdSel) =>
      admin.goodsList(xtoken.value, { categoryIdSel, ...page }),
    )
    const goodsId = goods
      .filter(({ numberOrders }) => numberOrders > 0)
      .map(({ id }) => id)
      .join()
    return goodsId ? admin.orderList(xtoken.value, { goodsId, status: 1 }) : undefined
  }

  /** What a slower tab still answers belongs to nobody. */
  async function select(index = current.value) {
    const own = ++asked
    current.value = index
    doneshow.value = false
    problem.value = ''
    orders.value = []
    if (!xtoken.value) xtoken.value = await adminToken()
    if (own !== asked) return
    mayManage.value = !!xtoken.value
    doneshow.value = !mayManage.value
    if (!mayManage.value) return
    const call = index ? admin.orderList(xtoken.value, { refundStatus: PENDING }) : toShip()
    const answer = await call.catch(() => silence)
    if (own !== asked) return
    if (answer && !isOk(answer) && !isNone(answer)) return void (problem.value = answer.msg)
    const rows = answer && isOk(answer) ? answer.data.result : []
    orders.value = rows
      .filter(({ refundStatus }) => index === 1 || refundStatus === 0)
      .sort((a, b) => (a.dateAdd < b.dateAdd ? 1 : -1))
    doneshow.value = true
  }

  /** Opens an order; the list shows from then on that somebody has looked at it. */
  async function open(order: admin.ManagedOrder) {
    await answered(admin.orderRemark(xtoken.value, { id: order.id, remarkAdmin: 'ok' }))
    orders.value = orders.value.map((one) => (one === order ? { ...one, remarkAdmin: 'ok' } : one))
    openPage('pages/fahuo/detail', { id: order.id })
  }

  async function exportAll() {
    showLoading('导出中...')
    const details: admin.AdminOrderDetail[] = []
    for (const { id, orderNumber } of orders.value) {
      const answer = await answered(admin.orderDetail(id, xtoken.value))
      if (!isOk(answer)) return toast(`订单 ${orderNumber} 读取失败，没有导出`)
      details.push(answer.data)
    }
    try {
      saveFile(await ordersWorkbook(details), '待发货记录.xlsx')
      hideLoading()
    } catch {
      toast('导出失败')
    }
  }

  return { current, orders, doneshow, problem, mayManage, select, open, exportAll }
}
