/** After-sale types of the shop's own goods; their place in the list is what is stored. */
export const afterSaleTypes = ['仅退款', '退款退货', '换货']
/** The one of them after which the goods are sent once more. */
export const EXCHANGE = 2

/** Why goods are given back, for all that no supplier has reasons of its own for. */
export const afterSaleReasons = [
  '不喜欢/不想要',
  '空包裹',
  '未按约定时间发货',
  '快递/物流一直未送达',
  '货物破损已拒签',
  '退运费',
  '规格尺寸与商品页面描述不符',
  '功能/效果不符',
  '质量问题',
  '少件/漏发',
  '包装/商品破损',
  '发票问题',
]

export const packageStates = [
  { code: '0', name: '无包装' },
  { code: '10', name: '包装完整' },
  { code: '20', name: '包装破损' },
]

/** Supply channels: what an order of theirs is marked with, and what a line of it is. */
export const orderTypes = { own: 0, vop: 3, joycity: 5 } as const
