/*
 * Feeds a page with the works of one category: it loads the first page at once, the next one at
 * the bottom, and refreshes on return.
 */
import { cmsArticlesV3 } from '@/backend/operations'
import { usePages } from '@/backend/usePages'
import { tongji } from '@/backend/utility'
import { onPageLoad, onPageReturn, onReachBottom } from '@/platform/pages'
import { store } from '@/session/store'
import { loadLikes } from '@/social/likes'
import { toWorks } from '@/social/works'

/** What everybody published in a category, newest first. */
export function useFeed(categoryId: number, pageSize: number) {
  const feed = usePages(
    (page) => cmsArticlesV3({ orderBy: 'newer', categoryId, page, pageSize }),
    toWorks,
  )
  // Neither call is awaited, so the feed is returned at once and fills later.
  void loadLikes()
  void feed.next()
  onPageLoad(() => tongji(store.uid, '广场', 'tap'))
  onReachBottom(feed.next)
  // The likes are read again too, since they may have changed on another page.
  onPageReturn(() => Promise.all([loadLikes(), feed.refresh()]))
  return feed
}
