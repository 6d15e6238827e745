import type { Article, Id } from '@/backend/operations'
import { globalData } from '@/settings/globalData'
import { defaultAvatar, defaultNick } from '@/settings/settings'
import { shownTime } from '@/text/dates'
import { parseStored, writeStored } from '@/text/storedText'
import { countsOf, type Counts } from './counts'

export interface Media {
  url: string
  isVideo: boolean
}

/** A post as boards show it. */
export interface Post {
  id: number
  uid: string
  author: string
  avatar: string
  time: string
  text: string
  media: Media[]
  counts: Counts
}

/** Anybody writes to a board: a post of another form must not keep the others from being read. */
function readBody(content = ''): Pick<Post, 'text'> & { media: string[] } {
  const stored = parseStored<{ con?: unknown; media?: unknown } | string | number>(content)
  // What is no such record is shown as it stands.
  if (typeof stored !== 'object' || !stored) return { text: content, media: [] }
  const { con = '', media } = stored
  const addresses = Array.isArray(media) ? media.filter((one) => typeof one === 'string') : []
  return { text: typeof con === 'string' ? con : '', media: addresses }
}

const isVideo = (url: string) => /\.(mp4|avi|mov|wmv|flv|webm|mkv)/i.test(url)

export function toPost(article: Article): Post {
  const { text, media } = readBody(article.content)
  return {
    id: article.id,
    uid: String(article.uid),
    author: article.author || defaultNick,
    avatar: article.income || defaultAvatar,
    time: shownTime(article.dateAdd).slice(0, 16),
    text,
    media: media.map((url) => ({ url, isVideo: isVideo(url) })),
    counts: countsOf(article),
  }
}

/** What a board calls its posts. */
export const boardLabel = (board: Id) =>
  Number(board) === globalData.raceFeedBackCateId ? '问题需求' : '反馈'

/** The fields of a new post. It is found by its first words. */
export const postFields = (board: Id, text: string, media: string[]) => ({
  categoryId: board,
  title: boardLabel(board),
  descript: boardLabel(board),
  content: writeStored({ con: text, media }),
  keywords: text.slice(0, 198),
  tags: '0',
})
