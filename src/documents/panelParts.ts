import { reopened, type AiChatMessage } from '@/ai/chatTurns'
import { isOk, type ApiResponse } from '@/backend/answers'
import { keptCall } from '@/backend/keptCall'
import type { ExtJson, Id } from '@/backend/operations'
import { rewrite } from '@/records/rewrite'
import { uuid } from '@/text/ids'
import { mergeLists } from '@/text/mergeLists'
import { isSame } from '@/sheets/core/mergeValues'
import { renewCopy } from './phoneCopy'

// What a panel beside a document holds a copy of, while other people and phones may change it too: only
// what the panel changed goes into the free record.

/** Entries in the place of others. */
interface Cut<Entry> {
  at: number
  out: number
  put: Entry[]
}

interface PartChange<Entry> {
  /** Names what the panel's copy grew from. */
  from?: string
  /** What the panel's copy grew from. */
  known: Entry[]
  /** What became of that before, and went without an answer: each may have arrived. Entries with names need none. */
  sent: (Cut<Entry> | Entry[])[]
  mine: Entry[]
  /** The mode of a document that doesn't keep it yet. */
  modeData?: string
}

interface Part<Value, Entry> {
  entriesOf: (value: Value) => Entry[]
  valueOf: (entries: Entry[]) => Value
  /** What a panel makes of the entries that it is handed. */
  shown?: (entries: Entry[]) => Entry[]
  /** What an entry is known by, however it grows. */
  nameOf?: (entry: Entry) => string
}

/** Entries go on growing in the panel. */
const copyOf = <T>(value: T) => JSON.parse(JSON.stringify(value)) as T

/** A long text is not kept as often as it was sent: only what differs. */
function cutOf<Entry>(known: Entry[], now: Entry[]): Cut<Entry> {
  const shorter = Math.min(known.length, now.length)
  let at = 0
  while (at < shorter && isSame(known[at], now[at])) at++
  let end = 0
  while (end < shorter - at && isSame(known.at(-1 - end), now.at(-1 - end))) end++
  return { at, out: known.length - at - end, put: now.slice(at, now.length - end) }
}

/** Saves a panel's copy; `given` is what the panel was last handed from outside. */
export type PartSaver<Value> = (
  id: Id,
  value: Value,
  given: Value | undefined,
  modeData?: string,
) => Promise<ApiResponse>

function definePart<Value, Entry>(key: string, part: Part<Value, Entry>) {
  const { entriesOf, valueOf, shown = (entries) => entries, nameOf } = part
  const read = (value: unknown) => (value ? entriesOf(value as Value) : [])

  function apply({ known, mine, ...change }: PartChange<Entry>, extJson: ExtJson = {}): ExtJson {
    // Builds before this one kept them whole.
    const sent = change.sent.map((one) =>
      Array.isArray(one) ? one : known.toSpliced(one.at, one.out, ...one.put),
    )
    const stored = read(extJson[key])
    const nameIn = (entry: Entry) => JSON.stringify(entry)
    const found = new Set(stored.map(nameIn))
    // All that it held is there, and nothing that it had taken out.
    const hasArrived = (one: Entry[], at: number) => {
      const own = new Set(one.map(nameIn))
      const names = [known, ...sent.slice(0, at), one].flat().map(nameIn)
      return names.every((name) => found.has(name) === own.has(name))
    }
    const before = sent.findLast(hasArrived) ?? known
    return { ...extJson, [key]: valueOf(mergeLists(before, mine, stored, nameOf)) }
  }
  async function write(id: Id, change: PartChange<Entry>) {
    let next: ExtJson = {}
    const answer = await rewrite(id, ({ extJson }) => {
      next = { modeData: change.modeData, ...apply(change, extJson) }
      return { postJsonString: JSON.stringify(next) }
    })
    if (isOk(answer)) renewCopy(id, () => ({ extJson: next }))
    return answer
  }
  // What another window or an earlier visit left is sent before: this one may have grown from it.
  const send = keptCall(key, write, { isWhole: (now, earlier) => now.from === earlier.from })

  return {
    /** The free record with what waits on this phone. */
    withUnsent: (id: Id, extJson: ExtJson): ExtJson =>
      send.allWaiting(id).reduce((known, change) => apply(change, known), extJson),

    /** For one panel. */
    saver(): PartSaver<Value> {
      let begun: Value | undefined
      let article: Id = 0
      let from = ''
      let known: Entry[] = []
      let sent: Entry[][] = []
      return async (id, value, given, modeData) => {
        if (id !== article || given !== begun) {
          article = id
          begun = given
          from = uuid()
          known = copyOf(shown(read(given)))
          sent = []
        }
        const mine = copyOf(read(value))
        const cuts = sent.map((one) => cutOf(known, one))
        const call = send(id, { from, known, sent: cuts, mine, modeData })
        // The next save may follow before its answer.
        if (!nameOf) sent = [...sent.filter((one) => !isSame(one, mine)), mine]
        const answer = await call
        if (isOk(answer)) [known, sent] = [mine, sent.slice(sent.indexOf(mine) + 1)]
        return answer
      }
    },
  }
}

/** The document's one conversation with the AI. */
export const messagesPart = definePart<AiChatMessage[], AiChatMessage>('messages', {
  entriesOf: (messages) => messages,
  valueOf: (entries) => entries,
  shown: reopened,
  nameOf: ({ id, role, my, content }) => id ?? role ?? JSON.stringify([my, content]),
})

const textPart = (key: string) =>
  definePart<string, string>(key, {
    entriesOf: (text) => text.split('\n'),
    valueOf: (lines) => lines.join('\n'),
  })

/** HTML, paragraph by paragraph. */
const htmlPart = (key: string) =>
  definePart<string, string>(key, {
    entriesOf: (html) => html.match(/.*?<\/(?:p|h\d|ol|ul)>|.+$/gs) ?? [''],
    valueOf: (blocks) => blocks.join(''),
  })

/** Longer texts beside the sheets, line by line. */
export const textParts = {
  /** What the AI and the person write for the document. */
  aiWriteData: textPart('aiWriteData'),
  /** A title and a text of its own, and what the AI made of that. */
  biaoti: textPart('biaoti'),
  liushui: textPart('liushui'),
  AIliushui: textPart('AIliushui'),
  /** What came of an energy chain, in the person's words and as the AI polished them. */
  expressText: textPart('expressText'),
  aiExpressText: textPart('aiExpressText'),
  /** What an assembly line is good for. */
  modeDescriptions: htmlPart('modeDescriptions'),
}
export type TextName = keyof typeof textParts
