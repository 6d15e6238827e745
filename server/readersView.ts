import type { Db } from './db.ts'
import { pageText } from './editors.ts'
import { endOfText } from './json.ts'
import { othersRuns, replaceRuns } from '../src/text/privateText.ts'
import { writeStored } from '../src/text/storedText.ts'

// Documents that lie whole in their article's text, as others than their author read them.

const WORDS_PAGE = 2
/** What only helps its author to write. */
const ownKeys = ['messages', 'aiWriteData', 'saveTempStamps']

/** The words that readers don't see: those below the line. */
export function hiddenWords(db: Db): string[] {
  const [, words = ''] = pageText(db, WORDS_PAGE).split(/^——\s*$/m)
  return words.split('\n').flatMap((word) => word.trim() || [])
}

const isDocument = (content: string) => /^\s*(<p>)?\s*["[{]/.test(content)

/** The beginning of a private text, also as JSON may write it. */
const PRIVATE = String.raw`(?:<|\\u003c)s[\s>\\]`
/** More hidden places than any document has; of one with more, readers see nothing. */
const MOST_HIDDEN = 100_000

/** Finds what readers don't see. */
const hiddenIn = (words: readonly string[]) =>
  new RegExp(
    [PRIVATE, ...words.map((word) => word.replace(/[^\p{L}\p{N}]/gu, '\\$&'))].join('|'),
    'gi',
  )

function readText(json: string): string {
  try {
    return JSON.parse(json.replace(/[\n\r\t]/g, ' ')) as string
  } catch {
    return '*'
  }
}

/** A document's text without its author's private words, and without those that nobody shows to others. */
export function readersText(content: string, owner: number, words: readonly string[]): string {
  if (!isDocument(content)) return content
  const hidden: number[] = []
  for (const { index } of content.matchAll(hiddenIn(words))) {
    if (hidden.push(index) > MOST_HIDDEN) return '*'
  }
  if (!hidden.length) return content
  const veil = (json: string) => {
    const html = readText(json)
    const open = replaceRuns(html, othersRuns(html, '', String(owner)), () => '*')
    return writeStored(
      words.reduce((text, word) => text.replaceAll(word, '*'), open),
      '|',
    )
  }
  // By hand: a pattern can't hold a picture that is kept as text.
  const parts: string[] = []
  let from = 0
  let next = 0
  for (let at = content.indexOf('"'), end = at; at >= 0; at = content.indexOf('"', end)) {
    while (hidden[next]! < at) next += 1
    if (next === hidden.length) break
    end = endOfText(content, at) + 1
    if (hidden[next]! >= end || content[end] === ':') continue
    parts.push(content.slice(from, at), veil(content.slice(at, end)))
    from = end
  }
  const shown = parts.join('') + content.slice(from)
  // Old editors wrote the quotes as references: there the marks stand bare.
  return replaceRuns(shown, othersRuns(shown, '', String(owner)), () => '*')
}

interface Detail {
  info: { content?: string }
  extJson?: unknown
}

/** An article's detail for those who only read it. Who writes in it too must know what stands there. */
export function readersView<D extends Detail>(db: Db, detail: D, owner: number): D {
  const { content = '' } = detail.info
  const ext = Object.entries((detail.extJson ?? {}) as Record<string, unknown>)
  return {
    ...detail,
    info: { ...detail.info, content: readersText(content, owner, hiddenWords(db)) },
    ...(detail.extJson !== undefined && {
      extJson: Object.fromEntries(ext.filter(([key]) => !ownKeys.includes(key))),
    }),
  }
}
