import type { Comment } from '@/backend/operations'
import { defaultAvatar, defaultNick } from '@/settings/settings'
import { isAnonymous, readComment } from '@/text/commentText'
import { shownTime } from '@/text/dates'
import { maskWords, type WordLists } from './wordLists'

/** A comment as its readers see it. */
export interface ShownComment {
  id: number
  /** 0 when the writer stays unknown. */
  uid: number
  nick: string
  avatar: string
  text: string
  /** Whom a reply to a reply answers. */
  answers: string
  time: string
  isMine: boolean
  replies: ShownComment[]
}

function show(comment: Comment, viewer: string, lists: WordLists): ShownComment {
  const { id, uid, content, dateAdd, commentUserInfo } = comment
  const { text, answers } = readComment(content)
  const isHidden = isAnonymous(content)
  return {
    id,
    uid: isHidden ? 0 : uid,
    nick: isHidden ? '微信用户' : maskWords(commentUserInfo?.nick || defaultNick, lists.names),
    avatar: (!isHidden && commentUserInfo?.avatarUrl) || defaultAvatar,
    text: comment.pid ? maskWords(text, lists.texts) : text,
    answers: maskWords(answers, lists.names),
    time: shownTime(dateAdd),
    isMine: !!uid && String(uid) === viewer,
    replies: [],
  }
}

/** Puts each reply under the comment that it belongs to; one whose comment is missing stands alone. */
export function commentTree(
  comments: Comment[],
  viewer: string,
  lists: WordLists = { names: [], texts: [] },
): ShownComment[] {
  const shown = new Map(comments.map((one) => [one.id, show(one, viewer, lists)]))
  return comments.flatMap(({ id, pid }) => {
    const one = shown.get(id)!
    const head = shown.get(pid)
    if (!head) return [one]
    head.replies.push(one)
    return []
  })
}
