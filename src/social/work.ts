import { extractTextFromHTML, isBlankHtml, plainText } from '@/text/html'
import { textOf, type WritingSheet } from './writingBody'

// What a published writing shows of itself in lists. Its text tells it.

const SHORT = 50
const LABEL = '我的作品｜大风吹——成年人(19-120岁)'

/** Only Chinese words and signs. */
const inChinese = (html: string) => html.replace(/[^\u4e00-\u9fa5\u3000-\u301e\uff01-\uffee]/g, '')

export function summaryOf(sheets: readonly WritingSheet[]): string {
  const text = sheets.map(textOf).find((html) => !isBlankHtml(html))
  return text === undefined ? '' : `${inChinese(text).slice(0, SHORT)}...`
}

/** The first picture that was uploaded, by its address as it is stored. */
export const coverOf = (sheets: readonly WritingSheet[]): string =>
  sheets
    .map(textOf)
    .join('')
    .match(/<img\b[^>]*? src="(\/[^/"][^"]*)"/)?.[1] ?? ''

/** All that readers will read, for the list of unwelcome words. */
export const wordsOf = (sheets: readonly WritingSheet[]): string =>
  sheets
    .flatMap((sheet) => [extractTextFromHTML(sheet.biaoti ?? ''), plainText(textOf(sheet), 'cell')])
    .join()

/** By this a work is found, and the writing that it came from: its id is the fourth field. */
export const workKeywords = (age: string, duty: string, writing: string | number) =>
  [LABEL, ...[age, duty].map((said) => said.replaceAll(',', '，')), writing].join()

/** The writing that a work came from; "" when it came from none. */
export const writingOf = (keywords: string) => /^(?:[^,]*,){3}([1-9]\d*)$/.exec(keywords)?.[1] ?? ''
