import { readPageText } from '@/backend/pageText'
import { draw } from '@/text/draw'
import { parseStored } from '@/text/storedText'

export interface WordGroup {
  title: string
  words: string[]
}

/** The groups of words that a page of the back end holds; none when it can't be read. */
export async function readWords(page: number): Promise<WordGroup[]> {
  const text = await readPageText(page).catch(() => '')
  const groups = parseStored<{ title?: string; name?: string; child?: string[] }[]>(text)
  return Array.isArray(groups)
    ? groups.map(({ title, name, child }) => ({ title: title ?? name ?? '', words: child ?? [] }))
    : []
}

/** So many different words, drawn from all groups. */
export const drawWords = (groups: readonly WordGroup[], count: number) =>
  draw([...new Set(groups.flatMap(({ words }) => words))], count)

const split = (text: string) => text.split(/[，,]/).filter((word) => word.trim())

export const hasWord = (text: string, word: string) => split(text).includes(word)

/** Adds a word to those in a text, or takes it out. */
export const toggleWord = (text: string, word: string) =>
  (hasWord(text, word) ? split(text).filter((one) => one !== word) : [...split(text), word]).join(
    '，',
  )
