/*
 * Holds the field store of one open document at a time and decides when it sends and fetches.
 * `open` closes the store before it, loads the cells, and only then listens and sets the timer.
 * While syncing is on, each refresh sets the timer for the next, and coming back to the page or to
 * the network brings an extra one. Typed texts are flushed on closing, on hiding and when the
 * network returns.
 */
import { computed, onBeforeUnmount, ref, shallowRef, triggerRef, watch } from 'vue'
import { isNone, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import type { OpenedDocument } from '@/documents/openDocument'
import { toast } from '@/platform/dialogs'
import { onPageHide, onPageShow } from '@/platform/pages'
import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { network } from '@/platform/system'
import { store as session } from '@/session/store'
import type { NewField } from '@/sheets/core/fields'
import { articleFields, initExtFields } from '@/sheets/store/fieldBackend'
import { createFieldStore, type FieldStore } from '@/sheets/store/fieldStore'
import { later } from '@/text/later'

/**
 * Milliseconds between two refreshes: 2 seconds while the page is shown, 28 while it is hidden.
 */
const SHOWN = 2000
const HIDDEN = 28_000
/** A text that isn't accepted this long after the last key waits for the network. */
const SLOW = 5000

const clock = {
  now: () => Date.now(),
  after(milliseconds: number, run: () => void) {
    const timer = setTimeout(run, milliseconds)
    return () => clearTimeout(timer)
  },
}
const keeper = { get: getStorage, set: setStorage, remove: removeStorage, keys: storageKeys }

/** The cells of the open document, and how they keep up with what others write. */
export function useCells(events: { saved: () => void }) {
  // A shallowRef doesn't notice changes inside the store, so `follow` must call `triggerRef` for
  // `groups` to be computed anew.
  const cells = shallowRef<FieldStore>()
  const groups = computed(() => cells.value?.groups ?? [])
  const isSynced = ref(false)
  /** Typed texts wait on this phone for the network. */
  const isWaiting = ref(false)
  const waitingSign = later(SLOW)
  let isShown = true
  let timer: ReturnType<typeof setTimeout> | undefined
  // Does nothing until `follow` replaces it, so `close` may run before any document was opened.
  let release = () => {}

  function close() {
    clearTimeout(timer)
    // Listening ends before the last flush, so what that flush reports no longer reaches `events`.
    release()
    void cells.value?.flush()
    cells.value = undefined
    isWaiting.value = false
  }

  function follow(opened: FieldStore) {
    release = opened.listen((news) => {
      if (news.type === 'refused') showRefusal(news.answer as ApiResponse)
      if (news.type === 'saved') events.saved()
      if (news.type === 'cells' || news.type === 'shape') triggerRef(cells)
      // The sign waits for SLOW, and `unsaved` is read again when it fires. News that finds
      // nothing unsaved takes it back at once.
      if (!opened.unsaved) {
        waitingSign.cancel()
        isWaiting.value = false
      } else waitingSign(() => (isWaiting.value = opened.unsaved))
    })
  }

  /**
   * Reads the cells of a document. One without any gets those that `first` makes; the answer says
   * whether there are cells now.
   */
  async function open(
    document: OpenedDocument,
    groupCount: number,
    first: () => NewField[],
  ): Promise<ApiResponse> {
    close()
    const id = {
      token: session.token,
      organizeId: document.organizeId,
      newsId: document.article.id,
    }
    const opened = createFieldStore({
      backend: articleFields(id),
      uid: session.uid,
      document: String(id.newsId),
      groupCount,
      lastWins: true,
      clock,
      keeper,
      random: Math.random,
    })
    let answer = await opened.load()
    if (isNone(answer)) {
      const fields = first()
      // With no first fields nothing is sent and the answer stays "none". Otherwise they are
      // written and loaded again, or the failed writing becomes the answer.
      const made = fields.length ? await initExtFields(id, fields) : answer
      if (isOk(made)) answer = await opened.load()
      else if (fields.length) answer = made
    }
    // A document without cells is kept too, so that sheets can be added to it. After any other
    // answer `cells` stays undefined, as `close` left it.
    if (isOk(answer) || isNone(answer)) {
      follow(opened)
      cells.value = opened
      schedule()
    }
    return answer
  }

  function schedule() {
    clearTimeout(timer)
    if (isSynced.value && cells.value) timer = setTimeout(refresh, isShown ? SHOWN : HIDDEN)
  }

  /** Fetches what others wrote; goes on by itself while the document is kept in step. */
  async function refresh() {
    clearTimeout(timer)
    // Remembered across the wait: if another document was opened meanwhile, its own timer is
    // running and this round must not set one.
    const opened = cells.value
    // A failure is swallowed here, so the next round is still scheduled.
    await opened?.refresh().catch(() => false)
    if (opened === cells.value) schedule()
  }

  function changeSynch() {
    isSynced.value = !isSynced.value
    toast(isSynced.value ? '打开实时同步' : '关闭实时同步')
    if (isSynced.value) void refresh()
    else clearTimeout(timer)
  }

  onPageShow(() => {
    // `isShown` must be read before it is set, so that only a return from hiding refreshes. When
    // the next round is scheduled it is true, and the short interval applies.
    if (!isShown) void refresh()
    isShown = true
  })
  onPageHide(() => {
    isShown = false
    void cells.value?.flush()
  })
  watch(network, (isOnline) => {
    if (!isOnline) return
    void cells.value?.flush()
    void refresh()
  })
  onBeforeUnmount(close)

  return { cells, groups, isSynced, isWaiting, open, close, refresh, changeSynch }
}
