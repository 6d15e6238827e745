// Reads the outline out of what models really answer. They keep to the layout more or less: they number
// otherwise, print in bold, leave headings out, draw tables, and add words to the person.
// `MarkdownParser` reads the layout itself, letter for letter.
import { escapeHtml } from '@/text/html'
import type { AnswerOutline, OutlinePoint, OutlineTheme } from './outline'

/** How far the answer was read. Never changed in place, so that an unfinished line can be tried out. */
interface Reading {
  themes: OutlineTheme[]
  /** The numbers that the headings of the themes bear; -1 for one without. */
  numbers: number[]
  /** How many "#" a theme begins with. */
  depth: number
  /** What the last theme's points are written as; plain text counts until something better comes. */
  points: 'text' | 'items' | 'headings'
  /** The place of the theme whose summary follows on the next line; else -1. */
  summaryOf: number
  part: 'themes' | 'sentence' | 'poem'
  sentence: string[]
  poem: string[]
  /** What follows is for the person, not for the sheet. */
  isAside: boolean
  /** How the answer reads if the goodbye before was part of it, as it is when the answer goes on. */
  otherwise?: Reading
  after: 'line' | 'blank' | 'row'
}

const unread: Reading = {
  themes: [],
  numbers: [],
  depth: 2,
  points: 'text',
  summaryOf: -1,
  part: 'themes',
  sentence: [],
  poem: [],
  isAside: false,
  after: 'line',
}

/** "1 ", "1.1 ", "二、"; but neither "8:00" nor "3个月". */
const NUMBER =
  /^[（(]?(\d+|[零一二三四五六七八九十](?=[、.)） ]))([.．]\d+)?(?:\s*(?:[、)）]|[.：:](?!\d))|\s|$|(?=[\u4e00-\u9fa5])(?![个天周月年小分点岁次步]))\s*/
const MARK = /^(?:\d+[.、]?\s*)?(最终总结|总结提炼|诗歌创作)\s*(?:[：:]\s*(.*))?$/
const SUMMARY = /^主题\s*([\d一二三四五六七八九十]*)\s*的?总结\s*[：:]\s*(.*)$/
const BARE_SUMMARY = /^()(?:总结|小结)\s*[：:]\s*(.*)$/
const ITEM = /^(?:\d+[.、)）]|[-—•*])\s+(.*)$/
const LABEL = /^\s*\*\*[^*]+\*\*\s*([：:]|$)/
/** What models say to the person before and after what was asked for. */
const GREETING = /^(好的|当然|没问题|以下|下面)[^]*[：:！!]$/
/** A goodbye speaks of the answer and of who wrote it; advice may begin with the same words. */
const FAREWELL = new RegExp(
  [
    '^希望.{0,12}(帮到|帮助|帮上)[你您]',
    '^希望(以上|上述|这|本|能?够?对[你您]).{0,20}(帮助|帮到|有用|启发|参考)',
    '^以上.*(供.{0,2}参考|全部内容|告诉我|需要我)',
    '^(如果|如需|如有|还?需要我)(?!我).*([，,请]|可以?|随时|欢迎|直接|尽管)(告诉|联系|找|问)我',
    '^(如果[你您需]|如需|如有).*(需要我|我(还|也)?(可以|能)(再|继续|帮|为|把|给)|(欢迎|请)(继续|随时)提)',
    '^(还?需要我|要不要我).*[吗？?]$',
    '^[（(]?注[：:].*(供.{0,2}参考|告诉我|需要我|\\d字)',
  ].join('|'),
)

const numberOf = (text: string) =>
  /^\d+$/.test(text) ? Number(text) : '零一二三四五六七八九十'.indexOf(text || '无')
const asName = (text: string) => text.replace(/[\s#：:。]+$/, '')
const withoutMarks = (text: string) =>
  text
    .replace(/\*\*|`/g, '')
    .replace(/<br\s*\/?>/gi, ' ')
    .replace(/^>\s*/, '')
    .trim()

/** Whether the open theme or block has words of its own already. */
const isBegun = ({ part, themes, sentence, poem }: Reading) =>
  (part === 'themes' ? (themes.at(-1)?.points ?? []) : part === 'poem' ? poem : sentence).length > 0

function readLine(reading: Reading, raw: string): Reading {
  if (!reading.otherwise) return readNext(reading, raw)
  const otherwise = readNext(reading.otherwise, raw, true)
  const text = withoutMarks(raw.replace(/^[\s#]+/, ''))
  const goesOn = /^\s*#/.test(raw) || MARK.test(text) || SUMMARY.test(text)
  return goesOn && reading.part !== 'poem' ? otherwise : { ...reading, otherwise }
}

function readNext(reading: Reading, raw: string, isNoGoodbye = false): Reading {
  const line = raw.trim()
  const { part, after } = reading
  if (!line) {
    const isVerse = part === 'poem' && reading.poem.length && !reading.isAside
    return { ...reading, after: 'blank', poem: isVerse ? [...reading.poem, ''] : reading.poem }
  }
  // The end of a block of code, or a line across the page: up to the next heading, all is said.
  if (/^(```|~~~|([-*_]\s*){3,}$)/.test(line)) return { ...reading, isAside: isBegun(reading) }

  const [, hashes = '', rest = ''] = /^(#*)\s*(.*)$/.exec(line)!
  const text = withoutMarks(rest)
  const mark = MARK.exec(text)
  if (mark) return readMark(reading, mark[1]!, mark[2] ?? '')
  if (part === 'poem' && reading.poem.length && hashes) return { ...reading, isAside: true }
  if (hashes && part !== 'poem' && !SUMMARY.test(text)) {
    return readHeading(reading, hashes.length, text)
  }
  if (reading.isAside || !text) return reading
  if (!isNoGoodbye && after === 'blank' && isBegun(reading) && FAREWELL.test(text)) {
    return { ...reading, isAside: true, otherwise: readNext(reading, raw, true) }
  }
  return part === 'themes' ? readText(reading, raw, text) : readClosing(reading, text)
}

/** The closing words may stand on the line of their mark, or right below the block's heading. */
function readMark(reading: Reading, mark: string, text: string): Reading {
  const opened = { ...reading, isAside: false, summaryOf: -1, after: 'line' as const }
  if (mark === '诗歌创作') return { ...opened, part: 'poem', poem: text ? [text] : [] }
  return { ...opened, part: 'sentence', sentence: text ? [text] : [] }
}

function readClosing(reading: Reading, text: string): Reading {
  const read = { ...reading, after: 'line' as const }
  const words = text.replace(/^[-—•*]\s+/, '')
  return reading.part === 'sentence'
    ? { ...read, sentence: [...reading.sentence, words] }
    : { ...read, poem: [...reading.poem, words.replace(/^\d+\.\s*/, '')] }
}

function readHeading(reading: Reading, hashes: number, heading: string): Reading {
  const text = heading.replace(/^[•▪■]\s*/, '')
  const [all = '', number = '', second] = NUMBER.exec(text) ?? []
  const depth = reading.themes.length || !number || second ? reading.depth : hashes
  const name = asName(text.slice(all.length))
  const opened: Reading = {
    ...reading,
    depth,
    summaryOf: -1,
    part: 'themes',
    isAside: false,
    after: 'line',
  }
  if (second || hashes === depth + 1) return openPoint(opened, 'headings', name)
  if (hashes > depth) return readText(opened, text, text)
  // A heading above all themes is a title.
  if (hashes < depth && !number) return { ...opened, isAside: reading.themes.length > 0 }

  const wasTitle =
    numberOf(number) === 1 &&
    reading.themes.length === 1 &&
    reading.numbers[0]! < 0 &&
    reading.points === 'text'
  const theme = { name: (name || text).replace(/(.)总结$/, '$1'), points: [], summary: '' }
  return {
    ...opened,
    points: 'text',
    themes: wasTitle ? [theme] : [...reading.themes, theme],
    numbers: wasTitle ? [1] : [...reading.numbers, numberOf(number)],
  }
}

/** The place of the theme that a number names: by its heading, else by order, else the open one. */
function themeOf({ numbers }: Reading, number: number): number {
  const last = numbers.length - 1
  if (number < 0) return last
  const isNumbered = numbers.some((one) => one >= 0)
  const at = isNumbered ? numbers.lastIndexOf(number) : number - 1
  return at < 0 || at > last ? last : at
}

function changeTheme(reading: Reading, at: number, change: Partial<OutlineTheme>): Reading {
  const theme = reading.themes.at(at)
  return theme ? { ...reading, themes: reading.themes.with(at, { ...theme, ...change }) } : reading
}

function openPoint(reading: Reading, kind: Reading['points'], name: string, text = ''): Reading {
  const { points } = reading
  const written = points === 'text' ? [] : (reading.themes.at(-1)?.points ?? [])
  // A line in bold above the headings says nothing by itself.
  const before = points === kind ? written : written.filter((one) => one.descriptions.length)
  const point: OutlinePoint = { name, descriptions: text ? [text] : [] }
  return changeTheme({ ...reading, points: kind }, -1, { points: [...before, point] })
}

function readText(reading: Reading, raw: string, text: string): Reading {
  const { points, summaryOf, after } = reading
  const theme = reading.themes.at(-1)
  if (!theme) return reading

  const summary = SUMMARY.exec(text) ?? (LABEL.test(raw) ? BARE_SUMMARY.exec(text) : null)
  if (summary || summaryOf >= 0) {
    const at = summary ? themeOf(reading, numberOf(summary[1]!)) : summaryOf
    const words = summary ? summary[2]! : text
    const read = { ...reading, summaryOf: words ? -1 : at }
    return words ? changeTheme(read, at, { summary: `<p>${escapeHtml(words)}</p>` }) : read
  }

  const isRow = /^\|.*\|$/.test(text)
  const cells = isRow ? text.split('|').flatMap((cell) => cell.trim() || []) : []
  // The heads of a table and the line below them say nothing by themselves.
  if (isRow && (after !== 'row' || /^[-:|\s]+$/.test(text))) return { ...reading, after: 'row' }
  const read = { ...reading, after: isRow ? ('row' as const) : ('line' as const) }

  const item = isRow ? `${cells[0]}：${cells.slice(1).join('，')}` : ITEM.exec(text)?.[1]
  const isPoint = LABEL.test(raw) || (item !== undefined && !/^(\s{2,}|\t)/.test(raw))
  if (isPoint && points !== 'headings') {
    // What is printed in bold is the name, else what stands before the first colon.
    const bold = /^[\s\d.、)）—•*-]*\*\*([^*]+)\*\*[\s：:]*(.*)$/.exec(raw)
    const whole = (item ?? text).replace(NUMBER, '')
    const [, name = whole, words = ''] = bold ?? /^(.{1,24}?)[：:](?!\d)\s*(.*)$/.exec(whole) ?? []
    return openPoint(read, 'items', asName(name.replace(NUMBER, '')), withoutMarks(words))
  }
  const last = theme.points.at(-1)
  if (!last) return openPoint(read, 'text', '', text)
  const grown = { ...last, descriptions: [...last.descriptions, item ?? text] }
  return changeTheme(read, -1, { points: [...theme.points.slice(0, -1), grown] })
}

/** Takes out the thoughts that some models write before their answer, between marks of their own. */
export function thoughtFilter(): (piece: string) => string {
  let start = ''
  let phase: 'unclear' | 'thinking' | 'answering' = 'unclear'
  return (piece) => {
    if (phase === 'answering') return piece
    start += piece
    if (phase === 'unclear') {
      const text = start.trimStart()
      if (text.length < 7 && '<think>'.startsWith(text)) return ''
      phase = text.startsWith('<think>') ? 'thinking' : 'answering'
      if (phase === 'answering') return start
    }
    const end = start.indexOf('</think>')
    if (end < 0) start = start.slice(-7)
    else phase = 'answering'
    return end < 0 ? '' : start.slice(end + 8).trimStart()
  }
}

/** The lines of a short answer, without marks of quotation and the words to the person around them. */
export function answerLines(answer: string): string[] {
  const unquoted = answer.replace(/^>[> ]*/gm, '').split('\n')
  const lines = unquoted.filter((line) => /[^-_\s]/.test(line))
  if (lines.length === 1) return answer.includes('\n') || !GREETING.test(`${answer}：`) ? lines : []
  if (GREETING.test(lines[0] ?? '')) lines.shift()
  if (lines.length > 1 && FAREWELL.test(lines.at(-1)!)) lines.pop()
  return lines
}

/** What an unfinished line will be: a heading, a label, an item. */
const isUnclear = (line: string) =>
  /^\s*([#`~|]|\*\*[^*]*\*{0,2}\s*$|[-—*•\d.]+\s*$|主题[^：:]{0,5}$)/.test(line)

/**
 * Reads an answer while it streams in: each piece costs its own length, whatever came before.
 * A theme that a piece didn't touch stays the same object, so `!==` tells what to draw again.
 */
export class OutlineReader {
  #read = unread
  #lastLine = ''

  add(piece: string): void {
    // Models copy the braces of the template's placeholders now and then.
    const lines = (this.#lastLine + piece.replace(/[{}]/g, '')).split('\n')
    this.#lastLine = lines.pop()!
    for (const line of lines) this.#read = readLine(this.#read, line)
  }

  /** Everything so far; the unfinished last line too, once it is clear what it will be. */
  get outline(): AnswerOutline {
    const isReady = this.#lastLine && !isUnclear(this.#lastLine)
    const { themes, sentence, poem } = isReady ? readLine(this.#read, this.#lastLine) : this.#read
    const oneSentence = sentence.map(escapeHtml).join('<br />')
    return { themes, thinkSummary: {}, finalSummary: { oneSentence, poem } }
  }
}
