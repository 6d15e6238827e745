// Whoever wrote it, a text takes no longer than its length: each tag is found first and read by itself.
const picture = /<img\b[^<>]*>/g
const player =
  /<p style="text-align: center;">\s*<video\b([^<>]*)>\s*<source\b([^<>]*)>\s*(?:<\/source>\s*)?<\/video>\s*<\/p>/g
const valueOf = (tag: string, name: string) => new RegExp(`\\b${name}="([^"]*)"`).exec(tag)?.[1]

/** For display: the pictures that stand for videos become players. */
export const withVideoPlayers = (html: string): string =>
  html.replace(picture, (tag) => {
    const [src, video, width] = ['src', 'alt', 'width'].map((name) => valueOf(tag, name))
    if (src === undefined || !video?.endsWith('.mp4') || width !== '40%') return tag
    return `<p style="text-align: center;"><video controls="controls" width="640" height="360" data-original-src="${src}"><source src="${video}" type="video/mp4" /></video></p>`
  })

/**
 * Editors hold a video as a picture that names it. Such pictures become players; only in a text
 * without any picture do players become pictures again.
 */
export function toggleVideoPreview(html: string): string {
  if (html.includes('<img') && html.includes('.mp4')) return withVideoPlayers(html)
  return html.replace(player, (whole, attributes: string, source: string) => {
    const video = valueOf(source, 'src')
    if (video === undefined) return whole
    const src = valueOf(attributes, 'data-original-src') || video.replace(/\.mp4$/, '.jpg')
    return `<img src="${src}" alt="${video}" width="40%" />`
  })
}
