import { decodeHTML } from 'entities'
import { textToHtml } from '../../src/text/html.ts'
import { Refusal } from '../operation.ts'
import { eachText } from './storedTexts.ts'

// A browser needs a time that grows with the square of a paragraph's length where its scripts change, and of a
// word's length where its letters are joined or stacked.

const LONGEST_PARAGRAPH = 20_000
const LONGEST_WORD = 200

/** As the app writes them: with a style of its own a paragraph may go on in the line before. */
const end =
  /<(?:br|p|li|h\d|blockquote)(?: style=(?:"text-align: \w+;"|'margin-bottom:0\.3em'))?(?: ?\/)?>/i
/** What only chooses the look of the sign before, as in hearts and numbered keys, costs nothing. */
const joined =
  /(?![\p{Script=Latin}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]|\uFE0F|\u20E3)[\p{L}\p{M}]/gu

/** Whether letters without a blank take a phone seconds. */
const hasEndlessWord = (text: string): boolean =>
  text.length > LONGEST_WORD &&
  text
    .split(/[ \n]/)
    .some((word) => word.length > LONGEST_WORD && (word.match(joined)?.length ?? 0) > LONGEST_WORD)

/** Whether a phone would stand still over a text before it is drawn. */
export const isSlow = (html: string): boolean =>
  html.split(end).some((paragraph) => {
    const text = decodeHTML(paragraph.replace(/<[^<>]*>/g, ''))
    return text.length > LONGEST_PARAGRAPH || hasEndlessWord(text)
  })

export const tooSlow = () => new Refusal(413, '段落过长，请分段')

/** Refuses words that others' phones show as they were typed, each with its own line breaks. */
export function needQuick(text: string): void {
  if (isSlow(textToHtml(text))) throw tooSlow()
}

/** The texts of a value, each on a line of its own, and the names of its fields: some phones show those, too. */
export const linesIn = (value: unknown): string =>
  typeof value === 'object' && value
    ? Object.entries(value)
        .map(([name, one]) => `${name}\n${linesIn(one)}`)
        .join('\n')
    : String(value)

const isDrawable = (stored: string) => eachText(stored, (text) => !hasEndlessWord(text))

/** Refuses such words in a record that others than its author write, unless some stand there already. */
export function needDrawable(written: string, before: string): void {
  if (!isDrawable(written) && isDrawable(before)) throw tooSlow()
}
