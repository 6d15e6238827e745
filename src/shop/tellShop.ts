import { store } from '@/session/store'
import { shopAccountUid } from '@/settings/settings'
import { sendNotice } from '@/social/notices'

/** Tells the shop what happened: its notice opens the orders to ship. Never rejects. */
export const tellShop = (text: string) => sendNotice(shopAccountUid, 'shop', text)

export const tellPurchase = (goodsName: string) =>
  tellShop(`${store.user.username.base.nick} 购买了商品【${goodsName}】`)
