/*
 * Loads an article's comments page by page and holds the draft of the one being written. `write`
 * opens the draft, a watcher keeps what is typed on the phone, and `send` checks it, sends it and
 * empties it. Notices go out after a comment is taken, without holding up the writer. The place a
 * draft is kept under follows `answers`, so `answers` has to be set before `text` is filled or its
 * kept copy read.
 */
import { ref, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { addComment, commentList, delComment, type Id } from '@/backend/operations'
import { usePages } from '@/backend/usePages'
import { confirmed, toast } from '@/platform/dialogs'
import { onPageReturn } from '@/platform/pages'
import { keptText } from '@/session/keptText'
import { sendOnce } from '@/session/sendOnce'
import { requireLogin } from '@/session/session'
import { nickName, store } from '@/session/store'
import { commentTree, type ShownComment } from '@/social/comments'
import type { Answered, CommentWays } from '@/social/commentWays'
import { countComments } from '@/social/counts'
import { sendNotice } from '@/social/notices'
import { readWordLists, type WordLists } from '@/social/wordLists'
import { commentNotices } from '@/text/commentNotices'
import { isAnonymous } from '@/text/commentText'

export interface CommentPlace {
  articleId: Id
  /** Its author, who hears of what is said; none until that is known. */
  articleUid?: Id
  /** Given for documents: their notices name them. */
  articleTitle?: string
}

/** The comments on an article, and the one being written. That one waits on the phone until it is taken. */
export function useComments(article: () => CommentPlace, ways: CommentWays) {
  const articleId = () => article().articleId
  let lists: WordLists | undefined
  const comments = usePages(
    async (page) => {
      // The word lists are read with the first page and used again for later ones. Without masks
      // they stay undefined, and commentTree gets them so.
      if (ways.masks) lists ??= await readWordLists()
      const place = { refId: articleId(), type: 3, st: '0,1,2' } as const
      return commentList({ ...place, token: store.token || undefined, page, pageSize: 20 })
    },
    (rows) => commentTree(rows, store.uid, lists),
  )
  // An id that is still empty or 0 loads nothing; the list is read as soon as a real one comes.
  watch(articleId, (id) => id && comments.reload(), { immediate: true })
  onPageReturn(() => articleId() && comments.refresh())
  watch(comments.total, (total) => countComments(articleId(), total))

  const isWriting = ref(false)
  const text = ref('')
  const answers = ref<Answered>()
  // Each answer has a draft of its own: under article 42, an answer to comment 7 is kept as "42-7"
  // and a plain comment as "42-0".
  const kept = () => keptText<string>('comment', `${articleId()}-${answers.value?.id ?? 0}`)

  watch(text, (typed) => {
    if (typed.trim()) kept().write(typed)
    else kept().clear()
  })

  async function write(to?: ShownComment, isReply = false) {
    if (!(await requireLogin())) return
    // An answer to a reply belongs to the comment at the top of its thread. When `to` is itself at
    // the top none is found and it is its own head, so its writer stands in `writers` twice.
    const head = comments.rows.value.find(({ replies }) => replies.some(({ id }) => id === to?.id))
    answers.value = to && {
      id: to.id,
      nick: to.nick,
      isReply,
      head: (head ?? to).nick,
      writers: [to.uid, (head ?? to).uid],
    }
    const begun = to ? ways.begin(answers.value!) : ''
    // A draft left from before wins over the opening that `ways.begin` gives.
    text.value = kept().read() ?? begun
    isWriting.value = true
  }

  /** What was begun as an answer stands by itself. */
  function free() {
    // The order matters: the draft is cleared under the answer's key, then `answers` is dropped,
    // then the same text is kept under the article's own key. The text itself doesn't change, so
    // the watcher wouldn't do this.
    kept().clear()
    answers.value = undefined
    if (text.value.trim()) kept().write(text.value)
  }

  /** Anonymous comments are told by the back end: whoever sends a notice is found among the reader's friends. */
  async function tell(content: string) {
    if (isAnonymous(content)) return
    const { articleUid, articleTitle } = article()
    const place = { id: Number(articleId()), uid: Number(articleUid ?? 0), title: articleTitle }
    // This list is made before the first await, so it still has the right writers when `answers`
    // changes while the notices go out one by one.
    const notices = commentNotices(place, answers.value?.writers ?? [])
    for (const [uid, notice] of notices) await sendNotice(uid, ...notice)
  }

  /** True when the text is taken. */
  async function send(): Promise<boolean> {
    // Taken once, so that the text checked is the text sent, even if typing goes on meanwhile.
    const typed = text.value
    if (!(await requireLogin()) || !(await ways.check(typed, nickName.value))) return false
    const content = ways.stored(typed, answers.value)
    const place = { refId: articleId(), type: 3, pid: answers.value?.id ?? 0 } as const
    const comment = { ...place, content }
    const answer = await sendOnce('comment', comment, (once) =>
      addComment({ token: store.token, ...comment, once }),
    )
    if (!isOk(answer)) return showRefusal(answer)
    void tell(content)
    text.value = ''
    // Cleared here at once, because the watcher runs later and would use the key that `answers`
    // gives by then.
    kept().clear()
    void comments.reload()
    return true
  }

  async function remove(id: number) {
    const question = { title: '提示', content: ways.deleteTip, confirmText: '确认删除' }
    if (!(await confirmed({ ...question, confirmColor: '#ff0000' }))) return
    const answer = await answered(delComment({ id, token: store.token }))
    if (!isOk(answer)) return showRefusal(answer)
    toast('已删除')
    await comments.reload()
  }

  return { ...comments, isWriting, text, answers, write, free, send, remove }
}
