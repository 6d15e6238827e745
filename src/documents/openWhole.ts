import { isOk } from '@/backend/answers'
import { cmsArticleDetail, type ArticleDetail } from '@/backend/operations'
import { deviceId } from '@/platform/system'
import { hold, rewrite } from '@/records/rewrite'
import { store } from '@/session/store'
import { sharedNotes } from './deviceGate'
import { clock, keeper } from './phoneParts'
import { wholeDocument, type WholeContent, type WholeOptions } from './wholeDocument'

/** Opens a document of this person that is kept whole, from its article as it was just read. */
export function openWhole<C extends WholeContent>(
  article: ArticleDetail,
  open: (text: string, changed: () => void) => C,
  options: Pick<WholeOptions, 'begins' | 'fields' | 'hasSnapshots' | 'tell'>,
) {
  const { id } = article.info
  hold(article)
  return wholeDocument(article, open, {
    ...options,
    backend: {
      async read() {
        const answer = await cmsArticleDetail(id, store.token)
        if (isOk(answer)) hold(answer.data)
        return answer
      },
      rewrite: (change) => rewrite(id, change),
      notes: sharedNotes,
    },
    clock,
    keeper,
    uid: store.uid,
    deviceId: `${deviceId()}${clock.now()}`,
  })
}
