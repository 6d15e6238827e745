import { shopAccountUid } from '@/settings/settings'
import { sendNotice } from '@/social/notices'

/** Tells the shop what happened: its notice opens the orders to ship. Never rejects. */
export const tellShop = (text: string) => sendNotice(shopAccountUid, 'shop', text)
