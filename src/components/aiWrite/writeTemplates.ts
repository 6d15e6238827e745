import JSON5 from 'json5'

export type Segment =
  | { type: 'text'; text: string }
  | { type: 'input'; tip: string; value: string; width: number }

export interface WriteTemplate {
  title: string
  desc: string
  /** What the AI is told after the text. */
  prompt: string
  contentData: Segment[]
}

export interface TemplateTab {
  name: string
  child: WriteTemplate[]
}

type Loose = Record<string, unknown> | null | undefined

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
const listOf = (value: unknown) => (Array.isArray(value) ? (value as Loose[]) : [])

const readSegment = (segment: Loose): Segment =>
  segment?.type === 'input'
    ? {
        type: 'input',
        tip: textOf(segment.tip),
        value: textOf(segment.value),
        width: Number(segment.width) || 100,
      }
    : { type: 'text', text: textOf(segment?.text) }

const readTemplate = (template: Loose): WriteTemplate => ({
  title: textOf(template?.title),
  desc: textOf(template?.desc),
  prompt: textOf(template?.prompt),
  contentData: listOf(template?.contentData).map(readSegment),
})

/** Editors write texts over several lines between back quotes, which no JSON knows. */
const quoteBlocks = (text: string) =>
  text.replace(/`([^`]*)`/g, (_, block: string) => JSON.stringify(block))

function parseLoose(text: string): unknown {
  for (const reading of [text, quoteBlocks(text)]) {
    try {
      return JSON5.parse(reading)
    } catch {
      // The next reading may understand it.
    }
  }
  return undefined
}

/** The writing templates that editors keep, behind a tab with all of them. */
export function readTemplates(text: string): TemplateTab[] {
  const tabs = listOf(parseLoose(text)).map((tab) => ({
    name: textOf(tab?.name),
    child: listOf(tab?.child).map(readTemplate),
  }))
  return tabs.length ? [{ name: '全部', child: tabs.flatMap(({ child }) => child) }, ...tabs] : []
}

/** The text of a template; a blank that was left empty says what its hint says. */
export const fillTemplate = (segments: readonly Segment[]) =>
  segments
    .map((segment) => (segment.type === 'text' ? segment.text : segment.value || segment.tip))
    .join('')

/** Written texts do without Markdown's marks. */
export const cleanOutput = (text: string) => text.replace(/[*#]/g, '')
