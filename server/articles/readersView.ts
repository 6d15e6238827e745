import type { ExtJson } from '../../src/backend/operations/index.ts'
import { othersRuns, replaceRuns } from '../../src/text/privateText.ts'
import type { Db } from '../db.ts'
import { pageText } from '../people/editors.ts'
import type { Article } from './articles.ts'
import { withoutNotes } from './guestNotes.ts'
import { changeTexts } from './storedTexts.ts'

// Documents that lie whole in their article's text, as others than their author read them.

const WORDS_PAGE = 2

/** The words that readers don't see: those below the line. */
export function hiddenWords(db: Db): string[] {
  const [, words = ''] = pageText(db, WORDS_PAGE).split(/^——\s*$/m)
  return words.split('\n').flatMap((word) => word.trim() || [])
}

const isDocument = (content: string) => /^\s*(?:<p>\s*)?["[{]/.test(content)

/** Finds the words that nobody shows to others. */
const finding = (words: readonly string[]) =>
  new RegExp(words.map((word) => word.replace(/[^\p{L}\p{N}]/gu, '\\$&')).join('|'), 'gi')

/** A document's text without its author's private words, and without those that nobody shows to others. */
export function readersText(content: string, owner: number, words: readonly string[]): string {
  if (!isDocument(content)) return content
  const listed = words.length > 0 && content.search(finding(words)) >= 0 && finding(words)
  if (!listed && !/(?:<|\\u003c|lt;)s\b/i.test(content)) return content
  const { text, isWhole } = changeTexts(content, (html) => {
    const open = replaceRuns(html, othersRuns(html, '', String(owner)), () => '*')
    return listed ? open.replace(listed, '*') : open
  })
  return isWhole ? text : '*'
}

/** By these an author's app finds a document again. */
type Marks = Partial<Pick<Article, 'audio' | 'tags' | 'keywords'>>

/**
 * A document without its author's own label. Before it stand the ids of those who take part; plays keep numbers there,
 * and what is no document its public words.
 */
export function withoutLabel<Info extends Marks>(info: Info): Info {
  const { audio = '', tags = '', keywords = '' } = info
  if (!/^[a-z]+\d*,/.test(audio)) return info
  return {
    ...info,
    tags: /^(?:[-\d.]*(?:[,|]|$))*/.exec(tags)![0],
    keywords: audio.startsWith('album,') ? '专辑' : keywords,
  }
}

interface Detail {
  info: Marks & { content?: string }
  extJson?: ExtJson
}

/** An article's detail for those who only read it. Who writes in it too must know what stands there. */
export function readersView<D extends Detail>(db: Db, detail: D, owner: number): D {
  const { content = '' } = detail.info
  return {
    ...detail,
    info: {
      ...withoutLabel(detail.info),
      content: readersText(content, owner, hiddenWords(db)),
      organizeEditable: false, // whatever it lets others do, not this person
    },
    ...(detail.extJson && { extJson: withoutNotes(detail.extJson) }),
  }
}
