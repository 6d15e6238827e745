/*
 * Sends what an earlier visit left in a document that is stored as one text, without showing a
 * page. sendWhole looks for the kept state and picks the way to read it, as sheets or as a
 * diagram; send then opens the document, checks for newer content, starts it and closes it. News
 * from that run renews the phone's copy or tells the author of refused words.
 */
import { refusedWords } from '@/backend/answers'
import type { Article } from '@/backend/operations'
import { getStorage } from '@/platform/storage'
import { lastKnown, type Change } from '@/records/rewrite'
import { store } from '@/session/store'
import { unsentKey } from '@/text/ids'
import { albumLayers } from './albumLayers'
import { kindIn } from './combinationTemplate'
import { hetuFields, newHetu, readHetu, type HetuContent } from './hetuContent'
import { jsonContent, type JsonContent } from './jsonContent'
import { keepLost } from './lostWords'
import type { OpenedDocument } from './openDocument'
import { isOnPage, openWhole } from './openWhole'
import { readerOf } from './parts'
import { renewCopy } from './phoneCopy'
import { tellPrivate } from './refusedWords'
import { sheetContent, type SheetContent } from './sheetContent'
import { leftStates, type WholeContent, type WholeNews } from './wholeDocument'

/** How a document that is kept whole is read, and which fields of its record follow from it. */
interface WholeKind<C extends WholeContent> {
  open: (text: string, changed: () => void) => C
  fields: (content: C, stored: Article) => Change
}

const diagrams: WholeKind<JsonContent<HetuContent>> = {
  open: (text, changed) =>
    jsonContent(text, (stored) => readHetu(stored, () => newHetu('hetu')), changed),
  fields: ({ value }, stored) => hetuFields(value.value, stored),
}

function sheets(found: OpenedDocument): WholeKind<SheetContent> {
  const kind = kindIn(found)
  const read = readerOf(kind)
  return {
    open(text, changed) {
      const options = { uid: store.uid, random: Math.random, changed }
      const content = sheetContent(read(text), options, read)
      // No page is there to ask which text should stay, so the person's own words are put aside
      // under the document's id.
      content.store.listen(
        (news) => news.type === 'conflict' && keepLost(found.article.id, news.mine),
      )
      return content
    },
    // Only an album has fields that follow from its content, taken from the first sheet of its
    // first group.
    fields: (content) => (kind === 'album' ? albumLayers(content.store.groups[0]?.[0]) : {}),
  }
}

async function send<C extends WholeContent>(
  { article: info, extJson }: OpenedDocument,
  { open, fields }: WholeKind<C>,
) {
  function hear(news: WholeNews) {
    const stored = lastKnown(info.id)
    if (news.type === 'saved' && stored)
      renewCopy(info.id, () => ({ article: stored.info, extJson: stored.extJson ?? {} }))
    // Any other refusal is told when the document opens.
    const words = news.type === 'refused' ? refusedWords(news.answer) : []
    if (words.length) void tellPrivate(words)
  }
  // Set while openWhole reads the text; the fields below depend on it, so they can't be worked out
  // earlier.
  let content: C
  let left: Change = {}
  const document = openWhole({ info, extJson }, (...text) => (content = open(...text)), {
    isUnseen: true,
    hasSnapshots: false,
    // Restored fields come first, so that those worked out from the present content win where both
    // have one.
    fields: (stored) => ({ ...left, ...fields(content, stored) }),
    restored: (found) => (left = found),
    tell: hear,
  })
  await document.check() // another window or phone may be writing there
  // A page may have opened during the check. It sends the words itself, and starting here too
  // would make two writers.
  if (!isOnPage(info.id)) document.start()
  await document.close()
}

/** Sends what an earlier visit left in a document that is kept whole, as its page would. */
export async function sendWhole(found: OpenedDocument) {
  const [kept] = leftStates(getStorage(unsentKey(store.uid, 'whole', found.article.id)))
  // Returns before anything is opened, so the kept state stays in storage.
  if (!kept || !found.isMine) return
  await ('text' in (kept.content as object) ? send(found, sheets(found)) : send(found, diagrams))
}
