import type { Goods, GoodsAddition, GoodsDetail } from '@/backend/operations'
import type { SkuChoice } from './skuChoice'

/** One line of what is being bought, as a goods page hands it to the order page. */
export interface BuyLine {
  /** The shop's number of the goods, or the supplier's. */
  goodsId: number | string
  /** The shop's own number, by which the person who shared the goods is remembered. */
  shopGoodsId: number
  goodsName: string
  number: number
  pic: string
  price: number
  score: number
  sku: { optionId: number; optionValueId: number; optionName: string; optionValueName: string }[]
  additions: { id: number; pid: number; name: string; pname: string }[]
  /** 0 the shop's own goods, 1 and 2 those of suppliers. */
  goodsType: 0 | 1 | 2
  kjid: string
  /** 0: nothing is delivered. */
  logisticsId: number
  unit?: string
}

/** Suppliers know their goods by numbers of their own. */
function supplyOf({
  id,
  supplyType,
  yyId,
  yyIdStr,
}: Goods): Pick<BuyLine, 'goodsId' | 'goodsType'> {
  if (supplyType === 'vop_jd') return { goodsId: yyId, goodsType: 1 }
  if (supplyType === 'jdJoycityPoints') return { goodsId: yyIdStr, goodsType: 2 }
  return { goodsId: id, goodsType: 0 }
}

export function lineOf(
  { basicInfo, properties = [] }: GoodsDetail,
  additions: GoodsAddition[],
  choice: SkuChoice,
  bought: { number: number; price: number; score: number; kjid: string },
): BuyLine {
  const { id, name, pic, logisticsId, unit } = basicInfo
  const sku = properties.flatMap(({ id: optionId, name: optionName, childsCurGoods }) => {
    const value = childsCurGoods.find((one) => one.id === choice.values[optionId])
    if (!value) return []
    return [{ optionId, optionValueId: value.id, optionName, optionValueName: value.name }]
  })
  const addOns = additions.flatMap(({ name: pname, items }) =>
    items
      .filter((item) => choice.addOns.includes(item.id))
      .map((item) => ({ id: item.id, pid: item.pid, name: item.name, pname })),
  )
  return {
    ...supplyOf(basicInfo),
    ...bought,
    shopGoodsId: id,
    goodsName: name,
    pic,
    logisticsId,
    unit,
    sku,
    additions: addOns,
  }
}

/** A line as orders show it. */
export const shownLine = ({ pic, goodsName, price, score, number, sku, additions }: BuyLine) => ({
  pic,
  goodsName,
  property: [
    ...sku.map(({ optionName, optionValueName }) => `${optionName}:${optionValueName}/`),
    ...additions.map(({ pname, name }) => `${pname}:${name}/`),
  ].join(''),
  amountSingle: price,
  score,
  number,
})

const YEAR = '年'

/** Yuan and points of one sum: "¥8 + 600积分". */
export const amountText = (yuan: number, points: number) =>
  [(yuan || !points) && `¥${yuan}`, points && `${points}积分`].filter(Boolean).join(' + ')

/** What the lines come to before the shop has priced them, and what holds for the whole order. */
export function totalsOf(lines: BuyLine[]) {
  const sum = (value: (line: BuyLine) => number) =>
    lines.reduce((all, line) => all + value(line), 0)
  const last = lines.at(-1)
  const goodsNumber = sum(({ number }) => number)
  const isByYear = last?.unit === YEAR
  return {
    goodsNumber,
    goodsPrice: sum(({ price, number }) => Math.round(price * 100) * number) / 100,
    goodsScore: sum(({ score, number }) => score * number),
    goodsType: last?.goodsType ?? 0,
    kjid: lines.findLast((line) => line.kjid)?.kjid ?? '',
    showAddress: lines.some(({ logisticsId }) => logisticsId !== 0),
    remark: isByYear ? `${goodsNumber}years` : '',
    text: isByYear ? `共 ${goodsNumber} ${YEAR}期限， 合计:` : `共 ${goodsNumber} 件商品 合计:`,
  }
}

/** The lines as the shop takes them. */
export const goodsJson = (lines: BuyLine[], inviterOf: (goodsId: number) => string): string =>
  JSON.stringify(
    lines.map(({ goodsId, shopGoodsId, number, sku, additions }) => ({
      goodsId,
      inviter_id: inviterOf(shopGoodsId),
      number,
      propertyChildIds: sku.map((one) => `,${one.optionId}:${one.optionValueId}`).join(''),
      goodsAdditionList: additions.map(({ pid, id }) => ({ pid, id })),
    })),
  )
