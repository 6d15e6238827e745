import { ref } from 'vue'
import * as admin from '@/backend/admin'
import { answered, isOk, rowsOf } from '@/backend/answers'
import { useAnswer } from '@/backend/useAnswer'
import { hideLoading, showLoading, toast, whileHere } from '@/platform/dialogs'
import { saveFile } from '@/platform/media'
import { openPage } from '@/platform/pages'
import { adminSession } from '@/session/adminSession'
import { ordersByGoods } from '@/shop/ordersByGoods'
import { shopGoods } from '@/shop/shopGoods'
import { ordersWorkbook } from './exportOrders'

const GOODS = 1000
/** All orders whose after-sale case is open. */
const PENDING = 42

export const tabs = [{ name: '待发货' }, { name: '待退款' }]

/** The orders that the shop has to do something about. */
export function useManagedOrders() {
  const current = ref(0)
  let xtoken = ''

  /** What waits for shipment; with an open case it waits for the shop's word instead. */
  async function toShip() {
    const page = { page: 1, pageSize: GOODS }
    const goods = await shopGoods((categoryIdSel) =>
      admin.goodsList(xtoken, { categoryIdSel, ...page }),
    )
    const sold = goods.filter(({ numberOrders }) => numberOrders > 0)
    const rows = await ordersByGoods(sold, (goodsId) =>
      rowsOf(admin.orderList(xtoken, { goodsId, status: 1 })),
    )
    return rows.filter(({ refundStatus }) => refundStatus === 0)
  }

  const list = useAnswer(async () => {
    // A page may stay open for longer than the last one was good for.
    xtoken = (await adminSession('orders')).xtoken
    const rows = current.value
      ? await rowsOf(admin.orderList(xtoken, { refundStatus: PENDING }))
      : await toShip()
    return rows.sort((a, b) => (a.dateAdd < b.dateAdd ? 1 : -1))
  })
  const { value: orders } = list

  function select(tab: number) {
    current.value = tab
    return list.restart()
  }

  /** Opens an order; the list shows from then on that somebody has looked at it. */
  async function open(order: admin.ManagedOrder) {
    await whileHere(() => answered(admin.orderRemark(xtoken, { id: order.id, remarkAdmin: 'ok' })))
    orders.value = orders.value?.map((one) => (one === order ? { ...one, remarkAdmin: 'ok' } : one))
    openPage('pages/fahuo/detail', { id: order.id })
  }

  async function exportAll() {
    showLoading('导出中...')
    const details: admin.AdminOrderDetail[] = []
    for (const { id, orderNumber } of orders.value ?? []) {
      const answer = await answered(admin.orderDetail(id, xtoken))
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

  return { ...list, current, select, open, exportAll }
}
