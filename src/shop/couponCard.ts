const HALF = 8

/** The number and the code of a printed card; nothing for a text of another length. */
export const readCard = (text: string) =>
  text.length === 2 * HALF ? { number: text.slice(0, HALF), pwd: text.slice(HALF) } : undefined

interface Coupon {
  name: string
  money: number
  /** 1: a percentage. */
  moneyType: number
  moneyHreshold?: number
}

/** A coupon as the order page offers it. */
export const couponLabel = ({ name, money, moneyType, moneyHreshold }: Coupon): string => {
  const from = moneyHreshold ? `，满${moneyHreshold}元可用）` : '）'
  return `${name} （面值${money}${moneyType === 1 ? '%' : '元'}${from}`
}
