import { readPageText } from '@/backend/pageText'
import { readFeeLines } from '@/text/feeLines'

const TIP_GOODS = 8

/** Amounts with goods of their own, in the order of their lines; the line after them takes any other. */
export const tipAmounts = [1, 5, 10]

/** The amount that was typed, in yuan and whole cents; undefined for anything that can't be paid. */
export function readAmount(typed: string): number | undefined {
  const text = typed.trim().replace(/元$/, '')
  if (!/^\d*\.?\d*$/.test(text)) return undefined
  const yuan = Math.round(Number(text) * 100) / 100
  return yuan >= 0.01 && yuan <= 10_000 ? yuan : undefined
}

/** What is ordered for a tip: one of the goods with that price, or as many as yuan. */
export function tipLine(page: string, yuan: number, author: string) {
  const place = tipAmounts.indexOf(yuan)
  // The second field of a line is its goods.
  const line = readFeeLines(page)[place < 0 ? tipAmounts.length : place]
  return line?.fee && { goodsId: line.fee, number: place < 0 ? yuan : 1, inviter_id: author }
}

export const readTipPage = () => readPageText(TIP_GOODS)
