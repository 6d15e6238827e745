import { extractTextFromHTML } from '@/text/html'
import { parseStored } from '@/text/storedText'

/** A sheet of a writing, as it is stored. */
export interface WritingSheet {
  type?: string
  biaoti?: string
  jilu?: string[][]
}

/** What a writing is made of, in its order. The HTML is what people wrote: show it through `SafeHtml`. */
export type Block =
  | { kind: 'heading'; text: string; colour: string }
  | { kind: 'text'; html: string }
  | { kind: 'video'; vid: string }

/** Each kind of sheet: its colour, the word that its heading holds, and what stands there without a title. */
const kinds: Record<string, { colour: string; word: string; untitled: string }> = {
  type1: { colour: '#158417', word: '存量', untitled: '' },
  type2: { colour: '#aa3025', word: '变量', untitled: '变量' },
  type3: { colour: '#0e60e3', word: '补充增量', untitled: '补充增量' },
  type4: { colour: '#6456b3', word: '创新增量', untitled: '创新增量' },
}

/** Stands in a title that isn't shown. */
const HIDDEN = 'hideme'
const video = /video ?= ?(?:'|&#39;)([\w-]{11})(?:'|&#39;)/
const emptyParagraph = /<p>(?: |&nbsp;|<br ?\/?>)?<\/p>/g

function heading({ type = '', biaoti = '' }: WritingSheet): Block[] {
  const kind = kinds[type]
  const title = extractTextFromHTML(biaoti)
  if (title.includes(HIDDEN)) return []
  const isWhole = !kind || title.includes(kind.word)
  const text = title ? (isWhole ? title : `${kind.word}：${title}`) : (kind?.untitled ?? '')
  return text ? [{ kind: 'heading', text, colour: kind?.colour ?? 'inherit' }] : []
}

/** What a sheet says: the text of its first column. */
export const textOf = (sheet: WritingSheet) =>
  String(sheet?.jilu?.[0]?.[0] ?? '').replace(emptyParagraph, '')

/** The blocks that readers see of these sheets. */
export const writingBlocks = (sheets: readonly WritingSheet[]): Block[] =>
  sheets.flatMap((sheet) => {
    // While one writes, pictures are small; readers get them as wide as the page allows.
    const text = textOf(sheet).replace(/(<img\b[^>]*?) width="\d+" height="\d+"/g, '$1')
    if (!text.trim()) return []
    // Every second part is the id of a video.
    const parts = text
      .split(video)
      .map((part, at): Block =>
        at % 2 ? { kind: 'video', vid: part } : { kind: 'text', html: part },
      )
    return [...heading(sheet), ...parts.filter((one) => one.kind !== 'text' || one.html.trim())]
  })

/** The blocks of a published writing; empty when its content can't be read. */
export function readWriting(content: string): Block[] {
  const start = content.startsWith('<p') ? content.indexOf('[') : 0
  const sheets = parseStored<WritingSheet[]>(content.slice(Math.max(0, start)).split('||||')[0])
  return Array.isArray(sheets) ? writingBlocks(sheets) : []
}
