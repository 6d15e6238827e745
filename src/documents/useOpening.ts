import { ref } from 'vue'
import { isOk, NO_ANSWER, type ApiResponse } from '@/backend/answers'
import type { ArticleDetail, Id } from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import { openDocument, type OpenedDocument } from './openDocument'
import { heardOrKept } from './phoneCopy'
import { readShareCopy } from './shareCopy'
import type { DocumentState } from './sheetDocument'

export interface DocumentLink {
  id: Id
  cateId?: string
  pid?: string
  /** The id names a copy that its author shared for a while. */
  isCopy?: boolean
}

interface Uses {
  close: () => void
  /** Before it shows: false leaves it closed. */
  prepare?: (found: OpenedDocument) => Promise<boolean>
  begin: (found: OpenedDocument) => void
  /** The back end's answer came after the phone's copy was opened. */
  learn: (article: ArticleDetail) => unknown
  /** What to say of an answer instead of its own message. */
  tell?: (answer: ApiResponse) => string | undefined
}

/** Opens the document that a page's link names. Another link makes the one before it late. */
export function useOpening(
  page: { isEmbedded: boolean },
  { close, prepare = () => Promise.resolve(true), begin, learn, tell }: Uses,
) {
  const state = ref<DocumentState>('opening')
  let asked = 0

  function fail(answer: ApiResponse) {
    state.value = answer.code === NO_ANSWER ? 'unheard' : 'failed'
    if (state.value === 'unheard') return
    void confirmed({ content: tell?.(answer) || answer.msg || '文档暂时打不开', showCancel: false })
  }

  async function open(link: DocumentLink) {
    const mine = ++asked
    const isLate = () => mine !== asked
    close()
    state.value = 'opening'

    const reading = link.isCopy
      ? openDocument(link.id, link, () => readShareCopy(link.id))
      : openDocument(link.id, link)
    const name = `${link.isCopy ? 'copy' : 'document'}-${link.id}`
    const { answer, isKept, heard } = await heardOrKept(name, reading)
    if (isLate()) return
    if (!isOk(answer)) return fail(answer)
    const isReady = await prepare(answer.data)
    if (isLate()) return
    if (!isReady) return void (state.value = 'failed')
    begin(answer.data)
    state.value = 'shown'
    if (!page.isEmbedded) document.title = answer.data.article.title
    if (!isKept) return
    const late = await heard
    if (isLate() || late.code === NO_ANSWER) return
    if (!isOk(late)) return fail(late)
    const { article: info, extJson, isMine } = late.data
    if (isMine) await learn({ info, extJson })
    else begin(late.data)
  }

  return { state, open }
}
