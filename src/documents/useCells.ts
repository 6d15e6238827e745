import { computed, onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { isNone, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import { documentCells, type CellRules, type DocumentCells } from './documentCells'
import type { OpenedDocument } from './openDocument'
import { toast } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { onBackPress, onPageHide, onPageShow } from '@/platform/pages'
import { network } from '@/platform/system'
import { findCell } from '@/sheets/core/cells'
import type { NewField } from '@/sheets/core/fields'
import type { Sheet } from '@/sheets/core/model'
import type { SheetNews } from '@/sheets/store/sheetStore'
import { cellInHand, closeOpenCell } from '@/sheets/ui/useOpenCell'
import { isBlankHtml } from '@/text/html'
import { later } from '@/text/later'
import { settleConflict } from './settleConflict'

const SHOWN = 2000
const HIDDEN = 28_000
/** A text that isn't accepted this long after the last key waits for the network. */
const SLOW = 5000

/** The cells of the open document, and how they keep up with what others write. */
export function useCells(saved: (key: string) => void) {
  const cells = shallowRef<DocumentCells>()
  const store = computed(() => cells.value?.store)
  const groups = shallowRef<readonly (readonly Sheet[])[]>([])
  const isSynced = ref(false)
  /** Typed texts wait on this phone for the network. */
  const isWaiting = ref(false)
  /** Cells whose text the back end doesn't take. */
  const refused = reactive(new Set<string>())
  const waitingSign = later(SLOW)
  const copy = later(SLOW)
  const look = later(SHOWN)
  let isShown = true
  let timer: ReturnType<typeof setTimeout> | undefined
  let release = () => {}

  function hear(from: DocumentCells, news: SheetNews) {
    if (news.type === 'refused') {
      refused.add(news.key)
      void handRests().then(() => showRefusal(news.answer as ApiResponse))
    }
    if (news.type === 'conflict') void settleConflict(from.store, news)
    if (news.type === 'conflict' || news.type === 'saved') refused.delete(news.key)
    if (!from.store.unsaved) refused.clear() // its author may have deleted the cell
    if (news.type === 'cells' || news.type === 'shape') groups.value = from.store.groups
    if (news.type === 'saved') {
      saved(news.key)
      copy(from.keep)
      // Whoever writes sees now and then what others wrote, also without keeping in step.
      if (!isSynced.value) look(refresh)
    }
    // What was refused doesn't wait for the network.
    if (from.store.unsaved && news.type !== 'refused') {
      waitingSign(() => (isWaiting.value = from.store.isWaiting))
    } else {
      waitingSign.cancel()
      isWaiting.value = false
    }
  }

  /** The last words go out, and then into the copy, which a slow line shows at the next visit. */
  function saveAll() {
    copy.flush()
    const { value: written } = cells
    if (written?.store.unsaved) void written.store.flush().then(written.keep)
  }

  function close() {
    clearTimeout(timer)
    release()
    waitingSign.cancel()
    look.cancel()
    saveAll()
    cells.value = undefined
    groups.value = []
    refused.clear()
    isWaiting.value = false
  }

  /** The answer says whether the document has cells; see `documentCells`. */
  async function open(
    document: OpenedDocument,
    rules: CellRules,
    first: () => NewField[],
  ): Promise<ApiResponse> {
    close()
    const opened = documentCells(document, rules)
    cells.value = opened
    release = opened.store.listen((news) => hear(opened, news))
    const answer = await opened.open(first)
    if (cells.value !== opened) return answer
    if (isOk(answer) || isNone(answer)) schedule()
    else close()
    return answer
  }

  function schedule() {
    clearTimeout(timer)
    // An old copy is replaced as soon as somebody answers, also when nobody asked to keep in step.
    if (!isSynced.value && !cells.value?.isKept) return
    if (cells.value) timer = setTimeout(refresh, isShown ? SHOWN : HIDDEN)
  }

  /** Fetches what others wrote; goes on by itself while the document is kept in step. */
  async function refresh() {
    clearTimeout(timer)
    const opened = cells.value
    await opened?.refresh().catch(() => {})
    if (opened === cells.value) schedule()
  }

  function keepInStep(isOn: boolean) {
    isSynced.value = isOn
    if (isOn) void refresh()
    else clearTimeout(timer)
  }

  function changeSynch() {
    keepInStep(!isSynced.value)
    toast(isSynced.value ? '打开实时同步' : '关闭实时同步')
  }

  /** What a page says about texts that are only on this phone. */
  const notice = computed(() => {
    if (refused.size) return '有文字没有存上，只留在这部手机里'
    return isWaiting.value || !network.value ? '文字先存在手机里，有网再发送' : undefined
  })

  onPageShow(() => {
    if (!isShown) void refresh()
    isShown = true
  })
  onPageHide(() => {
    isShown = false
    saveAll()
  })
  // What others changed too is asked about when its cell closes: here, not at the next visit.
  onBackPress(() => {
    const { unsaved = false, isWaiting = false } = cells.value?.store ?? {}
    if (!cellInHand.value || !unsaved || isWaiting) return false
    closeOpenCell()
    return true
  })
  watch(network, (isOnline) => {
    if (!isOnline) return
    void cells.value?.store.flush()
    void refresh()
  })
  // Who goes on with a text sees what others made of it. In an empty cell both texts are joined.
  watch(cellInHand, (key, before) => {
    // What others wrote there meanwhile waited for this.
    if (before) void cells.value?.store.flush()
    const found = isSynced.value ? [] : groups.value.flat().map((sheet) => findCell(sheet, key))
    if (found.some((cell) => cell && !isBlankHtml(cell.html))) void refresh()
  })
  onBeforeUnmount(close)

  return { store, groups, isSynced, notice, open, close, keepInStep, changeSynch }
}
