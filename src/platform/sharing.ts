import { copyText } from './clipboard'
import { showLink, toast } from './dialogs'

export interface ShareContent {
  title: string
  text?: string
  url: string
}

/** The phone's own share panel. "none" means that it has none: offer the link and its QR code. */
async function sharePhone(content: ShareContent): Promise<'shared' | 'cancelled' | 'none'> {
  if (!navigator.share) return 'none'
  try {
    await navigator.share(content)
    return 'shared'
  } catch (error) {
    return (error as Error).name === 'AbortError' ? 'cancelled' : 'none'
  }
}

/** Shares a picture itself where the phone can, else a link to it. */
export async function sharePicture(title: string, url: string): Promise<void> {
  const picture = await fetch(url)
    .then((answer) => (answer.ok ? answer.blob() : undefined))
    .catch(() => undefined)
  const name = `${title}.${url.split('.').pop()}`
  const files = picture ? [new File([picture], name, { type: picture.type })] : []
  if (!navigator.canShare?.({ files })) return shareLink({ title, url })
  try {
    await navigator.share({ files })
  } catch (error) {
    // Whoever closes the phone's panel has seen it; where the picture took too long it never opened.
    if ((error as Error).name !== 'AbortError') await shareLink({ title, url })
  }
}

export interface QrOptions {
  width?: number
  margin?: number
  dark?: string
  light?: string
}

/** A QR code as a picture address. */
export async function qrPicture(text: string, options: QrOptions = {}): Promise<string> {
  const { width = 480, margin = 2, dark = '#000000', light = '#ffffff' } = options
  const { toDataURL } = await import('qrcode')
  return toDataURL(text, { errorCorrectionLevel: 'Q', width, margin, color: { dark, light } })
}

/** Shares a link through the phone, or else shows it to copy and to scan. */
export async function shareLink(content: ShareContent): Promise<void> {
  if ((await sharePhone(content)) !== 'none') return
  const picture = await qrPicture(content.url)
  try {
    await showLink({ title: content.title || '分享', url: content.url, picture })
  } catch {
    return
  }
  const text = content.title ? `${content.title} ${content.url}` : content.url
  toast((await copyText(text)) ? '链接已复制' : '复制失败，请长按链接复制')
}
