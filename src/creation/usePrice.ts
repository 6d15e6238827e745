import { computed, shallowRef } from 'vue'
import { readPageText } from '@/backend/pageText'
import { creationPrices, priceLines, type JobKind } from '@/settings/creation'
import { readFeeLines } from '@/text/feeLines'

/** What one unit of a kind costs, in points, and the goods item that pays for it. */
export interface Price {
  points: number
  goodsId: string
}

export function priceOf(list: string, kind: JobKind): Price | undefined {
  const line = readFeeLines(list)[priceLines[kind] ?? -1]
  const points = Number.parseInt(line?.fee ?? '', 10)
  return line?.id && points >= 0 ? { points, goodsId: line.id.trim() } : undefined
}

/** The price as the page shows it; `read` asks for the newest and gives it. */
export function usePrice(kind: JobKind) {
  const price = shallowRef<Price>()
  async function read() {
    const list = await readPageText(creationPrices).catch(() => '')
    price.value = priceOf(list, kind)
    return price.value
  }
  void read()
  return { read, points: computed(() => price.value?.points) }
}
