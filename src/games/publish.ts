import { isOk, refusedWords, type ApiResponse } from '@/backend/answers'
import type { ArticleDetail, Id } from '@/backend/operations'
import { readRecord, rewrite } from '@/records/rewrite'
import { store } from '@/session/store'
import { parseStored, writeStored } from '@/text/storedText'
import { linksOf } from './playFields'
import { fieldsIn, stepsIn, type Steps } from './steps'

/** The records that one of a play consists of: linked ones, its steps, and flows behind its cells. */
export function partsOf({ info }: ArticleDetail): number[] {
  const content = parseStored<Steps>(info.content)
  const steps = [content, ...(fieldsIn(content) ?? [])].flatMap(stepsIn).map(({ id }) => Number(id))
  const cells = Array.from(info.content.matchAll(/"lsid":\s*"?(\d+)/g), ([, id]) => Number(id))
  return [...new Set([...linksOf(info), ...steps, ...cells])].filter((id) => id > 0)
}

const without = (text: string, words: string[]) =>
  words.reduce((rest, word) => rest.replaceAll(word, ''), text)

/** Takes words out of all texts inside a value, and leaves its form alone. */
function cleaned(value: unknown, words: string[]): unknown {
  if (typeof value === 'string') return without(value, words)
  if (Array.isArray(value)) return value.map((entry) => cleaned(entry, words))
  if (!value || typeof value !== 'object') return value
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, cleaned(one, words)]))
}

export function cleanContent(content: string, words: string[]): string {
  const stored = parseStored(content)
  return typeof stored === 'object' ? writeStored(cleaned(stored, words)) : without(content, words)
}

/** Whether the person lets these words go from what they wrote. */
type MayClean = (words: string[]) => Promise<boolean>

/** Banned words keep a record from being published: they are taken out if its author allows it, twice at most. */
async function show(id: Id, isDraft: boolean, mayClean?: MayClean): Promise<ApiResponse> {
  let answer = await rewrite(id, { isDraft })
  for (let tries = 0; tries < 2; tries++) {
    const words = refusedWords(answer)
    if (!words.length || !(await mayClean?.(words))) break
    answer = await rewrite(id, ({ info }) => ({
      isDraft,
      title: without(info.title, words),
      content: cleanContent(info.content, words),
    }))
  }
  return answer
}

/**
 * Opens a play to whoever has its link, or closes it, with all that belongs to it. Only the play itself
 * decides on the answer: a part that is refused stays as it was.
 */
export async function publish(id: Id, isOpen: boolean, mayClean?: MayClean): Promise<ApiResponse> {
  const first = await show(id, !isOpen, mayClean)
  if (!isOk(first)) return first
  const seen = new Set([Number(id)])
  for (const one of seen) {
    const answer = await readRecord(one)
    if (!isOk(answer) || String(answer.data.info.uid) !== store.uid) continue
    if (one !== Number(id) && answer.data.info.isDraft === isOpen)
      await show(one, !isOpen, mayClean)
    // Where others write, too, they may have put the number of a diary.
    if (answer.data.info.organizeEditable) continue
    for (const part of partsOf(answer.data)) seen.add(part)
  }
  return first
}
