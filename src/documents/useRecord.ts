import { onBeforeUnmount, shallowRef, watch, type ShallowRef } from 'vue'
import { isOk, NO_ANSWER, showRefusal, type ApiResponse } from '@/backend/answers'
import type { ArticleDetail, ExtJson } from '@/backend/operations'
import { onPageHide } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { network } from '@/platform/system'
import { rewrite, type Change } from '@/records/rewrite'
import { store } from '@/session/store'
import { unsentKey } from '@/text/ids'
import { later } from '@/text/later'
import type { OpenedDocument } from './openDocument'

const unsentTitle = ({ article }: OpenedDocument) => unsentKey(store.uid, 'title', article.id)
const unsentWriting = ({ article }: OpenedDocument) => unsentKey(store.uid, 'writing', article.id)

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

  /** Shows a document that was read, with what was typed here and never left this phone. */
  function show(found: OpenedDocument) {
    title.value = given = getStorage<string>(unsentTitle(found)) || found.article.title
    const aiWriteData = getStorage<string>(unsentWriting(found))
    extJson.value = { ...found.extJson, ...(aiWriteData && { aiWriteData }) }
    resend(found)
  }

  function resend(opened: OpenedDocument) {
    const text = getStorage<string>(unsentTitle(opened))
    if (text) void saveTitle(text, opened)
    const writing = getStorage<string>(unsentWriting(opened))
    if (writing) void saveWriting(writing, opened)
  }

  /** Writes a text, which stays on this phone until somebody answers. */
  async function send(key: string, text: string, write: () => Promise<ApiResponse>) {
    try {
      setStorage(key, text)
    } catch (error) {
      console.error('an unsent text was not kept', error) // the store is full: it is still sent
    }
    const answer = await write()
    if (answer.code === NO_ANSWER) return
    if (getStorage(key) === text) removeStorage(key)
    if (!isOk(answer)) showRefusal(answer)
  }

  const saveTitle = (text: string, opened: OpenedDocument) =>
    send(unsentTitle(opened), text, () => rewrite(opened.article.id, { title: text }))

  /** The longer text that the AI and the person write for the document. */
  async function saveWriting(aiWriteData: string, opened = document.value) {
    if (!opened) return
    const change = extChange(() => ({ aiWriteData }))
    await send(unsentWriting(opened), aiWriteData, () => rewrite(opened.article.id, change))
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

  const extChange =
    (change: (stored: ExtJson) => ExtJson | undefined, more: Change = {}) =>
    (stored: ArticleDetail): Change | undefined => {
      const changed = change(stored.extJson ?? {})
      extJson.value = stored.extJson ?? {}
      if (!changed) return undefined
      // From its first save on, a document keeps the mode it was made in.
      const modeData = stored.extJson?.modeData ?? JSON.stringify(document.value?.mode)
      const next = { modeData, ...stored.extJson, ...changed }
      extJson.value = next
      return { ...more, postJsonString: JSON.stringify(next) }
    }

  /** Changes keys of the free record as it is stored now; undefined from `change` writes nothing. */
  const saveExt = (...change: Parameters<typeof extChange>) => save(extChange(...change))

  watch(network, (isOnline) => {
    if (isOnline && document.value) resend(document.value)
  })
  onPageHide(titleSave.flush)
  onBeforeUnmount(titleSave.flush)

  return { title, extJson, show, rename, endRename, save, saveExt, saveWriting }
}
