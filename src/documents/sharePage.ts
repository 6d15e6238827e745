import { showIconPanel } from '@/platform/dialogs'
import { shareLink as sharePhoneLink } from '@/platform/sharing'
import { shareLink } from './shareLink'

const ways = [
  { img: '/static/sharemenu/wechatfriend.png', text: '分享到微信' },
  { img: '/static/sharemenu/wechatmoments.png', text: '分享到朋友圈' },
]

/** Lets the person choose how to share a page; `groupKey` lets its readers into the organisation. */
export async function sharePage(page: { title: string; address: string; groupKey?: string }) {
  const chosen = await showIconPanel(ways).catch(() => undefined)
  if (chosen === undefined) return
  // A web page can't hand a link to WeChat itself: the phone's share panel or a QR code can.
  await sharePhoneLink({ title: page.title, url: shareLink(page.address, page.groupKey) })
}
