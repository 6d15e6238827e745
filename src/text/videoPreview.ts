const picture = /<img\b[^>]*?\bsrc="([^"]*)"[^>]*?\balt="([^"]*\.mp4)"[^>]*?\bwidth="40%"[^>]*>/g
const player =
  /<p style="text-align: center;">\s*<video\b([^>]*)>\s*<source\b[^>]*?\bsrc="([^"]*)"[^>]*>\s*(?:<\/source>)?\s*<\/video>\s*<\/p>/g

/** For display: the pictures that stand for videos become players. */
export const withVideoPlayers = (html: string): string =>
  html.replace(
    picture,
    (_, src: string, video: string) =>
      `<p style="text-align: center;"><video controls="controls" width="640" height="360" data-original-src="${src}"><source src="${video}" type="video/mp4" /></video></p>`,
  )

/**
 * Editors hold a video as a picture that names it. Such pictures become players; only in a text
 * without any picture do players become pictures again.
 */
export function toggleVideoPreview(html: string): string {
  if (html.includes('<img') && html.includes('.mp4')) return withVideoPlayers(html)
  return html.replace(player, (_, attributes: string, video: string) => {
    const src =
      /data-original-src="([^"]*)"/.exec(attributes)?.[1] || video.replace(/\.mp4$/, '.jpg')
    return `<img src="${src}" alt="${video}" width="40%" />`
  })
}
