import { isOk } from '@/backend/answers'
import { cmsArticleDetail, type ArticleDetail, type Id } from '@/backend/operations'
import { deviceId } from '@/platform/system'
import { hold, rewrite } from '@/records/rewrite'
import { store } from '@/session/store'
import { sharedNotes } from './deviceGate'
import { clock, keeper } from './phoneParts'
import { wholeDocument, type WholeContent, type WholeOptions } from './wholeDocument'

/** What pages have open, until their last save was answered. */
const onPages = new Set<{ readonly id: string }>()
export const isOnPage = (id: Id) => [...onPages].some((one) => one.id === String(id))

interface Options extends Pick<
  WholeOptions,
  'begins' | 'fields' | 'restored' | 'hasSnapshots' | 'tell'
> {
  /** No page shows it. */
  readonly isUnseen?: boolean
}

/** Opens a document of this person that is kept whole, from its article as it was just read. */
export function openWhole<C extends WholeContent>(
  article: ArticleDetail,
  open: (text: string, changed: () => void) => C,
  { isUnseen, ...options }: Options,
) {
  const { id } = article.info
  hold(article)
  const document = wholeDocument(article, open, {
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
  if (isUnseen) return document
  const page = { id: String(id) }
  onPages.add(page)
  return { ...document, close: () => document.close().finally(() => onPages.delete(page)) }
}
