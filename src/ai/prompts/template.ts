// Writes the answer layout that a prompt dictates: what `MarkdownParser` reads back.

/**
 * A point to answer: its heading and what to write under it. Text without braces of its own is a
 * hint and becomes a placeholder; a point without text has its heading only.
 */
type Point = readonly [name: string, text?: string]

/** A bare string among themes or points is an instruction to the model, no part of the answer. */
type WithNotes<T> = readonly (T | string)[]

export interface Theme {
  name: string
  points: WithNotes<Point>
  summary?: string
}

export interface Ending {
  /** The closing words: numbered lines, or one line without a number. */
  closing?: readonly string[] | string
  closingNote?: string
  /** The title and the lines. Everything after the poem's mark is poem, so it comes last. */
  poem?: readonly string[]
}

/**
 * A theme with its points, or with one point without a name. Headings are numbered as they come; one
 * that brings its own "##" or "###" stands as it is, and themes count on from its number.
 */
export function theme(name: string, points: WithNotes<Point> | string, summary?: string): Theme {
  return { name, points: typeof points === 'string' ? [['{}', points]] : points, summary }
}

/** `make(1)` to `make(count)`: themes and points that differ by their number. */
export const numbered = <T>(count: number, make: (n: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => make(index + 1))

/** Points that differ by their number alone, which is written "N": three of them as a rule. */
export const points = (name: string, text = '', count = 3): Point[] =>
  numbered(count, (n) => [name.replaceAll('N', `${n}`), text.replaceAll('N', `${n}`)])

const note = (text: string) => `...(${text})...`
const slot = (text: string) => (text.includes('{') ? text : `{${text}}`)
const item = (text: string, n = 1) => (/^\d+\. /.test(text) ? text : `${n}. ${slot(text)}`)

export function writeTemplate(themes: WithNotes<Theme>, ending: Ending = {}): string {
  const lines: string[] = []
  let number = 0
  for (const theme of themes) {
    if (typeof theme === 'string') {
      lines.push(note(theme))
      continue
    }
    const own = /^##\s*(\d+)/.exec(theme.name)
    number = own ? Number(own[1]) : number + 1
    lines.push(own ? theme.name : `## ${number} ${theme.name}`, ...writePoints(theme, number))
    if (theme.summary) lines.push(`**主题${number}总结**：${slot(theme.summary)}`)
  }
  return [...lines, ...writeEnding(ending)].join('\n')
}

function writePoints({ points }: Theme, themeNumber: number): string[] {
  let number = 0
  return points.flatMap((point) => {
    if (typeof point === 'string') return note(point)
    const [name, text] = point
    number += 1
    const heading = name.startsWith('###') ? name : `### ${themeNumber}.${number} ${name}`
    return text ? [heading, item(text)] : heading
  })
}

function writeEnding({ closing, closingNote, poem }: Ending): string[] {
  const lines: string[] = []
  if (closing) {
    lines.push('## 最终总结', '**总结提炼**：')
    lines.push(...(typeof closing === 'string' ? [slot(closing)] : closing.map(numberedItem)))
  }
  if (closingNote) lines.push(note(closingNote))
  if (poem) lines.push('**诗歌创作**：', ...poem.map(numberedItem))
  return lines
}

const numberedItem = (text: string, index: number) => item(text, index + 1)

const reading =
  '（花括号里写明了要你写的内容和长度，请换成你写的文字，不保留花括号；“...(”和“)...”之间是给你的说明，不要写进回答。只输出按格式写成的回答。）'

/** A whole prompt: the task, then the layout of the answer. */
export const askFor = (task: string, template: string, layout = '格式要求如下') =>
  `${task}\n输出格式使用markdown格式，${layout}：\n${reading}\n${template}`

/** A prompt builder: its inputs go into the task, the layout of the answer is always the same. */
export function prompt<Inputs extends unknown[]>(
  task: (...inputs: Inputs) => string,
  themes: WithNotes<Theme>,
  ending?: Ending,
  layout?: string,
) {
  const template = writeTemplate(themes, ending)
  return (...inputs: Inputs) => askFor(task(...inputs), template, layout)
}
