import DOMPurify from 'dompurify'
import { pictureAddress, videoPlayerHost } from '@/settings/settings'

const TAGS =
  'a abbr audio b blockquote br caption code col colgroup dd del details div dl dt em figcaption figure font h1 h2 h3 h4 h5 h6 hr i img ins kbd li mark ol p pre q rp rt ruby s section small source span strike strong sub summary sup table tbody td tfoot th thead tr u ul video'
const ATTRIBUTES =
  'align alt class color colspan controls data-author data-list dir height href lang loop muted poster rel rowspan size span src start style target title valign width'
const MEDIA = new Set(['IMG', 'AUDIO', 'VIDEO', 'SOURCE'])
const STYLES =
  /^(color|background|background-color|font-size|font-weight|font-style|font-family|text-align|text-decoration(-\w+)?|text-indent|line-height|letter-spacing|vertical-align|white-space|width|height|max-width|min-width|max-height|(margin|padding|border)(-[\w-]+)?|list-style(-type)?|border-collapse|display)$/

/** Web addresses and those of our own server; for pictures also data. */
function isAllowed(address: string, isPicture: boolean): boolean {
  try {
    const { protocol, pathname } = new URL(address, location.href)
    if (/^https?:$/.test(protocol)) return true
    const isData = protocol === 'data:' && /^image\/(png|jpe?g|gif|webp|bmp)[;,]/i.test(pathname)
    return isPicture && (isData || protocol === 'blob:')
  } catch {
    return false
  }
}

/** Frames are only for the one outside video player that the deployment names, if any. */
const isPlayer = (address: string | null) =>
  !!videoPlayerHost && !!address?.startsWith(`https://${videoPlayerHost.split('/')[0]}/`)

let purify: ReturnType<typeof DOMPurify> | undefined

function cleaner() {
  if (purify) return purify
  purify = DOMPurify(window)
  purify.addHook('afterSanitizeAttributes', (node) => {
    if (!(node instanceof HTMLElement)) return
    for (const name of ['href', 'src', 'poster']) {
      const value = node.getAttribute(name)
      if (value === null) continue
      const isMedia = name !== 'href' && MEDIA.has(node.tagName)
      if (!isAllowed(value, isMedia)) node.removeAttribute(name)
      else if (isMedia) node.setAttribute(name, pictureAddress(value))
    }
    if (node.tagName === 'IFRAME' && !isPlayer(node.getAttribute('src'))) node.remove()
    if (node.tagName === 'A') {
      node.setAttribute('target', '_blank')
      node.setAttribute('rel', 'noopener noreferrer')
    }
    // Only the editor's own classes: others could borrow the look and place of the app's parts.
    for (const name of Array.from(node.classList)) {
      if (!name.startsWith('ql-')) node.classList.remove(name)
    }
    for (const name of Array.from(node.style)) {
      // A foreign style must neither load anything nor lie over the app.
      if (!STYLES.test(name) || /url\(|expression/i.test(node.style.getPropertyValue(name))) {
        node.style.removeProperty(name)
      }
    }
    for (const name of ['class', 'style']) {
      if (node.getAttribute(name) === '') node.removeAttribute(name)
    }
  })
  return purify
}

// Bare tags that only shape text. What has no others is harmless as it is; most texts are like that,
// and a big sheet holds thousands of them.
const OTHER_MARKUP = /<(?!\/?(?:p|br|b|strong|em|i|u|s|ol|ul|li)>)/i
export const isBareHtml = (html: string) => !OTHER_MARKUP.test(html)

/** Makes stored or foreign HTML harmless: text, tables and media stay, everything that acts goes. */
export function cleanHtml(html: string): string {
  if (isBareHtml(html)) return html
  return cleaner().sanitize(html, {
    ALLOWED_TAGS: [...TAGS.split(' '), ...(videoPlayerHost ? ['iframe'] : [])],
    ALLOWED_ATTR: ATTRIBUTES.split(' '),
    ALLOW_DATA_ATTR: false,
    ALLOW_UNKNOWN_PROTOCOLS: true, // the hook above decides about addresses
  })
}
