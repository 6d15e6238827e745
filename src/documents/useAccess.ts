import { ref } from 'vue'
import { whileHere } from '@/platform/dialogs'
import { shareLink } from '@/platform/sharing'
import { spokenTitle } from '@/text/html'
import { tellAccess } from './publishLinked'
import { documentLink, sharePage } from './sharePage'
import type { SheetDocument } from './sheetDocument'

/** Whether others read a document of steps, and how they get its link. */
export function useAccess(
  { opened, record }: Pick<SheetDocument, 'opened' | 'record'>,
  {
    address,
    publish,
  }: {
    address: string
    /** What goes public with it; gives how many were refused. */ publish?: () => Promise<number>
  },
) {
  const showCopylink = ref(false)
  const isProcessing = ref(false)

  async function openBiao(isOpen: boolean) {
    if (!opened.value || isProcessing.value) return
    isProcessing.value = true
    if (await record.save({ isDraft: !isOpen })) {
      opened.value = { ...opened.value, isOpen }
      await tellAccess(isOpen, publish)
    }
    isProcessing.value = false
  }

  /** The dialog's button: hands out the link of a document that others may read. */
  async function confirmShare() {
    const { article: document, isOpen } = opened.value ?? {}
    if (isOpen) void sharePage({ title: record.title.value, address, document })
    return true
  }

  /** The same without asking where to. */
  async function shareToWX() {
    const document = opened.value?.article
    const url = document && (await whileHere(() => documentLink(address, document)))
    showCopylink.value = false
    if (url) await shareLink({ title: spokenTitle(record.title.value), url })
  }

  return { showCopylink, isProcessing, openBiao, confirmShare, shareToWX }
}

export type Access = ReturnType<typeof useAccess>
