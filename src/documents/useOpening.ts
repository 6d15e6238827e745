import { ref, shallowRef } from 'vue'
import {
  isNone,
  isOk,
  isUndecided,
  NO_ANSWER,
  whyClosed,
  type ApiResponse,
} from '@/backend/answers'
import type { ArticleDetail, Id } from '@/backend/operations'
import { confirmed, toast } from '@/platform/dialogs'
import { usePage, usePageTitle, useWaysOn } from '@/platform/pages'
import { parseAudio } from '@/records/audioLink'
import { documentRoute, type Route } from '@/records/documentKinds'
import { isInBin } from '@/records/recordActions'
import { isOlder, lastKnown } from '@/records/rewrite'
import { onceEntered } from './enterDocument'
import { offerLost } from './lostWords'
import { openDocument, type OpenedDocument } from './openDocument'
import { heardOrKept } from './phoneCopy'
import { readShareCopy } from './shareCopy'
import type { DocumentState } from './sheetDocument'
import { useRecord } from './useRecord'

export interface DocumentLink {
  id: Id
  cateId?: string
  pid?: string
  /** The mode of a document in which nobody has written yet, where its record names another. */
  beginsIn?: Id
  /** The id names a copy that its author shared for a while. */
  isCopy?: boolean
}

interface Uses {
  /** Ends what the page does with its document: another one comes, or this one was refused. */
  close: () => void
  /** Before it shows: anything but true leaves it closed, and a refusal is told. */
  prepare?: (found: OpenedDocument) => Promise<boolean | ApiResponse>
  /** The kind as which it is drawn, where that isn't what its record says. */
  drawnAs?: (found: OpenedDocument) => string
  /** It shows; once more when the back end's answer came after the phone's copy was opened. */
  begin?: (found: OpenedDocument) => void
  /** Takes that answer instead, where this person may have written in the copy. */
  learn?: (article: ArticleDetail) => unknown
  /** What to say of an answer instead of its own message. */
  tell?: (answer: ApiResponse) => string | undefined
  /** A title that was typed here has been stored. */
  renamed?: () => void
}

const withRecord = (found: OpenedDocument, { info: article, extJson = {} }: ArticleDetail) => ({
  ...found,
  article,
  extJson,
  isOpen: article.isDraft === false,
})

/** The document that a page's link names, with its record. Another link makes the one before it late. */
export function useOpening(
  page: { isEmbedded: boolean },
  { close: end, prepare, drawnAs, begin, learn, tell, renamed }: Uses,
) {
  const opened = shallowRef<OpenedDocument>()
  const record = useRecord(opened, renamed)
  const state = ref<DocumentState>('opening')
  const namePage = usePageTitle()
  const path = page.isEmbedded ? undefined : usePage()?.path
  const { redirectPage } = useWaysOn()
  let asked = 0
  let isCopy = false

  function close() {
    end()
    opened.value = undefined
  }

  /** The page of a document's own kind: another one would write over what stands in it, whatever a link says. */
  function otherPage(found: OpenedDocument): Route | undefined {
    const { kind, ...made } = parseAudio(found.article.audio)
    const drawn = kind && (drawnAs?.(found) ?? kind)
    const own = documentRoute({ ...made, kind: drawn, id: found.article.id })
    return own && own.path !== path ? own : undefined
  }

  function show(found: OpenedDocument) {
    opened.value = found
    record.show(found)
  }

  /** Another phone's version came in. */
  function renew(article: ArticleDetail) {
    if (opened.value) show(withRecord(opened.value, article))
  }

  function fail(answer: ApiResponse) {
    close()
    const failed = isCopy && isNone(answer) ? 'lapsed' : 'failed'
    state.value = answer.code === NO_ANSWER ? 'unheard' : failed
    if (state.value === 'unheard') return
    const why = page.isEmbedded ? answer.msg : whyClosed(answer)
    void confirmed({ content: tell?.(answer) || why || '文档暂时打不开', showCancel: false })
  }

  function start(read: OpenedDocument) {
    // What an earlier visit left may have gone out since it was read.
    const newest = lastKnown(read.article.id)
    const found = newest && isOlder(read.article, newest.info) ? withRecord(read, newest) : read
    show(found)
    begin?.(found)
  }

  /** The answer has come after all, when the phone's copy was shown already. */
  function update(answer: ApiResponse<OpenedDocument>) {
    if (isUndecided(answer)) return
    if (!isOk(answer)) return fail(answer)
    const { article: info, extJson, isMine } = answer.data
    if (isMine && learn) learn({ info, extJson })
    else start(answer.data)
  }

  /** Undefined when it doesn't show, or another one does by now. */
  async function open(
    link: DocumentLink,
    ask = link.isCopy ? () => readShareCopy(link.id) : undefined,
  ): Promise<OpenedDocument | undefined> {
    const mine = ++asked
    isCopy = !!link.isCopy
    const isLate = () => mine !== asked
    close()
    state.value = 'opening'

    const name = `${link.isCopy ? 'copy' : 'document'}-${link.id}`
    const reading = onceEntered(() => openDocument(link.id, link, ask))
    const { answer, isKept, heard } = await heardOrKept(name, reading)
    if (isLate()) return undefined
    if (!isOk(answer)) return void fail(answer)
    const { data: found } = answer
    const own = path && !link.isCopy && otherPage(found)
    if (own) return void redirectPage(own.path, own.query)
    const isReady = (await prepare?.(found)) ?? true
    if (isLate()) return undefined
    if (typeof isReady === 'object') return void fail(isReady)
    if (!isReady) return void (state.value = 'failed')

    start(found)
    state.value = 'shown'
    if (!page.isEmbedded) namePage(found.article.title)
    // A cell, a circle or a link may still lead to it; emptying the bin would take what is written here.
    if (found.isMine && isInBin(found.article)) toast('这份文档在回收站里')
    void offerLost(found.article.id)
    if (isKept) void heard.then((late) => isLate() || update(late))
    return found
  }

  return { opened, record, state, renew, open }
}
