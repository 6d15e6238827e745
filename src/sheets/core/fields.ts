// A field sheet keeps each of its cells as one versioned record of the document. What a record's
// content says about order and visibility is named here as it is stored.

export interface FieldContent {
  readonly isuse?: boolean
  readonly show?: boolean
  readonly tabid?: number | string
  readonly paixu?: number
  readonly x?: number
  readonly y?: number
  readonly pid?: number
  readonly newpid?: number
  readonly bgcolor?: string
  readonly color?: string
  readonly weight?: string
  readonly lsid?: number | string
  readonly data?: string
  /** Of a title: what the key beside it says, see `core/themeKey`. */
  readonly theme?: string
  /** Traces of the texts that stood here before, the newest first; see `core/mergeTexts`. */
  readonly earlier?: string
  /** Who last changed the text, where somebody else has written the record since; see `core/writers`. */
  readonly writer?: string
  /** Everybody whose text grew into this one, where there are several. */
  readonly authors?: string
  /** Versions that were written over by somebody who had never seen them, such as "4-5 9-9". */
  readonly unseen?: string
}

export interface FieldRecord {
  readonly k: string
  readonly version: number
  /** Who wrote it last, and when. */
  readonly uidLast: string
  readonly dateUpdate?: string
  readonly content: FieldContent
}

export interface NewField {
  readonly k: string
  readonly content: FieldContent
}

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

const numeric = ['paixu', 'x', 'y', 'pid', 'newpid'] as const
const texts = [
  'data',
  'theme',
  'bgcolor',
  'color',
  'weight',
  'earlier',
  'writer',
  'authors',
  'unseen',
] as const

/** With larger numbers, one more is the same: who looks for a free place would look for ever. */
const FARTHEST = 1e12

/** A number that says where something stands, 0 for any other value. */
export function placeNumber(value: unknown): number {
  const place = typeof value === 'number' ? value : Number(textOf(value))
  return Math.abs(place) < FARTHEST ? place : 0
}

function parseContent(value: unknown): FieldContent | undefined {
  let content = value
  if (typeof value === 'string') {
    try {
      content = JSON.parse(value)
    } catch {
      return undefined
    }
  }
  if (!content || typeof content !== 'object') return undefined
  const record = content as Record<string, unknown>
  // Others may have stored anything there, even what no text can be made of.
  for (const name of numeric) {
    if (record[name] !== undefined && record[name] !== null)
      record[name] = placeNumber(record[name])
  }
  if (typeof record.lsid === 'object') record.lsid = textOf(record.lsid)
  for (const name of texts) if (name in record) record[name] = textOf(record[name])
  return record
}

/** One record as the back end sends it, or undefined when it can't be read. */
export function parseField(raw: unknown): FieldRecord | undefined {
  if (!raw || typeof raw !== 'object') return undefined
  const { k, version, uidLast, dateUpdate, content } = raw as Record<string, unknown>
  const parsed = parseContent(content)
  if (typeof k !== 'string' || !parsed) return undefined
  const last = { uidLast: textOf(uidLast), dateUpdate: textOf(dateUpdate) }
  return { k, version: Number(version) || 0, ...last, content: parsed }
}

/** The newest version of each record in an answer; of equal versions the first. */
export function parseFields(list: unknown): FieldRecord[] {
  const newest = new Map<string, FieldRecord>()
  for (const raw of Array.isArray(list) ? (list as unknown[]) : []) {
    const field = parseField(raw)
    if (!field) continue
    const known = newest.get(field.k)
    if (!known || known.version < field.version) newest.set(field.k, field)
  }
  return [...newest.values()]
}

/** "100000_0_td1_..." belongs to sheet "100000_0" and part "td1". */
export function splitKey(key: string): { sheet: string; group: number; part: string } {
  const first = key.indexOf('_')
  const second = key.indexOf('_', first + 1)
  const third = key.indexOf('_', second + 1)
  return {
    sheet: key.slice(0, second),
    group: Number(key.slice(first + 1, second)),
    part: key.slice(second + 1, third < 0 ? undefined : third),
  }
}
