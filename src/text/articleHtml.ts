/** Signs that articles write by name. Those that guard markup are not among them. */
export const articleSigns: Readonly<Record<string, string>> = {
  mdash: '—',
  ndash: '–',
  deg: '°',
  reg: '®',
  yen: '¥',
  ldquo: '“',
  rdquo: '”',
  nbsp: ' ',
  hellip: '…',
}
const references: Readonly<Record<string, string>> = {
  ...articleSigns,
  gt: '>',
  lt: '<',
  quot: '"',
}

const literal = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/**
 * Articles were typed in several editors: their own sizes and line heights go, so that the page's
 * rule, and text that was escaped once too often becomes readable. What comes out is still foreign
 * HTML. `playerHost` is the outside video player whose first frame fills the width.
 */
export function cleanArticle(html: string, playerHost = ''): string {
  const clean = html
    .replace('<hr />', '')
    .replace(/font-size|line-height/g, '')
    .replaceAll('＆', '&')
    .replaceAll('amp;', '')
    .replace(
      /&(mdash|ndash|deg|reg|yen|ldquo|rdquo|gt|lt|quot|nbsp|hellip);/g,
      (_, name: string) => references[name]!,
    )
  return playerHost
    ? clean.replace(
        `src="//${playerHost}`,
        `width="100%" height="400px" src="https://${playerHost}`,
      )
    : clean
}

/** The first link to a page of the video site: the video's id, and the article without the link. */
export function takeVideoLink(html: string, site: string) {
  const address = `(?:https?:)?//${literal(site)}/x/page/([A-Za-z0-9]{11})\\.html`
  const found = new RegExp(`<a\\b[^<>]*${address}[^<>]*>|${address}`).exec(html)
  if (!found) return undefined
  const closing = found[1] ? html.indexOf('</a>', found.index) : -1
  const end = closing < 0 ? found.index + found[0].length : closing + '</a>'.length
  const rest = html.slice(0, found.index) + html.slice(end)
  return { vid: found[1] ?? found[2]!, rest }
}
