import { onBeforeUnmount, shallowRef, type ShallowRef } from 'vue'
import { isOk, showRefusal } from '@/backend/answers'
import type { ExtJson } from '@/backend/operations'
import { onPageHide } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { rewrite, type Change } from '@/records/rewrite'
import { later } from '@/text/later'
import type { OpenedDocument } from './openDocument'

/** The title and the free record of an open document. Only what its page changes is written. */
export function useRecord(document: Readonly<ShallowRef<OpenedDocument | undefined>>) {
  const title = shallowRef('')
  const extJson = shallowRef<ExtJson>({})
  const titleSave = later(1000)

  async function save(
    change: Parameters<typeof rewrite>[1],
    opened = document.value,
  ): Promise<boolean> {
    if (!opened) return false
    const answer = await rewrite(opened.article.id, change)
    if (!isOk(answer)) showRefusal(answer)
    return isOk(answer)
  }

  function show({ article, extJson: stored }: OpenedDocument) {
    title.value = article.title
    extJson.value = stored
  }

  function rename(text: string) {
    const opened = document.value
    title.value = text
    if (!opened) return
    // Lists of records take the new title from here.
    for (const key of ['modtitle', 'modtitleAlbum']) {
      setStorage(key, `${opened.article.id}|${text}`)
    }
    titleSave(() => save({ title: text }, opened))
  }

  /** Changes keys of the free record as it is stored now; undefined from `change` writes nothing. */
  const saveExt = (change: (stored: ExtJson) => ExtJson | undefined, more: Change = {}) =>
    save((stored) => {
      const changed = change(stored.extJson ?? {})
      extJson.value = stored.extJson ?? {}
      if (!changed) return undefined
      // From its first save on, a document keeps the mode it was made in.
      const modeData = stored.extJson?.modeData ?? JSON.stringify(document.value?.mode)
      const next = { modeData, ...stored.extJson, ...changed }
      extJson.value = next
      return { ...more, postJsonString: JSON.stringify(next) }
    })

  onPageHide(titleSave.flush)
  onBeforeUnmount(titleSave.flush)

  return { title, extJson, show, rename, save, saveExt }
}
