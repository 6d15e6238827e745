import { ref, watch, type Ref } from 'vue'
import { isOk, refusedWords, showRefusal } from '@/backend/answers'
import { confirmed } from '@/platform/dialogs'
import { parseAudio } from '@/records/audioLink'
import { lastKnown, rewrite } from '@/records/rewrite'
import { allCells } from '@/sheets/core/cells'
import { shareCopy } from './shareCopy'
import { copyAddress } from './shareLink'
import { sharePage } from './sharePage'
import { tellAccess } from './publishLinked'
import type { SheetDocument } from './sheetDocument'

interface Uses {
  /** Where the document opens by itself; it may lie in another page. */
  address: () => string
  toSquare?: () => void
  save: () => Promise<unknown>
  /** Takes the refused words out of the document's own texts. */
  clean: (without: (text: string) => string) => void
  /** What goes public with it; gives how many were refused. */
  publish?: () => Promise<number>
  /** Words that may not be published, also those that a save was refused for. */
  errorArr?: Ref<string[]>
}

/** For documents of sheets. */
export const sheetCleaner =
  ({ cells }: Pick<SheetDocument, 'cells'>): Uses['clean'] =>
  (without) => {
    for (const { key, html } of cells.groups.value.flat().flatMap(allCells)) {
      if (without(html) !== html) cells.store.value?.edit(key, { html: without(html) })
    }
  }

/** Showing a document of one's own to others: for good, or a private one for a day. */
export function useSharing(
  { opened, record }: Pick<SheetDocument, 'opened' | 'record'>,
  { address, toSquare, save, clean, publish, errorArr = ref([]) }: Uses,
) {
  const showCopylink = ref(false)

  function show(isOpen: boolean) {
    if (!opened.value) return
    opened.value = { ...opened.value, isOpen }
  }

  /** A save may have made the document private, for words that nobody else may read. */
  function follow() {
    const stored = opened.value && lastKnown(opened.value.article.id)
    if (stored) show(!stored.info.isDraft)
  }
  watch(showCopylink, (isAsked) => isAsked && follow())

  async function openBiao(isOpen: boolean) {
    const document = opened.value
    if (!document) return
    show(isOpen)
    await save()
    const answer = await rewrite(document.article.id, { isDraft: !isOpen })
    if (isOk(answer)) return tellAccess(isOpen, publish)
    show(!isOpen)
    errorArr.value = refusedWords(answer)
    showRefusal(answer)
  }

  /** The document's texts without the words that were refused. */
  async function addErrorTips() {
    const words = errorArr.value
    const without = (text: string) => words.reduce((rest, word) => rest.replaceAll(word, ''), text)
    clean(without)
    const title = without(record.title.value)
    if (title !== record.title.value) record.rename(title)
    errorArr.value = []
    await save()
    await confirmed({ content: '违禁词已清除，可重新分享', showCancel: false })
  }

  /** Hands out the link, unless the person closes the dialog meanwhile; true when there is one. */
  async function copyShortlink(): Promise<boolean> {
    await save()
    await save() // what was refused goes in privately
    if (!showCopylink.value) return false
    follow()
    const document = opened.value
    if (!document) return false
    const title = record.title.value
    if (document.isOpen) {
      void sharePage({ title, address: address(), document: document.article, toSquare })
      return true
    }
    const answer = await shareCopy(document.article.id)
    if (!showCopylink.value) return false
    if (isOk(answer)) {
      void sharePage({
        title,
        address: copyAddress(address(), answer.data),
        document: parseAudio(document.article.audio).kind === 'album' ? 'album copy' : 'copy',
        toSquare,
      })
    } else showRefusal(answer)
    errorArr.value = refusedWords(answer)
    return isOk(answer)
  }

  return { showCopylink, errorArr, openBiao, addErrorTips, copyShortlink }
}

export type Sharing = ReturnType<typeof useSharing>
