import type { AiChatMessage } from '@/ai/chatTurns'
import { keptAbout, onRefused } from '@/backend/keptCall'
import type { ExtJson, Id } from '@/backend/operations'
import { handRests } from '@/platform/dialogs/handRests'
import { getStorage, removeStorage, storageKeys } from '@/platform/storage'
import type { Change } from '@/records/rewrite'
import { store } from '@/session/store'
import { isEditedHtml, linesOf, textToHtml } from '@/text/html'
import { unsentKey } from '@/text/ids'
import { oneByOne } from '@/text/oneByOne'
import { leftWords } from './jsonContent'
import { keepLost } from './lostWords'
import { textParts } from './panelParts'
import { offerCopy } from './settleConflict'
import { leftTexts } from './sheetContent'
import type { StepEdit, StepNode } from './stepTree'
import { leftStates } from './wholeDocument'

interface Draft {
  readonly change?: { readonly data?: string }
}
interface Copy<Entry> {
  readonly known: readonly Entry[]
  readonly mine: readonly Entry[]
}

const textOf = (text: string) => [text]

/** Where the phone keeps what was typed in a document, and what stands there. */
const places = (id: string) =>
  ({
    // A cell, or a list of texts that lost theirs.
    [`${id}-`]: (kept: Draft | Draft[]) => [kept].flat().map(({ change }) => change?.data ?? ''),
    [`whole-${id}`]: (kept: unknown) =>
      leftStates(kept).flatMap(({ content }) =>
        'text' in (content as object) ? leftTexts(content) : leftWords(content),
      ),
    [`lost-${id}`]: (words: string[]) => words.map(linesOf),
    [`typed-${id}-`]: ({ text }: { text: string }) => [text],
    [`checkIn-${id}`]: textOf,
    [`radar-${id}`]: ({ edited }: { edited: { title?: string }[] }) =>
      edited.map(({ title = '' }) => title),
    [`draft-topic-${id}-`]: ({ topic, description }: Record<'topic' | 'description', string>) => [
      topic,
      description,
    ],
    [`days-${id}`]: (rings: [number, { text: string }][]) => rings.map(([, { text }]) => text),
  }) as Readonly<Record<string, (kept: unknown) => string[]>>

const wordsOf = ({ title, content = '', children = [] }: StepNode): string[] => [
  title,
  content,
  ...children.flatMap(wordsOf),
]

/** The words in changes that wait to be sent, by the name of their call. */
const calls: Readonly<Record<string, (data: never) => string[]>> = {
  title: textOf,
  steps: ({ edits }: { edits: readonly StepEdit[] }) =>
    edits.flatMap((edit) => {
      if (edit.do === 'add') return wordsOf(edit.node)
      if (edit.do !== 'set') return []
      return [edit.fields.title, edit.fields.content].map((text) => String(text ?? ''))
    }),
  play: ({ fields, ext }: { fields: Change; ext: ExtJson }) =>
    [fields.title, fields.author, ext.theme].map((text) => String(text ?? '')),
  messages: ({ known, mine }: Copy<AiChatMessage>) =>
    mine
      .filter(({ my, id }) => my && !known.some((one) => one.id === id))
      .map(({ content }) => (typeof content === 'string' ? content : '')),
}
/** The texts beside the sheets. */
const newLines = ({ known, mine }: Copy<string>) => [
  mine.filter((line) => !known.includes(line)).join('\n'),
]

const wordsOfCall = ({ name, data }: { name: string; data: unknown }) =>
  (name in textParts ? newLines : calls[name])?.(data as never).filter((text) => text.trim()) ?? []

onRefused(({ id, ...change }) => {
  for (const text of wordsOfCall(change)) keepLost(id, isEditedHtml(text) ? text : textToHtml(text))
})

/** The words that wait on this phone for a document, by where they are kept. */
function typedIn(id: Id): { key: string; words: string[] }[] {
  const start = unsentKey(store.uid, '')
  const names = Object.entries(places(String(id)))
  /** Fields of panels are named by the page that they are on. */
  const onPage = new RegExp(`[?&](id|thinkID)=${id}(&|$)`)
  return storageKeys().flatMap((key) => {
    if (!key.startsWith(start)) return []
    const place = key.slice(start.length)
    const kept = getStorage<unknown>(key)
    if (onPage.test(place) && typeof kept === 'string') return [{ key, words: [kept] }]
    const read = names.find(([name]) =>
      name.endsWith('-') ? place.startsWith(name) : place === name,
    )
    return read && kept ? [{ key, words: read[1](kept) }] : []
  })
}

function plain(texts: string[]): string[] {
  const lines = texts.map((text) => (isEditedHtml(text) ? linesOf(text) : text.trim()))
  return [...new Set(lines)].filter(Boolean)
}

/** What this person typed in a document and nobody has stored yet, or has no place there any more. */
export const unsentTexts = (id: Id): string[] =>
  plain([...typedIn(id).flatMap(({ words }) => words), ...keptAbout(id).flatMap(wordsOfCall)])

/** Nobody opens a document that was deleted, or closed to them: what its author typed there comes to them, wherever they are. */
export const giveBack = (id: Id, what = '你写字的文档已经删掉了'): Promise<void> =>
  oneByOne('conflict', async () => {
    await handRests()
    const typed = typedIn(id)
    const texts = plain(typed.flatMap(({ words }) => words))
    if (await offerCopy(what, textToHtml(texts.join('\n'))))
      for (const { key } of typed) removeStorage(key)
  })
