/*
 * Pages through a board's articles, newest first, and turns them into posts. Whether everybody's
 * posts are asked for depends on readsBoard; otherwise the query is narrowed to the user's uid.
 * Likes are loaded beside the posts, on opening and on every return.
 */
import { ref } from 'vue'
import { cmsArticlesV3 } from '@/backend/operations'
import { usePages } from '@/backend/usePages'
import { onPageReturn, onReachBottom } from '@/platform/pages'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { readsBoard } from '@/social/boards'
import { loadLikes } from '@/social/likes'
import { toPost } from '@/social/posts'

/** The posts of a board: everybody's for those who look after it, their own for all others. */
export function useBoard(pageSize: number, ownOnly = false) {
  const board = ref<string | number>(globalData.feedBackCateId)
  let readsAll: Promise<boolean> | undefined
  const posts = usePages(
    async (page) => {
      // Asked anew with page 1 and shared by the pages after it, so one run doesn't mix both
      // views. With ownOnly it stays undefined, and the uid is sent.
      if (page === 1) readsAll = ownOnly ? undefined : readsBoard(board.value)
      return cmsArticlesV3({
        categoryId: board.value,
        orderBy: 'newer',
        page,
        pageSize,
        hasContent: true,
        token: store.token,
        uid: (await readsAll) ? undefined : store.uid,
      })
    },
    (articles) => articles.map(toPost),
  )
  onReachBottom(posts.next)
  onPageReturn(() => Promise.all([loadLikes(), posts.refresh()]))

  function load(cateId?: string) {
    if (cateId) board.value = cateId
    void loadLikes()
    return posts.reload()
  }

  return { ...posts, board, load }
}
