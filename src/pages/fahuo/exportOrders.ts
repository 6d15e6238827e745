import type { AdminOrderDetail } from '@/backend/admin'
import { placeCells } from '@/documents/exportWorkbook'
import type { SpreadsheetRow } from '@/documents/sheetRows'

const columns = [
  ['订单号', 220],
  ['商品名称', 150],
  ['计费', 80],
  ['数量', 80],
  ['联系人', 150],
  ['手机号', 150],
  ['地址', 800],
] as const

/** About so many px are one sign wide. */
const SIGN = 7.5

function orderRow({
  order,
  goodsList,
  apiExtOrderLogistics: to,
}: AdminOrderDetail): SpreadsheetRow {
  const { provinceStr = '', cityStr = '', areaStr = '', address = '' } = to
  const values = [
    // Programs that read the file again take it for a text, too.
    `'${order.orderNumber}`,
    goodsList[0]?.goodsName,
    order.amountReal,
    order.goodsNumber,
    to.linkMan,
    to.mobile,
    provinceStr + cityStr + areaStr + address,
  ]
  return values.map((value) => ({ text: String(value ?? ''), style: 'body' }))
}

export const orderRows = (orders: AdminOrderDetail[]): SpreadsheetRow[] => [
  columns.map(([text]) => ({ text, style: 'head' })),
  ...orders.map(orderRow),
]

/** The orders to ship as a workbook. */
export async function ordersWorkbook(orders: AdminOrderDetail[]): Promise<Blob> {
  const { default: writeExcelFile } = await import('write-excel-file/universal')
  const widths = columns.map(([, width]) => ({ width: width / SIGN }))
  return writeExcelFile(placeCells(orderRows(orders)), {
    sheet: 'sheet1',
    columns: widths,
  }).toBlob()
}
