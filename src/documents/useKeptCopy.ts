import type { Ref } from 'vue'
import { useLater } from '@/platform/useLater'
import { lastKnown } from '@/records/rewrite'
import type { OpenedDocument } from './openDocument'
import { keepAnswer } from './phoneCopy'

/** The phone's copy of a document follows what is stored: call it when that has changed. */
export function useKeptCopy(opened: Readonly<Ref<OpenedDocument | undefined>>) {
  const copying = useLater(3000) // once the hand rests
  return () => {
    const found = opened.value
    const stored = found && lastKnown(found.article.id)
    if (!stored) return
    const { info: article, extJson = {} } = stored
    copying(() => keepAnswer(`document-${article.id}`, { ...found, article, extJson }))
  }
}
