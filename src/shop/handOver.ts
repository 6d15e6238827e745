import { getStorage, setStorage, windowStore } from '@/platform/storage'
import { uuid } from '@/text/ids'
import type { BuyLine } from './lines'

interface Purchase {
  goodsList: BuyLine[]
  goodsName: string
  orderKey: string
  isOrdered: boolean
}

/** Another window may be buying something else: each has its own copy. */
const OWN = 'purchase'
const own = () => JSON.parse(windowStore.getItem(OWN) ?? '{}') as Partial<Purchase>

function keep(purchase: Partial<Purchase>) {
  for (const [name, value] of Object.entries(purchase)) setStorage(name, value)
  windowStore.setItem(OWN, JSON.stringify({ ...own(), ...purchase }))
}

/** What a goods page leaves for the order page. */
export const handOver = (goodsList: BuyLine[], goodsName: string) =>
  keep({ goodsList, goodsName, orderKey: uuid(16), isOrdered: false })

/**
 * What is being bought. Its key makes the order one and the same, however often it is sent, also when
 * the page was loaded again.
 */
export function readHandOver() {
  const { goodsList, goodsName, orderKey, isOrdered } = own()
  return {
    lines: goodsList ?? (getStorage<BuyLine[]>('goodsList') || []),
    goodsName: goodsName ?? getStorage<string>('goodsName'),
    pageKey: orderKey ?? getStorage<string>('orderKey'),
    isOrdered: isOrdered ?? getStorage<boolean>('isOrdered'),
  }
}

/** The order is made: who comes to its page again, after signing in for instance, finds it among theirs. */
export const markOrdered = () => keep({ isOrdered: true })
