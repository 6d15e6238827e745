import { isBlankHtml } from '@/text/html'
import { isPlaceholder } from './cellHtml'
import type { FieldContent, FieldRecord } from './fields'
import { holdsText, weaveTexts } from './mergeTexts'

/** Who last changed a cell's text. Whoever moved or coloured it since doesn't count. */
export const writerOf = ({ uidLast, content }: FieldRecord) => content.writer || uidLast

/** Everybody whose text may have grown into this one. */
const authorsOf = (record: FieldRecord) => (record.content.authors || writerOf(record)).split(' ')

/** Somebody else's words stand there. What a template says, and empty cells, are nobody's. */
export function isOthersText(record: FieldRecord, uid: string): boolean {
  const { data = '' } = record.content
  return (
    record.version > 1 && writerOf(record) !== uid && !isBlankHtml(data) && !isPlaceholder(data)
  )
}

/** So many notes of texts written over unseen stay. */
const REMEMBERED = 10

/**
 * A record's content with a change that `uid` makes. `seen` is the newest version whose text this person
 * knows: what was written after it goes unseen, and its author can find out.
 */
export function changedContent(
  known: FieldRecord | undefined,
  change: FieldContent,
  uid: string,
  seen = known?.version ?? 0,
): FieldContent {
  if (!known) return change
  const { data = '', unseen = '' } = known.content
  const isText = change.data !== undefined && change.data !== data
  const writer = isText || writerOf(known) === uid ? undefined : writerOf(known)
  const content = { ...known.content, ...change, writer }
  if (!isText) return content
  const text = change.data ?? ''
  const isGrown =
    !isBlankHtml(data) && (holdsText(text, data) || weaveTexts(data, text) !== undefined)
  const others =
    isGrown && seen >= known.version ? authorsOf(known).filter((one) => one !== uid) : []
  content.authors = others.length ? [...others, uid].join(' ') : undefined
  if (seen >= known.version) return content
  const notes = [`${seen + 1}-${known.version}`, ...unseen.split(' ')]
  return { ...content, unseen: notes.slice(0, REMEMBERED).join(' ').trim() }
}

/** True when the text of an older version went under one whose author had never seen it. */
export const wasUnseen = (version: number, { content }: FieldRecord) =>
  (content.unseen ?? '').split(' ').some((note) => {
    const [first = 0, last = 0] = note.split('-').map(Number)
    return first <= version && version <= last
  })

/** True when the text that `uid` wrote in a cell went under one whose author had never seen it. */
export function isWrittenOver(mine: FieldRecord, now: FieldRecord, uid: string): boolean {
  const { data = '' } = mine.content
  if (!authorsOf(mine).includes(uid) || now.version <= mine.version || isBlankHtml(data))
    return false
  return wasUnseen(mine.version, now) && !holdsText(now.content.data ?? '', data)
}
