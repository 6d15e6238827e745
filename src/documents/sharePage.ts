import { showIconPanel } from '@/platform/dialogs'
import { shareLink as sharePhoneLink } from '@/platform/sharing'
import { spokenTitle } from '@/text/html'
import { shareLink } from './shareLink'

const ways = [
  { img: '/static/sharemenu/wechatfriend.png', text: '分享到微信' },
  { img: '/static/sharemenu/wechatmoments.png', text: '分享到朋友圈' },
]

interface SharedPage {
  title: string
  address: string
  /** Lets its readers into the organisation. */
  groupKey?: Promise<string>
}

/** Lets the person choose how to share a page. */
export async function sharePage(page: SharedPage) {
  const chosen = await showIconPanel(ways).catch(() => undefined)
  if (chosen === undefined) return
  // A web page can't hand a link to WeChat itself: the phone's share panel or a QR code can.
  const url = shareLink(page.address, await page.groupKey)
  await sharePhoneLink({ title: spokenTitle(page.title), url })
}
