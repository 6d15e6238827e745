import { computed, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { isNone, refusedWords, showRefusal } from '@/backend/answers'
import type { ArticleDetail, Id } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { onPageHide } from '@/platform/pages'
import { network } from '@/platform/system'
import { readRecord } from '@/records/rewrite'
import type { Sheet } from '@/sheets/core/model'
import type { DocumentStore, SheetNews } from '@/sheets/store/sheetStore'
import { later } from '@/text/later'
import { rescueWords } from './lostWords'
import { openWhole } from './openWhole'
import { tellPrivate } from './refusedWords'
import type { SheetContent } from './sheetContent'
import { giveBack } from './unsentTexts'
import type { WholeContent, WholeDocument, WholeNews, WholeOptions } from './wholeDocument'

/** A text that isn't accepted this long after the last key waits for the network. */
const SLOW = 8000

interface Uses {
  /** Another phone's version came in: what else the page shows of the article follows it. */
  reloaded?: (article: ArticleDetail) => void
  refused?: (words: string[]) => void
  saved?: () => void
}

type Rules = Pick<WholeOptions, 'begins' | 'fields' | 'restored' | 'hasSnapshots'>

/** The document of a page that is kept whole in its article's text. Who only reads it saves nothing. */
export function useWhole<C extends WholeContent>({ reloaded, refused, saved }: Uses = {}) {
  const content = shallowRef<C>()
  const whole = shallowRef<WholeDocument>()
  /** Another phone of this person is writing. */
  const isOthersTurn = ref(false)
  /** What was typed waits on this phone for the network. */
  const isWaiting = ref(false)
  const isRefused = ref(false)
  const waitingSign = later(SLOW)
  let id: Id = 0

  function hear(news: WholeNews) {
    if (news.type === 'waiting') isOthersTurn.value = news.isWaiting
    if (news.type === 'reloaded') {
      reloaded?.(news.article)
      toast('数据已同步')
    }
    if (news.type === 'saved') {
      isRefused.value = false
      look()
      saved?.()
    }
    if (news.type === 'refused') {
      isRefused.value = true
      const words = refusedWords(news.answer)
      refused?.(words)
      const answer = { ...news.answer, msg: `${news.answer.msg}。保存失败` }
      if (words.length) void tellPrivate(words)
      else void handRests().then(() => showRefusal(answer))
    }
  }

  /** Keeps the sign of waiting texts true. */
  function look() {
    isWaiting.value = false
    waitingSign.cancel()
    if (content.value?.unsaved) waitingSign(() => (isWaiting.value = !!content.value?.unsaved))
  }

  /** The document may have been deleted meanwhile: nobody opens it again to find these words. */
  async function leave({ close }: WholeDocument, place: Id) {
    await close()
    if (isNone(await readRecord(place))) await giveBack(place)
  }

  function close() {
    if (isRefused.value) void leave(whole.value!, id)
    else void whole.value?.close()
    whole.value = undefined
    content.value = undefined
    waitingSign.cancel()
    isOthersTurn.value = isWaiting.value = isRefused.value = false
  }

  function open(
    article: ArticleDetail,
    read: (text: string, changed: () => void) => C,
    { isMine, ...rules }: Rules & { isMine: boolean },
  ): C {
    close()
    id = article.info.id
    if (!isMine) return (content.value = read(article.info.content, () => {}))
    const reading = (text: string, changed: () => void) =>
      read(text, () => {
        changed()
        look()
      })
    const opened = openWhole(article, reading, { ...rules, tell: hear })
    whole.value = opened
    content.value = opened.content as C
    opened.start()
    return content.value
  }

  /** What a page says while not all is stored, or another phone writes. */
  const notice = computed(() => {
    if (isRefused.value) return '有文字没有存上，只留在这部手机里'
    if (isOthersTurn.value) return '同步中'
    const isKept = isWaiting.value || (whole.value && !network.value)
    return isKept ? '文字先存在手机里，有网再发送' : undefined
  })

  const flush = () => void whole.value?.flush()
  onPageHide(flush)
  watch(network, (isOnline) => isOnline && flush())
  onBeforeUnmount(close)

  return { content, whole, notice, place: () => id, open, close }
}

interface SheetUses extends Uses {
  /** These cells got another text or look; `before` are the sheets as they were. */
  edited?: (keys: ReadonlySet<string>, before: readonly (readonly Sheet[])[]) => void
}

/** The same for a document of sheets, with these as they show now. */
export function useWholeSheets({ edited, ...uses }: SheetUses = {}) {
  const document = useWhole<SheetContent>(uses)
  const store = shallowRef<DocumentStore>()
  const groups = shallowRef<readonly (readonly Sheet[])[]>([])
  let release = () => {}

  function hear(from: DocumentStore, news: SheetNews) {
    const before = groups.value
    groups.value = from.groups
    if (news.type === 'cells') edited?.(news.keys, before)
  }

  watch(
    document.content,
    (content) => {
      release()
      const opened = content?.store
      const place = document.place()
      // Also what the last save of a page finds out that has closed.
      opened?.listen((news) => news.type === 'conflict' && rescueWords(place, news.mine))
      release = opened?.listen((news) => hear(opened, news)) ?? (() => {})
      store.value = opened
      groups.value = opened?.groups ?? []
    },
    { flush: 'sync' },
  )
  onBeforeUnmount(() => release())

  return { ...document, store, groups }
}
