import { getStorage, setStorage } from '@/platform/storage'
import { uuid } from '@/text/ids'
import type { BuyLine } from './lines'

/** What a goods page leaves for the order page. */
export function handOver(goodsList: BuyLine[], goodsName: string) {
  setStorage('goodsList', goodsList)
  setStorage('goodsName', goodsName)
  setStorage('orderKey', uuid(16))
  setStorage('isOrdered', false)
}

/**
 * What is being bought. Its key makes the order one and the same, however often it is sent, also when
 * the page was loaded again.
 */
export const readHandOver = () => ({
  lines: getStorage<BuyLine[]>('goodsList') || [],
  goodsName: getStorage<string>('goodsName'),
  pageKey: getStorage<string>('orderKey'),
  isOrdered: getStorage<boolean>('isOrdered'),
})

/** The order is made: who comes to its page again, after signing in for instance, finds it among theirs. */
export const markOrdered = () => setStorage('isOrdered', true)
