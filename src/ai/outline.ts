// The outline in which the AI answers when it fills a sheet: themes, their points, closing words.
// Prompts write it as a template, `MarkdownParser` reads it back; what models make of it is read by
// `answerReader`.
import { escapeHtml } from '@/text/html'

// ---------------------------------------------------------------- reading answers

export interface OutlinePoint {
  name: string
  /**
   * In the order of the answer, without their item marks.
   */
  descriptions: string[]
}

export interface OutlineTheme {
  name: string
  points: OutlinePoint[]
  /** HTML, one paragraph; "" until the answer has it. */
  summary: string
}

export interface AssistantSection {
  name: string
  points: OutlinePoint[]
  summary: string
  type: 'think_summary'
  /**
   * Texts by label, in the order in which they were read: further lines are added to the last
   * label.
   */
  content: Record<string, string>
}

export interface AnswerOutline {
  themes: OutlineTheme[]
  /**
   * Each key is the section's own `name`; `readAssistant` relies on that to find a section again.
   */
  thinkSummary: Record<string, AssistantSection>
  finalSummary: {
    /** HTML, lines joined by `<br />`; the empty list while the answer has no such section. */
    oneSentence: string | never[]
    poem: string[]
  }
}

/** What has been read so far. Never changed in place: a line gives a new one that shares the rest. */
interface Reading extends AnswerOutline {
  /**
   * Which sections take the lines that follow. Several can be open at once, and then the order of
   * the readers in `readLine` decides.
   */
  open: { poem?: boolean; sentence?: boolean; assistant?: boolean }
}

/**
 * The start of every parse. It can be shared because each step copies what it changes.
 */
const unread: Reading = {
  themes: [],
  thinkSummary: {},
  finalSummary: { oneSentence: [], poem: [] },
  open: {},
}

const SPECIFIC_ASSISTANT_PATTERN =
  /^##\s*助手\s*(提炼空间编码|解构|归纳提醒|思考结论|推演结论|归纳方案全景|整理思考)(.*)$/

/**
 * Asks the readers in turn: `undefined` passes the line on, a reading means that it is used up,
 * even when nothing changed. The poem comes first, so an open poem also takes headings.
 */
function readLine(reading: Reading, text: string): Reading {
  // Trimming also removes the "\r" of Windows line ends, and runs of blanks become one.
  const line = text.trim().replace(/\s{2,}/g, ' ')
  return (
    readPoem(reading, line) ??
    readSentence(reading, line) ??
    readAssistant(reading, line) ??
    readTheme(reading, line)
  )
}

function readPoem(reading: Reading, line: string): Reading | undefined {
  const { open, finalSummary } = reading
  // Closes only the poem. A summary left open before it goes on with the next line; this line
  // itself is dropped.
  if (line.includes('最终总结')) return { ...reading, open: { ...open, poem: false } }
  if (line.includes('诗歌创作')) {
    return {
      ...reading,
      open: { ...open, poem: true },
      finalSummary: { ...finalSummary, poem: [] },
    }
  }
  if (!open.poem) return undefined
  // "1. 春" is kept as "春"; an empty line stays as an empty verse.
  const poem = [...finalSummary.poem, line.replace(/^\d+\.\s*/, '')]
  return { ...reading, finalSummary: { ...finalSummary, poem } }
}

function readSentence(reading: Reading, line: string): Reading | undefined {
  const { open, finalSummary } = reading
  // The words count anywhere in the line, with or without heading marks. What else stands in it is
  // dropped, and an earlier summary is started anew.
  if (line.includes('总结提炼')) {
    return {
      ...reading,
      open: { ...open, sentence: true },
      finalSummary: { ...finalSummary, oneSentence: '' },
    }
  }
  if (!open.sentence) return undefined
  // The heading that ends the summary still has to open its own section, so it is handed on here
  // instead of being used up.
  if (line.startsWith('## ')) {
    const closed = { ...reading, open: { ...open, sentence: false } }
    return readAssistant(closed, line) ?? readTheme(closed, line)
  }
  const before = finalSummary.oneSentence
  // Empty list and empty text both have length 0, so the first line gets no break in front. Each
  // line is escaped before joining, which keeps the `<br />` marks intact.
  const oneSentence = before.length ? `${before}<br />${escapeHtml(line)}` : escapeHtml(line)
  return { ...reading, finalSummary: { ...finalSummary, oneSentence } }
}

function readAssistant(reading: Reading, line: string): Reading | undefined {
  const { open, thinkSummary } = reading
  const heading = SPECIFIC_ASSISTANT_PATTERN.exec(line)
  if (heading) {
    // Puts exactly one blank before the rest, so "## 助手解构：主题" and "## 助手解构 ：主题" share the key
    // "助手解构 ：主题".
    const name = `助手${heading[1]} ${heading[2]!.trim()}`.trim()
    // A section that is named again keeps its texts and its place in the record.
    const section: AssistantSection = thinkSummary[name] ?? {
      name,
      points: [],
      summary: '',
      type: 'think_summary',
      content: {},
    }
    return {
      ...reading,
      open: { ...open, assistant: true },
      thinkSummary: { ...thinkSummary, [name]: section },
    }
  }
  if (!open.assistant) return undefined
  // Uses up the heading: it closes the section but begins no theme.
  if (line.startsWith('## ')) return { ...reading, open: { ...open, assistant: false } }

  // Text goes to the section made last, also when an earlier one was opened again.
  const section = Object.values(thinkSummary).at(-1)!
  const write = (label: string, value: string): Reading => ({
    ...reading,
    thinkSummary: {
      ...thinkSummary,
      [section.name]: { ...section, content: { ...section.content, [label]: value } },
    },
  })
  const labelled = /^\*\*([^*]+)\*\*[：:]\s*(.*)$/.exec(line)
  // A label without text behind it is stored as "", ready for the lines below. The same label
  // again replaces its earlier text.
  if (labelled) return write(labelled[1]!.trim(), labelled[2]!.trim())
  const label = Object.keys(section.content).at(-1)
  // Returns the reading rather than `undefined`, so that lines without a place here don't end up
  // in a theme.
  if (label === undefined || !line || /^(#|\*\*)/.test(line)) return reading
  const before = section.content[label]
  return write(label, before ? `${before}\n${line}` : line)
}

function readTheme(reading: Reading, line: string): Reading {
  const { themes } = reading
  const theme = themes.at(-1)

  // The name may not contain "#", which keeps "###" headings out. A closing "总结" is cut off, but
  // the name needs at least one character, so a bare "## 总结" keeps it.
  const heading = /^##\s*\d*\s*([^#]+?)(?:总结)?$/.exec(line)
  if (heading) {
    return {
      ...reading,
      themes: [...themes, { name: heading[1]!.trim(), points: [], summary: '' }],
    }
  }
  if (!theme) return reading

  // The number or bullet is required: "### 乙" falls through and becomes text of the point before.
  // "### 1.3" gives a point with an empty name.
  const pointHeading = /^###\s*(?:\d+\.\d+|\d+|[•▪■])\s*(.*)$/.exec(line)
  if (pointHeading) {
    const point = { name: pointHeading[1]!, descriptions: [] }
    return withTheme(reading, themes.length - 1, { points: [...theme.points, point] })
  }

  const summary = /^\*\*主题(\d+)总结\*\*[：:]\s*(.+)$/.exec(line)
  if (summary) {
    // Themes are counted from 1 in the answer: "主题2总结" goes to index 1, whichever theme is being
    // read.
    return withTheme(reading, Number(summary[1]) - 1, {
      summary: `<p>${escapeHtml(summary[2]!.trim())}</p>`,
    })
  }

  // Bare "#" marks are a heading that the answer hasn't finished (or never will).
  const point = theme.points.at(-1)
  if (!point || !line || /^#+$/.test(line)) return reading
  // The blank after the mark is required: "2. 一" gives "一", while "1.五" stays as it is.
  const item = /^(?:\d+|[*—-])\.?\s+(.*)$/.exec(line)
  // Drops bold lines such as "**六**", which aren't items.
  if (!item && line.startsWith('*')) return reading
  const grown = { ...point, descriptions: [...point.descriptions, item ? item[1]! : line] }
  return withTheme(reading, themes.length - 1, { points: [...theme.points.slice(0, -1), grown] })
}

function withTheme(reading: Reading, index: number, change: Partial<OutlineTheme>): Reading {
  const theme = reading.themes[index]
  // A number without a theme, such as 0 or one too high, changes nothing.
  if (!theme) return reading
  const themes = [...reading.themes]
  themes[index] = { ...theme, ...change }
  return { ...reading, themes }
}

/**
 * Leaves out `open`, which matters only while reading.
 */
function outlineOf({ themes, thinkSummary, finalSummary }: Reading): AnswerOutline {
  return { themes, thinkSummary, finalSummary }
}

type Section = OutlineTheme | AssistantSection

export class MarkdownParser {
  parse(answer: string): AnswerOutline {
    // Begins from `unread` each time, so a parser keeps nothing between calls and a growing answer
    // is read again as a whole.
    return outlineOf(answer.split('\n').reduce(readLine, unread))
  }

  /** Writes a whole outline, or any record of sections, as Markdown. */
  toMarkdown(record: AnswerOutline | Record<string, Section>): string {
    // Themes go before the assistant sections, whatever their order in the answer was.
    const text = isOutline(record)
      ? [...record.themes, ...Object.values(record.thinkSummary)].map(writeSection).join('') +
        writeFinalSummary(record.finalSummary)
      : Object.values(record).map(writeSection).join('')
    return text.trim()
  }
}

function isOutline(record: AnswerOutline | Record<string, Section>): record is AnswerOutline {
  // The array check tells an outline from a record that happens to have a section called "themes".
  return Array.isArray(record.themes) && 'thinkSummary' in record
}

function writeSection(section: Section): string {
  if ('content' in section) {
    const labels = Object.entries(section.content)
    // The text starts on the line below its label. `readAssistant` joins such lines again and
    // skips the empty ones, so texts of several lines survive the round trip.
    return `## ${section.name}\n\n${labels.map(([label, text]) => `**${label}**：\n${text}\n\n`).join('')}`
  }
  const points = section.points.map(
    ({ name, descriptions }) =>
      `### ${name}\n${descriptions.map((text) => `- ${text}\n`).join('')}\n`,
  )
  // An empty summary adds nothing; any other is written as the HTML it holds.
  return `## ${section.name}\n${points.join('')}${section.summary && `${section.summary}\n\n`}`
}

function writeFinalSummary({ oneSentence, poem }: AnswerOutline['finalSummary']): string {
  const sentence = oneSentence.length ? `## 总结提炼\n${oneSentence}\n\n` : ''
  const lines = poem.map((line, index) => `${index + 1}. ${line}\n`)
  // The poem has to come last: read back, it would take a summary heading behind it as one of its
  // lines.
  return sentence + (poem.length ? `## 诗歌创作\n${lines.join('')}\n` : '')
}
