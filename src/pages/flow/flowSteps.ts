import type { Id } from '@/backend/operations'
import type { SheetDefinition } from '@/records/modeTemplate'
import { processAllSwitch, type SwitchGroup } from './allSwitch'
import type { AiConfig, FlowMode, RawStep } from './flowMode'

/** What was said in a step, and what the assistant made of it. */
export interface StepHistory {
  index: number
  myInputs: string[]
  aiOutputs: string[]
  aiConclusions: Record<string, string>[]
  thinkSummary: string[]
}

/** What templates of other steps may quote. */
export interface StepRecords {
  myInputs: string[]
  aiOutputs: string[]
  aiConclusions: string[]
  thinkSummary: string[]
}

/** Turns by their number; a game keeps its texts beside them, in the order in which they were said. */
interface StepPast {
  [turn: string]: StepHistory | string[] | undefined
  process?: string[]
}

/** A card that was drawn in a step. */
export interface DrawnCard {
  pic: string
  title?: string
  keywords?: string
}

export interface FlowStep extends Omit<RawStep, 'children'> {
  children?: FlowStep[]
  completed: boolean
  /** Its children are folded in the list of steps. */
  fold: boolean
  helpid?: string
  aiconfig?: AiConfig
  /** The tables that its answers can fill. */
  allSwitch?: SwitchGroup[]
  aitip?: string
  /** In their place in conversations of earlier versions. */
  table?: SheetDefinition
  history?: StepPast
  records?: StepRecords
  /** Which messages show a text of these, by marks of the text and of what they said then. */
  shown?: { text: string; messages: string[]; shown: string }[]
  cardInfo?: DrawnCard
  requestTimes?: number
  link?: string
  /** The deck from which a game's cards are drawn. */
  deck?: string
  /** The messages that name a game and show its radar. */
  gameLine?: string
  gameRadar?: string
  /** The texts of a game in conversations of earlier versions. */
  process?: string[]
}

export interface StepRoot {
  title: string
  cateId: Id
  subMain: string
  children: FlowStep[]
}

/** The place of a step on each of four levels; deeper numbers that name no child count for nothing. */
export type Position = readonly [number, number, number, number]
export const START: Position = [0, 0, 0, 0]
const LEVELS = 4

/** Kinds whose own way of thinking says more about them. */
const enriched = new Set(['flow', 'aichat', 'aithink', 'game', 'aihealth', 'randomStudy'])

type ReadMode = (step: RawStep) => Promise<FlowMode | undefined>

async function makeNode(raw: RawStep, level: number, readMode: ReadMode): Promise<FlowStep> {
  const isEnriched = enriched.has(raw.type)
  const mode = isEnriched ? await readMode(raw) : undefined
  const { children: own, ...step } = raw
  const inner = raw.type === 'flow' && mode ? mode.steps : own
  const node: FlowStep = { ...step, completed: false, fold: isEnriched }
  if (inner?.length && level < LEVELS) {
    node.children = await Promise.all(inner.map((one) => makeNode(one, level + 1, readMode)))
  }
  if (!mode) return node
  if (mode.helpId) node.helpid = mode.helpId
  if (raw.type !== 'flow' && raw.type !== 'game') node.aiconfig = mode.config
  if ((raw.type === 'aithink' || raw.type === 'game') && mode.switch.length) {
    node.allSwitch = processAllSwitch(mode.switch)
    node.aitip = node.allSwitch[0]!.aitip
  }
  // A game's summary is written by its own way of thinking.
  if (raw.type === 'game') node.aiconfig = mode.config
  return node
}

export async function buildSteps(mode: FlowMode, readMode: ReadMode): Promise<StepRoot> {
  const children = await Promise.all(mode.steps.map((step) => makeNode(step, 1, readMode)))
  return { title: mode.name, cateId: mode.id, subMain: mode.tenant, children }
}

/** The steps from the first level down to the current one. */
export function pathTo(root: StepRoot, position: Position): FlowStep[] {
  const path: FlowStep[] = []
  let nodes: FlowStep[] | undefined = root.children
  for (const index of position) {
    const node: FlowStep | undefined = nodes?.[index]
    if (!node) break
    path.push(node)
    nodes = node.children
  }
  return path
}

export const stepAt = (root: StepRoot, position: Position) => pathTo(root, position).at(-1)
export const parentOf = (root: StepRoot, position: Position): FlowStep | StepRoot =>
  pathTo(root, position).at(-2) ?? root
/** The step's place among its siblings. */
export const placeOf = (root: StepRoot, position: Position) =>
  position[Math.max(pathTo(root, position).length - 1, 0)]!

/** The same position with another number on a level, and the first step below that. */
export const moved = (position: Position, level: number, index: number): Position =>
  position.map((own, at) => (at < level ? own : at === level ? index : 0)) as unknown as Position

/** The step after this one, whether or not it was done before; undefined behind the last. */
export function nextPosition(root: StepRoot, position: Position): Position | undefined {
  const path = pathTo(root, position)
  for (let level = path.length - 1; level >= 0; level--) {
    const siblings = level ? path[level - 1]!.children! : root.children
    const next = position[level]! + 1
    if (next < siblings.length) return moved(position, level, next)
  }
  return undefined
}

/** Ticks a step; whoever has only ticked children is done too. */
export function completeStep(root: StepRoot, position: Position): void {
  const path = pathTo(root, position)
  for (const node of path.toReversed()) {
    if (node.children?.some(({ completed }) => !completed)) return
    node.completed = true
  }
}

export const allCompleted = (nodes: readonly FlowStep[]): boolean =>
  nodes.length > 0 &&
  nodes.every(
    ({ completed, children }) => completed && (!children?.length || allCompleted(children)),
  )

function leavesOf(nodes: readonly FlowStep[], level = 0, from = START): [FlowStep, Position][] {
  return nodes.flatMap((node, index) => {
    const position = moved(from, level, index)
    return node.children?.length && level < LEVELS - 1
      ? leavesOf(node.children, level + 1, position)
      : [[node, position] as [FlowStep, Position]]
  })
}

/** The next step that is still to be done. */
export function nextOpenStep(root: StepRoot, position: Position): FlowStep | undefined {
  const leaves = leavesOf(root.children)
  const here = leaves.findIndex(([node]) => node === stepAt(root, position))
  return leaves.slice(here + 1).find(([{ completed }]) => !completed)?.[0]
}

/** The first step that fits, each before its children. */
export function findStep(
  nodes: readonly FlowStep[],
  fits: (step: FlowStep) => boolean,
): FlowStep | undefined {
  for (const node of nodes) {
    const found = fits(node) ? node : findStep(node.children ?? [], fits)
    if (found) return found
  }
  return undefined
}

/** Steps that are played again know nothing of the time before. */
export function forgetPast(steps: readonly FlowStep[] = []): void {
  for (const step of steps) {
    step.completed = false
    const past = { history: undefined, records: undefined, shown: undefined }
    Object.assign(step, { ...past, requestTimes: undefined })
    forgetPast(step.children)
  }
}

/** Whether there is anything to choose: a mere chain of steps needs no list. */
export const branches = (nodes: readonly FlowStep[] = [], level = 1): boolean =>
  nodes.length > 1 ||
  (level < LEVELS &&
    nodes.some(({ children }) => !!children?.length && branches(children, level + 1)))
