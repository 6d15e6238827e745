import { answerLines } from '@/ai/answerReader'
import { isBlankHtml, isEditedHtml, plainText, textToHtml } from '@/text/html'
import type { Cell, ColumnSheet, GridSheet } from '../core/model'
import { bodyRows } from '../core/ops'
import type { AnswerReader } from './sheetFill'

const written = ({ html }: Cell) => (isEditedHtml(html) ? plainText(html, 'cell') : '')
/** Names of the template are as good as those that somebody wrote; its other texts only say what to write. */
const named = ({ html }: Cell) => plainText(html, 'cell')
const packed = (text: string, most: number) => text.replace(/[\s↵]/g, '').slice(0, most)

const sheetText = ({ columns }: ColumnSheet) =>
  columns
    .map(({ head, flow, summary }) => `${named(head)}，${written(flow)}，${written(summary)}，`)
    .join('')

export interface CellQuestion {
  prompt: string
  /** The cell that the answer goes to. */
  key: string
}

/**
 * What the AI is asked for one cell of a flow sheet; a text when something has to be written first.
 * The answer to a head goes below it.
 */
export function cellQuestion(sheet: ColumnSheet, key: string): CellQuestion | string {
  const isWhole = key === sheet.summary.key || key === sheet.golden.key
  const cells = sheet.columns.flatMap(({ head, flow, summary }) => [head, flow, summary])
  if (isWhole && !cells.some(written)) return '请先在 流水 中输入内容'
  if (key === sheet.summary.key) {
    const text = packed(sheetText(sheet), 7000)
    return { key, prompt: `${text}请对前面所有内容做一个摘要总结。不超过80字` }
  }
  if (key === sheet.golden.key) {
    const text = packed(sheetText(sheet), 7000)
    const wish = '写九行，写现代自由诗，不要写成律诗绝句。不超过150字。不要加注释说明'
    return { key, prompt: `${text}请根据前面所有内容写一首诗，${wish}` }
  }
  const column = sheet.columns.find((one) =>
    [one.head, one.flow, one.summary].some((cell) => cell.key === key),
  )
  if (!column) return '请先在 主题 中输入内容'
  const { head, flow, summary } = column
  if (key === summary.key) {
    const text = packed(`${named(head)}，${written(flow)}`, 900)
    return { key, prompt: `${text}请对前面所有内容做一个摘要总结。不超过20字` }
  }
  if (!named(head)) return '请先在 标题 中输入内容'
  const title = packed(named(head), 900)
  const prompt = key === flow.key ? `${title},${packed(written(flow), Infinity)}` : title
  return { key: flow.key, prompt }
}

/** What the AI is asked for the summary of a grid or for its nine lines. */
export function gridQuestion(sheet: GridSheet, key: string): CellQuestion | string {
  const cells = bodyRows(sheet).flatMap((row) => row.slice(1))
  const text = cells.map(written).join('')
  if (!text) return '请先在 表格 中输入内容'
  const wish =
    key === sheet.golden.key
      ? '请根据前面所有内容写一首诗，写九行，写现代自由诗，不要写成律诗绝句。不超过200字。不要加注释说明'
      : '请对前面所有内容做一个摘要总结，不超过200字。不要加注释说明'
  return { key, prompt: `${text}。${wish}` }
}

export const relatedHeadsPrompt = (title: string) =>
  `请输出9个与${packed(title, 900)}强相关的理性的内容，要求简明扼要，一行一个，不要有其他内容`

/** Writes an answer as paragraphs into a cell, behind this text. */
export function paragraphReader(key: string, before: string): AnswerReader {
  const start = isEditedHtml(before) && !isBlankHtml(before) ? before : ''
  let answer = ''
  return (added) => {
    answer += added.replace(/[*#{}]/g, '')
    const lines = answerLines(answer)
    return new Map([[key, start + lines.map((line) => `<p>${textToHtml(line)}</p>`).join('')]])
  }
}

/** Takes the title and the body from an answer "#### title #### body"; what else it says is dropped. */
export function splitScript(answer: string) {
  const [, title = '', body = ''] = answer.replace(/[{}*]/g, '').split('####')
  return { title: title.trim(), body: body.trim() }
}

/** Before its title a model says a word or two; one that says so much has left out the signs. */
const LONGEST_PREFACE = 300

/** Writes an answer into a composition, as plain words. */
export function scriptReader({ title, columns }: ColumnSheet): AnswerReader {
  let answer = ''
  return (added) => {
    answer += added
    const isBare = !answer.includes('####') && answer.length > LONGEST_PREFACE
    const script = isBare ? { title: '', body: answer.trim() } : splitScript(answer)
    const cells: [string, string][] = [
      [title.key, script.title],
      [columns[0]!.flow.key, script.body],
    ]
    return new Map(cells.filter(([, text]) => text))
  }
}

/** Writes each line of an answer into the head of a column, without the marks and words of a list. */
export function headsReader({ columns }: Pick<ColumnSheet, 'columns'>): AnswerReader {
  let answer = ''
  return (added) => {
    answer += added.replace(/["*]/g, '')
    const lines = answerLines(answer)
    const items = lines.flatMap((line) => /^\s*(?:\d+[.、)）]|[-•])\s*(.+)$/.exec(line)?.[1] ?? [])
    const heads = items.length ? items : lines
    return new Map(
      columns
        .slice(0, heads.length)
        .map(({ head }, at) => [head.key, `<p>${textToHtml(heads[at]!)}</p>`]),
    )
  }
}
