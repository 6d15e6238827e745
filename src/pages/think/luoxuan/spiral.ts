import type { Id } from '@/backend/operations'
import { keeping, removal, type StepEdit, type StepNode, type StepTree } from '@/documents/stepTree'
import type { Tool } from '@/records/toolCatalogue'
import { localDate, localTime } from '@/text/dates'
import { drawOne } from '@/text/draw'
import { isBlankHtml } from '@/text/html'
import { uuid } from '@/text/ids'

/** When somebody did what a petal asks for: a check-in, or a document, a play, an article. */
export interface PetalRecord extends StepNode {
  readonly uid: Id
  readonly name: string
  readonly avatarUrl: string
  /** Month, day and time; older records have no `year`. */
  readonly dateAdd: string
  readonly year?: number
  /** The moment in milliseconds: `dateAdd` is what its author's clock showed, maybe far away. */
  readonly at?: number
  readonly id?: Id
  readonly type?: string
  readonly modeId?: Id
  readonly cateId?: Id
  readonly subMain?: string
  /** Of a play: its page. */
  readonly link?: string
}

/** What is done in a ring: with a tool, or just checked in. */
export interface Petal
  extends StepNode, Partial<Pick<Tool, 'subMain' | 'type' | 'fenlei' | 'key' | 'link'>> {
  readonly children?: readonly PetalRecord[]
  /** The tool that was chosen for it. */
  readonly topic?: string
  readonly modeId?: Id
  readonly cateId?: Id
}

export interface Ring extends StepNode {
  readonly children?: readonly Petal[]
  readonly moduletype: string
  readonly modetype: Id
  /** False once somebody opened it before the ring in front of it was done. */
  readonly lock?: boolean
}

/** A document that belongs to the whole spiral. */
export interface FunctionDocument {
  readonly title: string
  readonly subMain: string
  readonly modeId: Id
  readonly cateId: Id
  readonly type: string
  readonly id: Id
}

export interface Spiral extends StepTree<Ring> {
  readonly state: 'edit' | 'run'
  /** In days. */
  readonly cycle: number
  readonly type?: string
  /** "private": nobody but its owner reads it or what is made in it. */
  readonly collabtype?: string
  readonly functions?: {
    /** What changed, one for each person and day. */
    readonly records?: readonly (PetalRecord & FunctionDocument)[]
    readonly liushui?: FunctionDocument
  }
}

/** The tool of a petal; all of it goes when it is taken away. */
export const toolFields = [
  'subMain',
  'modeId',
  'cateId',
  'type',
  'fenlei',
  'key',
  'topic',
  'link',
] as const

/** The form with nine rings in a grid. */
export const DAY_LIFE = 'guorizi'

export const MOST_PETALS = 9
export const FEWEST_PETALS = 2

export const newPetal = (title: string): Petal => ({ nodeKey: uuid(), title, content: '' })

/** Whether somebody gave it words of its own, not only a tool. */
export const isWoven = ({ title, topic, content }: Petal) =>
  title !== topic || !isBlankHtml(content ?? '')

export const newRing = (title: string, nodeKey = uuid()): Ring => ({
  nodeKey,
  title,
  moduletype: 'project',
  modetype: 0,
  children: [],
})

/** What a record says of its author and of the moment. */
export function stamp(author: { uid: Id; name: string; avatarUrl: string }, now = new Date()) {
  return { ...author, dateAdd: localTime(now).slice(5), year: now.getFullYear(), at: now.getTime() }
}

type Dated = Pick<PetalRecord, 'dateAdd' | 'year' | 'at'>
const monthDay = ({ dateAdd }: Dated) => /(\d\d-\d\d)(?= |$)/.exec(dateAdd ?? '')?.[1] ?? ''
const dayOf = (record: Dated) => {
  if (record.at) return localDate(new Date(record.at))
  return record.year ? `${record.year}-${monthDay(record)}` : monthDay(record)
}

/** When it was for whoever reads it, with the year unless that is this one. */
export function timeOf({ dateAdd, year, at }: Dated, today: string): string {
  const time = at ? localTime(new Date(at)) : year ? `${year}-${dateAdd}` : dateAdd
  return time.startsWith(today.slice(0, 5)) ? time.slice(5) : time
}

const recordsOf = ({ steps }: Spiral) =>
  steps.flatMap(({ children = [] }) => children).flatMap(({ children = [] }) => children)

/** Articles of the library, and talks with the AI, which are their author's alone. */
const notTheirs = new Set(['article', 'flow'])

/** What people wrote for a spiral and its petals. */
export function documentsOf(spiral: Spiral) {
  const { records = [], liushui } = spiral.functions ?? {}
  return [...recordsOf(spiral), ...records, ...(liushui ? [liushui] : [])].flatMap(({ id, type }) =>
    Number(id) && !notTheirs.has(type ?? '') ? { id: id!, isInStep: true } : [],
  )
}

/** The days on which anybody did anything: "2027-01-05", or "01-05" for old records. */
export function runDays(spiral: Spiral): string[] {
  const days = new Set(recordsOf(spiral).map(dayOf).filter(Boolean))
  const dated = new Set([...days].filter((day) => day.length > 5).map((day) => day.slice(5)))
  return [...days].filter((day) => day.length > 5 || !dated.has(day)).sort()
}

/** What the records come to on a day such as "2027-01-05", as it is shown. */
export function figures(records: readonly PetalRecord[] = [], today: string) {
  return {
    参与人数: new Set(records.map(({ uid }) => String(uid))).size,
    今日次数: records.filter((record) => today.endsWith(dayOf(record)) && dayOf(record)).length,
    累计次数: records.length,
  }
}

/**
 * A ring opens when each petal of the one before has a record, of whatever day, or when somebody opened
 * it by hand. The day-life grid keeps empty rings: there nobody waits for those.
 */
export function isRingOpen({ steps, type }: Spiral, at: number): boolean {
  const { lock } = steps[at] ?? {}
  if (at === 0 || lock !== undefined) return at === 0 || !lock
  const isDayLife = type === DAY_LIFE
  const before = steps.slice(0, at).findLast(({ children }) => !isDayLife || children?.length)
  if (!before?.children?.length) return isDayLife
  return before.children.every(({ children = [] }) => children.length > 0)
}

/** Which ring each cell of the day-life grid shows: they wind outward from the centre. */
export const gridRings = [2, 3, 4, 1, 0, 5, 8, 7, 6] as const

/** A ring of the grid that may not be there yet; its key is the same on every phone. */
const gridKey = (ring: number) => `g${ring}`

/** What adds the rings up to that one, each with its number. */
export function ringsUpTo({ steps }: Spiral, ring: number): StepEdit[] {
  const missing = Array.from({ length: Math.max(0, ring + 1 - steps.length) }, (_, at) => {
    const place = steps.length + at
    return newRing(numberOf(place), gridKey(place))
  })
  return missing.map((node) => ({ do: 'add', node, into: 'steps' }))
}

const numberOf = (ring: number) => `${ring + 1}.`
export const titleOf = ({ steps }: Spiral, ring: number) => steps[ring]?.title ?? numberOf(ring)

/** What is typed in the grid names a ring, and makes it when it isn't there. */
export function nameRing(
  spiral: Spiral,
  ring: number,
  title: string,
  was = titleOf(spiral, ring),
): StepEdit[] {
  const key = spiral.steps[ring]?.nodeKey ?? gridKey(ring)
  return [
    ...ringsUpTo(spiral, ring),
    ...keeping(spiral, key),
    { do: 'set', key, fields: { title }, was: { title: was } },
  ]
}

/** A ring that nobody has named yet. */
export const UNNAMED = '新建螺旋'

/** In the grid each ring keeps its cell; elsewhere those without petals go when the spiral starts. */
const ringsToGo = (steps: readonly Ring[], isGrid: boolean) =>
  isGrid ? [] : steps.filter(({ children = [] }) => !children.length)

/** The names that go with them. */
export const namesToGo = (steps: readonly Ring[], isGrid: boolean): string[] =>
  ringsToGo(steps, isGrid).flatMap(({ title }) => (title === UNNAMED ? [] : title.trim() || []))

export const startEdits = ({ steps }: Spiral, isGrid: boolean): StepEdit[] => [
  { do: 'set', fields: { state: 'run' } },
  ...ringsToGo(steps, isGrid).map(removal),
]

/** Some tools at random: first a group, then a part of it, so that small groups have their chance. */
export function drawTools(tools: readonly Tool[], count: number, random = Math.random): Petal[] {
  const pick = <T>(list: readonly T[]) => drawOne(list, random)!
  const one = () => {
    const group = pick([...new Set(tools.map((tool) => tool.group))])
    const members = tools.filter((tool) => tool.group === group)
    const part = pick([...new Set(members.map((tool) => tool.fenlei))])
    return pick(members.filter((tool) => tool.fenlei === part))
  }
  if (!tools.length) return []
  return Array.from({ length: count }, () => {
    const { title, subMain, modeId, cateId, type, fenlei, key, link } = one()
    const tool = { topic: title, subMain, modeId, cateId, type, fenlei, key, link }
    return { ...newPetal(title), ...tool }
  })
}
