type CommentNotice = readonly [tag: `ping,${number}` | `${number}`, body: string]

/** What is commented on. Only a document's notice has its `title`. */
export interface Commented {
  id: number
  uid: number
  title?: string
}

/**
 * Whom a comment is told, and how. Authors hear of all that is said about their documents; elsewhere an
 * answer is for those it answers. Of them 0 stands for somebody unknown.
 */
export function commentNotices(
  { id, uid, title }: Commented,
  answered: readonly number[],
): Map<number, CommentNotice> {
  const reply = [`ping,${id}`, '你的反馈有新回复'] as const
  const notices = new Map<number, CommentNotice>(answered.map((one) => [one, reply]))
  if (title !== undefined) notices.set(uid, [`${id}`, `有人回复了你的分享【${title}】`])
  else if (!answered.length) notices.set(uid, reply)
  notices.delete(0)
  return notices
}
