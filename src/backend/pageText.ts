import { getStorage, setStorage } from '@/platform/storage'
import { parseStored } from '@/text/storedText'
import { isOk } from './answers'
import { cmsPage, type Id } from './operations'

/**
 * Shows the text that editors keep under a key: at once as this phone saw it last, then as it is now
 * when that differs. False when it couldn't be read.
 */
export async function followPageText(key: Id, show: (text: string) => void): Promise<boolean> {
  const place = `page-${key}`
  const known = getStorage<string>(place)
  if (known) show(known)
  const answer = await cmsPage(key).catch(() => undefined)
  if (!isOk(answer)) return false
  const { content } = answer.data.info
  if (content === known) return true
  show(content)
  try {
    setStorage(place, content)
  } catch {
    // A full store: the next start waits for the answer.
  }
  return true
}

/** The text as it is now; without an answer, as this phone saw it last. Throws when it never did. */
export async function readPageText(key: Id): Promise<string> {
  let text: string | undefined
  await followPageText(key, (seen) => (text = seen))
  if (text === undefined) throw new Error(`page ${key} can't be read`)
  return text
}

/** The list that editors keep under a key as JSON; empty when nobody can tell. */
export async function readPageList<Row>(key: Id): Promise<Row[]> {
  const list = parseStored<Row[]>(await readPageText(key).catch(() => ''))
  return Array.isArray(list) ? list : []
}
