import { orderTypes } from '@/shop/core/afterSale'

/** What the form has to say before it is sent. */
export interface Filled {
  orderType: number
  type: number | undefined
  reason: string
  /** The supplier knows a reason of that name. */
  isKnownReason: boolean
  remark: string
  pictures: number
  skuId: unknown
  goodsBackType: unknown
}

/** The first thing that is missing, in words; "" when nothing is. */
export function missingText(form: Filled): string {
  const { orderType, reason, goodsBackType, type } = form
  if (orderType === orderTypes.joycity) {
    if (!form.isKnownReason) return '请选择售后原因'
    if (!form.remark.trim()) return '备注信息不能为空'
    if (!form.pictures) return '请拍照并上传照片'
  }
  if (orderType === orderTypes.vop && !form.skuId) return '请选择售后商品'
  const isOpen = type === undefined || !reason
  const lacksWay = orderType === orderTypes.vop && goodsBackType === undefined
  return isOpen || lacksWay ? '表单请填写完整' : ''
}
