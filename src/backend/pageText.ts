import { getStorage, setStorage } from '@/platform/storage'
import { parseStored } from '@/text/storedText'
import { answered, isOk, Refusal, type ApiResponse } from './answers'
import { cmsPage, type Id } from './operations'

/**
 * Shows the text that editors keep under a key: at once as this phone saw it last, then as it is now
 * when that differs. Gives the answer.
 */
export async function followPageText(key: Id, show: (text: string) => void): Promise<ApiResponse> {
  const place = `page-${key}`
  const known = getStorage<string>(place)
  if (known) show(known)
  const answer = await answered(cmsPage(key))
  if (!isOk(answer)) return answer
  const { content } = answer.data.info
  if (content === known) return answer
  show(content)
  setStorage(place, content)
  return answer
}

/** The text as it is now; without an answer, as this phone saw it last. Throws when it never did. */
export async function readPageText(key: Id): Promise<string> {
  let text: string | undefined
  const answer = await followPageText(key, (seen) => (text = seen))
  if (text === undefined) throw new Refusal(answer)
  return text
}

/** The list that editors keep under a key as JSON. Throws like `readPageText`. */
export async function readPageList<Row>(key: Id): Promise<Row[]> {
  const list = parseStored<Row[]>(await readPageText(key))
  return Array.isArray(list) ? list : []
}
