import { ref, shallowRef } from 'vue'
import { randomReading, readHelp, readLibrary, type Reading } from './reading'
import { showActionSheet, toast, whileLoading } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { onPageShow, openPage } from '@/platform/pages'
import { getStorage, removeStorage } from '@/platform/storage'
import { isCaretSet } from '@/platform/system'

/** The help of a document's mode, and an article that the library hands over. */
export function useReading(helpId: () => string, modeId?: () => string | undefined) {
  const showHelp = ref(false)
  const helpContent = ref('')
  const reading = shallowRef<Reading>()

  async function gotoHelp() {
    showHelp.value = !showHelp.value
    if (!showHelp.value || helpContent.value) return
    const isWriting = isCaretSet()
    const content = await readHelp(helpId())
    // Whoever began to write meanwhile isn't pushed away from the line.
    if (!isWriting) await handRests()
    helpContent.value = content
    if (!content) showHelp.value = false
  }

  async function show(found: Promise<Reading | undefined>) {
    reading.value = await whileLoading(found)
    if (!reading.value) toast('暂时读不到文章，请稍后再试')
  }

  /** Opens an article of the library: one that the person looks for, or any. */
  async function readAny() {
    const way = await showActionSheet(['手动选择', '随机阅读'])
    if (way === 0) return openPage('/pages/kaiwei/index')
    await show(randomReading(modeId?.()))
  }

  onPageShow(async () => {
    const id = getStorage<string>('randid')
    if (!id) return
    const title = getStorage<string>('randtitle')
    removeStorage('randid')
    removeStorage('randtitle')
    await show(readLibrary(id, title))
  })

  return { showHelp, helpContent, reading, gotoHelp, readAny }
}
