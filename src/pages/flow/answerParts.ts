// What of an assistant's answer is a table and what is talk. Everything here depends on the text so far
// alone, so that it doesn't matter in which pieces an answer came.
import type { AnswerReader } from '@/sheets/fill/sheetFill'
import type { Sheet } from '@/sheets/core/model'
import { isGrid } from '@/sheets/core/cells'
import { escapeHtml } from '@/text/html'

const marks = [
  /#{1,6}\s/,
  /\*\*[^*]+\*\*|__[^_]+__/,
  /\*[^*]+\*|_[^_]+_/,
  /^\s*(?:[*+-]|\d+\.)\s/m,
  /```[^]*?```|`[^`]+`/,
  /\[[^\][]*\]\([^()]*\)/,
]

export const detectContentFormat = (text: unknown): 'markdown' | 'text' =>
  typeof text === 'string' && marks.some((mark) => mark.test(text)) ? 'markdown' : 'text'

const ASSISTANT = /##\s*助手\s*(提炼空间编码|解构|归纳提醒|思考结论|推演结论|归纳方案全景|整理思考)/

export interface AnswerParts {
  /** Goes into a table. */
  table: string
  /** Goes into a bubble below it. */
  talk: string
}

/** `isSimple`: the table takes plain sections, also an answer without a heading. */
export function splitAnswer(answer: string, isSimple = false): AnswerParts {
  // What an answer that is only marks so far will be isn't clear yet.
  if (/^\s*#{0,6}\s*$/.test(answer)) return { table: '', talk: '' }
  const end = ASSISTANT.exec(answer)?.index ?? answer.length
  const [table, talk] = [answer.slice(0, end), answer.slice(end)]
  const isTable = isSimple ? detectContentFormat(table) === 'markdown' : /^\s*#{1,3}\s/m.test(table)
  return isTable ? { table, talk } : { table: '', talk: answer }
}

export interface AnswerSection {
  title: string
  paragraphs: string[]
}

const blocksOf = (text: string) =>
  text
    .split(/\n[^\S\n]*\n/)
    .map((block) => block.trim())
    .filter(Boolean)

const sentencesOf = (block: string) => {
  const sentences = (block.match(/[^。！？\n]+[。！？]*/g) ?? []).flatMap((one) => one.trim() || [])
  return sentences.length ? sentences : [block]
}

/** An answer in plain sections: each heading of the third level with its sentences. */
export function parseMarkdownContent(text: string): AnswerSection[] {
  const [before = '', ...sections] = text.split(/^[^\S\n]*###[^\S\n]+(?=\S)/m)
  if (!sections.length) return [{ title: '默认部分', paragraphs: blocksOf(before) }]
  return sections.map((section) => {
    const cut = section.indexOf('\n')
    const [title, body] = cut < 0 ? [section, ''] : [section.slice(0, cut), section.slice(cut)]
    return { title: title.trim(), paragraphs: blocksOf(body).flatMap(sentencesOf) }
  })
}

const paragraph = (text: string) => `<p>${escapeHtml(text)}</p>`

/** Lays plain sections into a sheet: a row for each, or a column. */
export function sectionReader(sheet: Sheet): AnswerReader {
  let answer = ''
  let before: ReadonlyMap<string, string> = new Map()
  return (added) => {
    answer += added
    const texts = new Map<string, string>()
    parseMarkdownContent(answer).forEach(({ title, paragraphs }, at) => {
      if (isGrid(sheet)) {
        const [head, ...cells] = sheet.layers[0]?.rows[at + 1] ?? []
        if (head) texts.set(head.key, paragraph(title))
        cells.forEach(({ key }, place) => {
          if (paragraphs[place]) texts.set(key, paragraph(paragraphs[place]))
        })
      } else if (sheet.kind !== 'lian' && sheet.columns[at]) {
        const { head, flow } = sheet.columns[at]
        texts.set(head.key, paragraph(title))
        if (paragraphs.length) texts.set(flow.key, paragraph(paragraphs.join('')))
      }
    })
    // The start of a heading looked like a sentence.
    const gone = [...before.keys()].filter((key) => !texts.has(key))
    before = texts
    return new Map([...texts, ...gone.map((key) => [key, ''] as const)])
  }
}
