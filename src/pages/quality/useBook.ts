/*
 * Opens a book, keeps its catalogue as a tree and as a flat list, and shows one chapter at a time.
 * load must come first, since openChapter does nothing without a book. Opening by index or by id
 * ends in openChapter, which asks for a login, fetches the text and saves the reading progress.
 * The right to read is asked separately and again whenever the token changes.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { isUndecided, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { findIndexById, findNodeById, flattenTree, type CatalogueNode } from '@/library/catalogue'
import {
  changeShelf,
  getGoodsCatalog,
  getPurchaseStatus,
  knownBook,
  gotoBuyQualityBook,
  mayRead,
} from '@/library/qualityBook'
import { chapterHtml } from '@/library/readingHtml'
import { openText } from '@/library/texts'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'

export const bookText = (id: Id) => `book-${id}`

/** An open book: its catalogue, the chapter that shows, and the way to the others. */
export function useBook() {
  // The loader below reads it when called, so load sets it before loadBook.
  let bookId: Id = 0
  const { value: book, problem, load: loadBook } = useAnswer(() => getGoodsCatalog(bookId))
  /** Undefined as long as nobody can say. */
  const isBuy = ref<boolean>()
  const chapter = shallowRef<Pick<CatalogueNode, 'id' | 'name'>>()
  const html = shallowRef('')
  const isFailed = ref(false)
  const chapters = computed(() => flattenTree(book.value?.list ?? []))
  const chapterIndex = computed(() => findIndexById(chapters.value, chapter.value?.id ?? 0))

  async function askPurchase() {
    const purchase = await getPurchaseStatus(store.token).catch(() => undefined)
    // A failed request leaves the last known answer in place.
    if (purchase) isBuy.value = mayRead(purchase)
  }

  let asked = 0
  /** Shows a chapter. The one before stays, with its title, until the new one is there. */
  async function openChapter(wanted: Pick<CatalogueNode, 'id' | 'name'> | null) {
    if (!wanted?.id || !book.value) return
    // Without a login the page counts as failed only if no chapter is showing yet.
    if (!(await requireLogin())) return void (isFailed.value = !html.value)
    // Taken after the login, so of several chapters asked for, the last to get here wins and
    // earlier texts are dropped.
    const mine = ++asked
    // The id of the chapter after the wanted one: for index 4 that of index 5, and undefined after
    // the last.
    const next = chapters.value[findIndexById(chapters.value, wanted.id) + 1]?.id
    const found = await openText(bookText(book.value.id), wanted.id, next)
    if (mine !== asked) return
    if ('html' in found) {
      chapter.value = { id: wanted.id, name: wanted.name }
      html.value = chapterHtml(found.html)
      isFailed.value = false
      void changeShelf(book.value, { readProgressChapterId: wanted.id })
      return
    }
    isFailed.value = !html.value
    // An undecided refusal is just shown; a definite one leads to buying the book.
    if (isUndecided(found.refusal)) showRefusal(found.refusal)
    else await gotoBuyQualityBook()
  }

  // An index before the first or past the last chapter gives null, which openChapter ignores.
  const openAt = (index: number) => openChapter(chapters.value[index] ?? null)
  const openById = (id: Id) => openChapter(findNodeById(book.value?.list ?? [], id))

  /** Waits for the back end only where the phone has no copy to begin with. */
  async function load(id: Id) {
    bookId = id
    void askPurchase()
    const known = knownBook(id)
    // Shows the known copy at once, while loadBook goes on in the background to renew it.
    if (known) book.value = known
    const reading = loadBook()
    if (!known) await reading
  }
  watch(
    () => store.token,
    () => void askPurchase(),
  )

  return {
    book,
    problem,
    isBuy,
    chapter,
    html,
    isFailed,
    chapters,
    chapterIndex,
    askPurchase,
    load,
    openChapter,
    openAt,
    openById,
  }
}
