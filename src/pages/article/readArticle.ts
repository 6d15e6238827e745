/*
 * Fetches the article that a source names and brings it into one shape for display. `answerOf`
 * picks the service, and `readArticle` then treats the text by its source: tutorials get video
 * players, clean articles stay nearly as written, and others are cleaned and may give up a video
 * link. Pages take a path of their own, since their answer is built differently.
 */
import { isOk } from '@/backend/answers'
import * as api from '@/backend/operations'
import { merchantArticle, tenantArticle } from '@/backend/tenants'
import { findVideo } from '@/backend/utility'
import { ownTenant, videoPlayerHost, videoSite } from '@/settings/settings'
import { cleanArticle, takeVideoLink } from '@/text/articleHtml'
import { withVideoPlayers } from '@/text/videoPreview'
import type { ArticleSource } from './articleSource'

export interface ShownArticle {
  title: string
  /** Foreign HTML. */
  content: string
  /**
   * Left out for pages and tutorials.
   */
  views?: number
  /** Picture with the way to reach somebody. */
  link?: string
  video?: { src: string; ratio: number }
}

async function ofCategory(cateId: string, id: string) {
  const category = await api.cmsCategoryDetail(cateId)
  if (!isOk(category)) return undefined
  const { linkUrl = '', type } = category.data.info
  // A linkUrl of digits alone, such as "88", names a merchant; with anything else, also an empty
  // one, the category's type serves as the tenant.
  return /^\d+$/.test(linkUrl) ? merchantArticle(linkUrl, id) : tenantArticle(type, id)
}

function answerOf(source: ArticleSource, token: string) {
  switch (source.from) {
    case 'tenant':
      return tenantArticle(source.tenant, source.id)
    case 'category':
      return ofCategory(source.cateId, source.id)
    case 'public':
      return tenantArticle(ownTenant, source.id)
    // Own articles and tutorials; pages never get here, as `readArticle` has dealt with them
    // before.
    default:
      return api.cmsArticleDetail(source.id, token)
  }
}

async function readPage(key: string): Promise<ShownArticle | undefined> {
  const page = await api.cmsPage(key)
  if (!isOk(page)) return undefined
  const { title, content } = page.data.info
  return { title, content: cleanArticle(content, videoPlayerHost) }
}

/** The article that a link names; undefined when it can't be read. */
export async function readArticle(
  source: ArticleSource,
  token: string,
): Promise<ShownArticle | undefined> {
  if (source.from === 'page') return readPage(source.id)
  const answer = await answerOf(source, token)
  // There is no answer at all when the category itself couldn't be read.
  if (!answer || !isOk(answer)) return undefined
  const { info, extJson } = answer.data
  const { title, views } = info
  if (source.from === 'assembly') {
    const text = extJson?.modeDescriptions
    const isWritten = typeof text === 'string' && text
    return { title, content: isWritten ? withVideoPlayers(text) : '<p>教程还没有写。</p>' }
  }
  if (source.from === 'own' && source.isClean) {
    // Only the first rule is taken out; the rest of the text is passed on uncleaned.
    return { title, views, content: info.content.replace('<hr />', '') }
  }
  const content = cleanArticle(info.content, videoPlayerHost)
  const link = typeof extJson?.link === 'string' ? extJson.link : undefined
  const linked = takeVideoLink(content, videoSite)
  if (!linked) return { title, views, link, content }
  // A failed search costs the video only: the text is still shown, without the link.
  const video = await findVideo(linked.vid).catch(() => undefined)
  return { title, views, link, content: linked.rest, video }
}
