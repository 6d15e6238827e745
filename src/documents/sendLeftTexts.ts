import { isOk } from '@/backend/answers'
import { storageKeys } from '@/platform/storage'
import { parseAudio } from '@/records/audioLink'
import { store } from '@/session/store'
import { hasWriter } from '@/sheets/store/cellWriter'
import { unsentKey } from '@/text/ids'
import { cellRules, documentCells, type CellRules } from './documentCells'
import { openDocument, type OpenedDocument } from './openDocument'

const byKind: Partial<Record<string, (found: OpenedDocument) => CellRules>> = cellRules

/** The documents in whose cells this person wrote; what lost its place there isn't sent. */
function documentsLeft(keys: readonly string[], uid: string): Set<string> {
  const start = unsentKey(uid, '')
  const places = keys.filter((key) => key.startsWith(start)).map((key) => key.slice(start.length))
  return new Set(places.flatMap((place) => /^(\d+)-.*[^~]$/.exec(place)?.[1] ?? []))
}

/**
 * Sends what was typed without a network in documents that nobody has opened since the app was closed:
 * their author may look for it on another phone first.
 */
export async function sendLeftTexts() {
  const { uid } = store
  for (const id of documentsLeft(storageKeys(), uid)) {
    const found = await openDocument(id)
    if (!isOk(found)) continue
    const rules = byKind[parseAudio(found.data.article.audio).kind]?.(found.data)
    // An open page sends its texts by itself.
    if (!rules || store.uid !== uid || hasWriter(uid, id)) continue
    await documentCells(found.data, rules).store.load()
  }
}
