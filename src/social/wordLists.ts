import { readPageText } from '@/backend/pageText'

const LISTS_PAGE = 2

export interface WordLists {
  /** Not for nicknames. */
  names: string[]
  /** Not for what people publish. */
  texts: string[]
}

export function parseWordLists(page: string): WordLists {
  const [names = [], texts = []] = page
    .split('——')
    .map((part) => part.split(/\r?\n/).filter((word) => word.trim()))
  return { names, texts }
}

/** The lists as the editors keep them; empty when they can't be read: the back end checks too. */
export const readWordLists = (): Promise<WordLists> =>
  readPageText(LISTS_PAGE).then(parseWordLists, () => ({ names: [], texts: [] }))

export const wordsIn = (text: string, words: readonly string[]) =>
  words.filter((word) => text.includes(word))

/** The text with one star in place of each listed word. */
export const maskWords = (text: string, words: readonly string[]) =>
  words.reduce((masked, word) => masked.replaceAll(word, '*'), text)
