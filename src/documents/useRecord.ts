import { shallowRef, type ShallowRef } from 'vue'
import { isOk, isUndecided, showRefusal } from '@/backend/answers'
import { keptCall } from '@/backend/keptCall'
import type { ExtJson, Id } from '@/backend/operations'
import { onPageReturn } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { useLater } from '@/platform/useLater'
import { renameFavorite } from '@/records/favourites'
import { keptMode } from '@/records/modeTemplate'
import { newTitleOf } from '@/records/recordActions'
import { lastKnown, readRecord, rewrite, type Change, type Changing } from '@/records/rewrite'
import { unsentKey } from '@/text/ids'
import type { OpenedDocument } from './openDocument'
import { messagesPart, textParts, type PartSaver, type TextName } from './panelParts'
import { renewCopy } from './phoneCopy'

async function writeTitle(id: Id, title: string) {
  const answer = await rewrite(id, { title })
  if (isOk(answer)) {
    renewCopy(id, ({ article }) => ({ article: { ...article, title } }))
    void renameFavorite(id, title)
  }
  return answer
}
/** From its first save on, a document keeps the mode it was made in. */
const modeOf = ({ mode, isLinkMode }: OpenedDocument) => (isLinkMode ? undefined : keptMode(mode))

const sendTitle = keptCall('title', writeTitle, { isWhole: true })

/** The title and the free record of an open document. Only what its page changes is written. */
export function useRecord(
  document: Readonly<ShallowRef<OpenedDocument | undefined>>,
  /** A title that was typed here has been stored. */
  renamed?: () => void,
) {
  const title = shallowRef('')
  /** The title before somebody began to change it. */
  let given = ''
  const extJson = shallowRef<ExtJson>({})
  const titleSave = useLater(1000)

  async function save(change: Change | Changing): Promise<boolean> {
    const opened = document.value
    if (!opened) return false
    const answer = await rewrite(opened.article.id, change)
    return isOk(answer) || showRefusal(answer)
  }

  /** Earlier versions kept an unsent title and written text under keys of their own. */
  function sendOld(found: OpenedDocument) {
    const take = (name: string) => {
      const key = unsentKey(getStorage<string>('uid'), name, found.article.id)
      const text = getStorage<string>(key)
      removeStorage(key)
      return text
    }
    const [oldTitle, writing] = [take('title'), take('writing')]
    if (oldTitle) void saveTitle(oldTitle, found)
    if (writing) void saveWriting(writing, String(found.extJson.aiWriteData ?? ''))
  }

  /** Shows a document that was read, with what was typed here and never left this phone. */
  function show(found: OpenedDocument) {
    sendOld(found)
    const { article, extJson: stored } = found
    title.value = given = sendTitle.waiting(article.id) ?? article.title
    const parts = [messagesPart, ...Object.values(textParts)]
    extJson.value = parts.reduce((all, part) => part.withUnsent(article.id, all), stored)
  }

  /** The free record as it was written last; `own` are the parts that this page sent. */
  function learn({ article }: OpenedDocument, own: ExtJson = {}) {
    const stored = lastKnown(article.id)?.extJson
    if (!stored || document.value?.article.id !== article.id) return
    // What hasn't changed stays the same object: panels know their own list by that.
    const shown = { ...extJson.value, ...own }
    const isSame = (key: string) => JSON.stringify(stored[key]) === JSON.stringify(shown[key])
    extJson.value = Object.fromEntries(
      Object.keys(stored).map((key) => [key, isSame(key) ? shown[key] : stored[key]]),
    )
  }

  /** Saves what a panel holds, beside what others change in the same part. */
  function partSaver<Value>(key: string, part: { saver: () => PartSaver<Value> }) {
    const send = part.saver()
    return async (value: Value, handed?: Value): Promise<boolean> => {
      const opened = document.value
      if (!opened) return false
      const modeData = extJson.value.modeData ? undefined : modeOf(opened)
      const answer = await send(opened.article.id, value, handed, modeData)
      if (isOk(answer)) learn(opened, { [key]: value })
      else if (!isUndecided(answer)) showRefusal(answer)
      return isOk(answer)
    }
  }

  async function saveTitle(text: string, { article }: OpenedDocument) {
    const answer = await sendTitle(article.id, text)
    if (!isOk(answer) && !isUndecided(answer)) showRefusal(answer)
    return isOk(answer)
  }

  function rename(typed: string) {
    const opened = document.value
    if (!opened) return
    title.value = typed
    // While somebody retypes a title it is empty for a moment; the old one stays until there are words.
    const text = newTitleOf(opened.article, typed.trim() ? typed : given)
    // Lists of records take the new title from here.
    for (const key of ['modtitle', 'modtitleAlbum']) {
      setStorage(key, `${opened.article.id}|${text}`)
    }
    sendTitle.keep(opened.article.id, text)
    titleSave(async () => (await saveTitle(text, opened)) && typed.trim() && renamed?.())
  }

  // Another phone or a list may have renamed it; what is being typed stays. For readers each look counts.
  onPageReturn(async () => {
    const opened = document.value
    if (!opened?.isMine || title.value !== given) return
    const { id } = opened.article
    const answer = await readRecord(id)
    const isTyped = title.value !== given || sendTitle.waiting(id) !== undefined
    if (isOk(answer) && document.value === opened && !isTyped)
      title.value = given = answer.data.info.title
  })

  /** A title that was left empty is the old one again. */
  function endRename() {
    if (title.value.trim()) given = title.value
    else title.value = given
  }

  /** What a title that was left empty becomes, where the old one doesn't come back. */
  function clearTitle(text: string) {
    const isKnown = given === text
    title.value = given = text
    if (!isKnown) rename(text)
  }

  /** Changes keys of the free record as it is stored now; undefined from `change` writes nothing. */
  async function saveExt(
    change: (stored: ExtJson) => ExtJson | undefined,
    more: Change = {},
  ): Promise<boolean> {
    const opened = document.value
    if (!opened) return false
    const isSaved = await save(({ extJson: stored = {} }) => {
      const changed = change(stored)
      if (!changed) return undefined
      const modeData = stored.modeData ?? modeOf(opened)
      return { ...more, postJsonString: JSON.stringify({ modeData, ...stored, ...changed }) }
    })
    learn(opened)
    return isSaved
  }

  /** Takes in what others have written in one part of the free record. */
  async function renewExt(key: string) {
    const opened = document.value
    const answer = opened && (await readRecord(opened.article.id))
    if (!answer || !isOk(answer) || document.value !== opened) return
    extJson.value = { ...extJson.value, [key]: answer.data.extJson?.[key] }
  }

  const textSaver = (name: TextName) => partSaver(name, textParts[name])
  const saveWriting = textSaver('aiWriteData')
  /** Where the phone keeps one of these texts while it is being typed. */
  const typedKey = (name: TextName) =>
    unsentKey(getStorage<string>('uid'), 'typed', document.value?.article.id ?? '', name)

  return {
    title,
    extJson,
    show,
    rename,
    endRename,
    clearTitle,
    save,
    saveExt,
    renewExt,
    saveMessages: partSaver('messages', messagesPart),
    saveWriting,
    textSaver,
    typedKey,
  }
}
