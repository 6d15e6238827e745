/** What the server and all pages know of an order's way from "to be paid" to its end. */
export const orderStatus = {
  closed: -1,
  unpaid: 0,
  toShip: 1,
  shipped: 2,
  received: 3,
  done: 4,
} as const

export const statusTexts: Record<number, string> = {
  [-1]: '已关闭',
  0: '待付款',
  1: '待发货',
  2: '待收货',
  3: '已收货',
  4: '已完成',
}
export const refundedText = '已退款'

/** What of an order decides about its next step. */
export interface OrderFacts {
  status: number
  isEnd?: boolean
  /** 1 while an after-sale case waits for the shop. */
  refundStatus: number
}

interface Step {
  by: 'buyer' | 'seller'
  from: readonly number[]
  /** Where the order stands afterwards; without it the order stays where it is. */
  to?: number
  /** Whether a case must be open, or must not; without it that doesn't matter. */
  openCase?: boolean
}

const paid = [orderStatus.toShip, orderStatus.shipped, orderStatus.received]

/** Everything that can be done to an order: who may do it, when, and where it leads. */
const steps = {
  pay: { by: 'buyer', from: [orderStatus.unpaid] },
  close: { by: 'buyer', from: [orderStatus.unpaid], to: orderStatus.closed },
  delete: { by: 'buyer', from: [orderStatus.closed] },
  confirm: { by: 'buyer', from: [orderStatus.shipped], to: orderStatus.received },
  apply: { by: 'buyer', from: paid, openCase: false },
  withdraw: { by: 'buyer', from: paid, openCase: true },
  ship: { by: 'seller', from: [orderStatus.toShip], to: orderStatus.shipped, openCase: false },
  refund: { by: 'seller', from: paid, to: orderStatus.done, openCase: true },
  exchange: { by: 'seller', from: paid, to: orderStatus.toShip, openCase: true },
  refuse: { by: 'seller', from: paid, openCase: true },
} satisfies Record<string, Step>

export type OrderStep = keyof typeof steps
export const orderSteps: Record<OrderStep, Step> = steps

/** Whether this can be done to the order now. */
export function allows(order: OrderFacts, name: OrderStep): boolean {
  const step = orderSteps[name]
  const hasCase = order.refundStatus === 1
  return (
    !order.isEnd &&
    step.from.includes(order.status) &&
    (step.openCase === undefined || step.openCase === hasCase)
  )
}
