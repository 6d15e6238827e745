import { onBeforeUnmount, shallowRef, watch, type ShallowRef } from 'vue'
import { isOk, NO_ANSWER, showRefusal } from '@/backend/answers'
import type { ExtJson } from '@/backend/operations'
import { onPageHide } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { network } from '@/platform/system'
import { rewrite, type Change } from '@/records/rewrite'
import { store } from '@/session/store'
import { unsentKey } from '@/text/ids'
import { later } from '@/text/later'
import type { OpenedDocument } from './openDocument'

const unsentTitle = ({ article }: OpenedDocument) => unsentKey(store.uid, 'title', article.id)

/** The title and the free record of an open document. Only what its page changes is written. */
export function useRecord(document: Readonly<ShallowRef<OpenedDocument | undefined>>) {
  const title = shallowRef('')
  /** The title before somebody began to change it. */
  let given = ''
  const extJson = shallowRef<ExtJson>({})
  const titleSave = later(1000)

  async function save(change: Parameters<typeof rewrite>[1]): Promise<boolean> {
    const opened = document.value
    if (!opened) return false
    const answer = await rewrite(opened.article.id, change)
    if (!isOk(answer)) showRefusal(answer)
    return isOk(answer)
  }

  /** Shows a document that was read; a title that never left this phone goes on its way again. */
  function show(found: OpenedDocument) {
    const unsent = getStorage<string>(unsentTitle(found))
    title.value = given = unsent || found.article.title
    extJson.value = found.extJson
    if (unsent) void saveTitle(unsent, found)
  }

  async function saveTitle(text: string, opened: OpenedDocument) {
    const answer = await rewrite(opened.article.id, { title: text })
    if (answer.code === NO_ANSWER) return
    if (getStorage(unsentTitle(opened)) === text) removeStorage(unsentTitle(opened))
    if (!isOk(answer)) showRefusal(answer)
  }

  function rename(typed: string) {
    const opened = document.value
    if (!opened) return
    title.value = typed
    // While somebody retypes a title it is empty for a moment; the old one stays until there are words.
    const text = typed.trim() ? typed : given
    // Lists of records take the new title from here.
    for (const key of ['modtitle', 'modtitleAlbum']) {
      setStorage(key, `${opened.article.id}|${text}`)
    }
    setStorage(unsentTitle(opened), text)
    titleSave(() => saveTitle(text, opened))
  }

  /** A title that was left empty is the old one again. */
  function endRename() {
    if (title.value.trim()) given = title.value
    else title.value = given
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

  watch(network, (isOnline) => {
    const opened = document.value
    const unsent = isOnline && opened && getStorage<string>(unsentTitle(opened))
    if (unsent) void saveTitle(unsent, opened)
  })
  onPageHide(titleSave.flush)
  onBeforeUnmount(titleSave.flush)

  return { title, extJson, show, rename, endRename, save, saveExt }
}
