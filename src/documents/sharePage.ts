import { isOk, isUndecided, showRefusal } from '@/backend/answers'
import type { Article, Id } from '@/backend/operations'
import { showIconPanel, whileHere } from '@/platform/dialogs'
import { shareLink as sharePhoneLink } from '@/platform/sharing'
import { parseAudio } from '@/records/audioLink'
import { linkKeyOf } from '@/session/organisation'
import { spokenTitle } from '@/text/html'
import { shareLink } from './shareLink'

const ways = [
  { img: '/static/sharemenu/wechatfriend.png', text: '分享到微信' },
  { img: '/static/sharemenu/wechatmoments.png', text: '分享到朋友圈' },
]

const square = { img: '/static/tool/board.svg', text: '分享到广场' }

export type SharedDocument = Pick<Article, 'id' | 'organizeId' | 'organizeEditable' | 'audio'>

interface SharedPage {
  title: string
  address: string
  /** The document that the link opens, or what kind of copy: one that is only read. */
  document?: SharedDocument | 'copy' | 'album copy'
  /** Leads to where the page shows its document on the square. */
  toSquare?: () => void
}

/** What the link of a document lets others do. */
function allowed(document: SharedPage['document']): string | undefined {
  if (!document) return undefined
  if (document === 'album copy')
    return '收到链接的人能查看这份专辑的目录；设为公开，里面的文档才能打开'
  if (document !== 'copy') {
    if (parseAudio(document.audio).kind === 'album')
      return '收到链接的人能查看这份专辑，以及里面公开的文档'
    if (document.organizeId && document.organizeEditable)
      return '收到链接的人能打开并修改这份文档，以及里面公开的文档'
  }
  return '收到链接的人能查看这份文档'
}

/**
 * The web link that opens a document to others. Undefined when nobody answered, which was told: without its
 * key the link would open nothing.
 */
export async function documentLink(
  address: string,
  document: { id: Id; organizeId: Id },
): Promise<string | undefined> {
  const key = await linkKeyOf(document)
  if (isUndecided(key)) return void showRefusal(key)
  // What everybody can read needs no key, and its readers get none.
  return shareLink(address, isOk(key) ? key.data : '')
}

/** Lets the person choose how to share a page. */
export async function sharePage({ title, address, document, toSquare }: SharedPage) {
  const offered = toSquare ? [...ways, square] : ways
  const chosen = await showIconPanel(offered, allowed(document)).catch(() => undefined)
  if (chosen === undefined) return
  if (offered[chosen] === square) return toSquare!()
  const url =
    typeof document === 'object'
      ? await whileHere(() => documentLink(address, document))
      : shareLink(address)
  // A web page can't hand a link to WeChat itself: the phone's share panel or a QR code can.
  if (url) await sharePhoneLink({ title: spokenTitle(title), url })
}
