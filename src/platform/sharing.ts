import { Cancelled } from './dialogs'

export interface ShareContent {
  title: string
  text?: string
  url: string
}

/** The phone's own share panel. "none" means that it has none: offer the link and its QR code. */
export async function sharePhone(content: ShareContent): Promise<'shared' | 'cancelled' | 'none'> {
  if (!navigator.share) return 'none'
  try {
    await navigator.share(content)
    return 'shared'
  } catch (error) {
    return (error as Error).name === 'AbortError' || error instanceof Cancelled
      ? 'cancelled'
      : 'none'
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
