import type { Article } from '@/backend/operations'
import {
  defaultAvatar,
  defaultNick,
  officialAccounts,
  officialAuthor,
  pictureAddress,
} from '@/settings/settings'
import { formatTitle } from '@/text/html'
import { countsOf, type Counts } from './counts'

/** A published article as the square shows it. */
export interface Work {
  id: number
  uid: string
  title: string
  cover: string
  author: string
  avatar: string
  badge: string
  isPinned: boolean
  counts: Counts
  article: Article
}

/** The sign on an author's picture, as it was when they published. */
export function authorBadge({
  uid,
  audio,
  status2,
}: Pick<Article, 'audio' | 'status2'> & { uid: string }) {
  if (officialAccounts.includes(uid)) return '/static/image/guan.png'
  if (status2 === 2) return '/static/image/jdkey.png'
  return audio === 'true' ? '/static/image/v.png' : ''
}

/** A video's first frame is named by what follows the video's own address. */
const isFrame = (pic: string) => pic.indexOf('process=snapshot') > 0

export function toWork(article: Article): Work {
  const { id, keywords } = article
  const isReport = keywords.includes('报告')
  const pic = isFrame(article.pic) ? article.video + article.pic : article.pic
  const uid = isReport ? officialAuthor.uid : String(article.uid)
  return {
    id,
    uid,
    title: formatTitle(article.title),
    cover: pictureAddress(isReport || keywords.includes('短视频') ? pic : article.video),
    author: isReport ? officialAuthor.name : article.author || defaultNick,
    avatar: isReport ? officialAuthor.picture : pic || defaultAvatar,
    badge: authorBadge({ ...article, uid }),
    isPinned: keywords.includes('置顶'),
    counts: countsOf(article),
    article,
  }
}

/** Some were published without anything to show. */
export const toWorks = (articles: Article[]) =>
  articles
    .filter(({ income, descript, video }) => (income || descript) !== '空' || video)
    .map(toWork)
