import { shortHash } from '@/text/ids'
import { parseStored } from '@/text/storedText'
import { mergeValues } from '@/sheets/core/mergeValues'

/**
 * An entry of a topology or a spiral: a step with its items, a ring with its petals and their records.
 * `nodeKey` names it wherever it stands (petals have a `key` already: the id of their article).
 */
export interface StepNode {
  readonly nodeKey: string
  readonly title: string
  /** What people write about it, as HTML. */
  readonly content?: string
  readonly children?: readonly StepNode[]
}

/** The whole structure; other keys stay in it as they were found. */
export interface StepTree<Step extends StepNode = StepNode> {
  readonly steps: readonly Step[]
  /** Documents of the whole, beside those in it. */
  readonly functions?: { readonly records?: readonly StepNode[] }
}

/** Behind which entry of a list; null for its beginning, undefined for its end. */
export type Place = string | null | undefined

/** A list: that of the steps, that of an entry, or the one of the daily records. */
export type ListName = 'steps' | 'records' | { readonly of: string }

export type StepEdit =
  | {
      /** "keep" puts back what was there before, should somebody have deleted it meanwhile. */
      readonly do: 'add' | 'keep'
      readonly node: StepNode
      readonly into: ListName
      readonly after?: Place
    }
  | { readonly do: 'move'; readonly key: string; readonly into: ListName; readonly after?: Place }
  | {
      readonly do: 'set'
      /** Undefined for the structure itself, "functions" for the documents of the whole. */
      readonly key?: string
      /** Null takes a field away. */
      readonly fields: Readonly<Record<string, unknown>>
      /** Only while these fields still say this; null for a field that isn't there. */
      readonly where?: Readonly<Record<string, unknown>>
      /** What longer texts among them said before: what others wrote there meanwhile stays, too. */
      readonly was?: Readonly<Record<string, string>>
    }
  | {
      readonly do: 'remove'
      readonly key: string
      /** What its author saw of it: with anything else it stays, and can be asked about again. */
      readonly seen?: readonly string[]
    }

/** Friends may have stored objects that no text can be made of: one of them would close the whole document. */
function isPlain(value: unknown): boolean {
  try {
    // The app is built without calls whose result nobody uses.
    return String(value).length >= 0
  } catch {
    return false
  }
}

/** Stored entries without a key get one from their place, the same on every phone. */
function keyed(list: unknown, parent: string, taken: Map<string, number>): StepNode[] {
  if (!Array.isArray(list)) return []
  return (list as (Partial<StepNode> | null)[]).flatMap((entry, at) => {
    if (!entry || typeof entry !== 'object') return []
    const { children, ...fields } = entry
    const plain = Object.entries(fields).filter(([, value]) => isPlain(value))
    const { title = '', ...rest } = Object.fromEntries(plain) as Partial<StepNode>
    const name = rest.nodeKey || `${parent}${at}`
    let nodeKey = name
    // Friends may have given thousands the same key: the search goes on where the last one ended.
    let again = taken.get(name) ?? 0
    while (taken.has(nodeKey)) nodeKey = `${name}+${again++ || ''}`
    taken.set(nodeKey, 0).set(name, again)
    const below = Array.isArray(children) && { children: keyed(children, `${nodeKey}-`, taken) }
    return [{ ...rest, title: String(title), nodeKey, ...below }]
  })
}

/** Reads a stored structure; undefined when there is none. */
export function readSteps<Tree extends StepTree>(stored: unknown): Tree | undefined {
  const found = parseStored<Partial<Tree>>(stored)
  if (!found || !Array.isArray(found.steps)) return undefined
  const taken = new Map<string, number>()
  const steps = keyed(found.steps, 's', taken)
  const { functions } = found
  const records = functions?.records && keyed(functions.records, 'r', taken)
  return {
    ...found,
    steps,
    ...(functions && { functions: { ...functions, ...(records && { records }) } }),
  } as unknown as Tree
}

type List = readonly StepNode[]

function changeNode(list: List, key: string, change: (node: StepNode) => StepNode): List {
  let isChanged = false
  const changed = list.map((node) => {
    const next =
      node.nodeKey === key
        ? change(node)
        : changeBelow(node, (below) => changeNode(below, key, change))
    isChanged ||= next !== node
    return next
  })
  return isChanged ? changed : list
}

function changeBelow(node: StepNode, change: (list: List) => List): StepNode {
  const children = node.children && change(node.children)
  return children === node.children ? node : { ...node, children }
}

/** The structure with one of its lists changed; itself when the list isn't there any more. */
function changeList<Tree extends StepTree>(
  tree: Tree,
  name: ListName,
  change: (list: List) => List,
): Tree {
  if (name === 'steps') return { ...tree, steps: change(tree.steps) }
  if (name === 'records') {
    const records = change(tree.functions?.records ?? [])
    return { ...tree, functions: { ...tree.functions, records } }
  }
  const steps = changeNode(tree.steps, name.of, (node) => ({
    ...node,
    children: change(node.children ?? []),
  }))
  return steps === tree.steps ? tree : { ...tree, steps }
}

export interface FoundNode {
  readonly node: StepNode
  readonly into: ListName
  readonly list: List
  readonly at: number
}

/** An entry with the list it stands in. */
export function findNode(tree: StepTree, key: string): FoundNode | undefined {
  const search = (list: List, into: ListName): FoundNode | undefined => {
    const at = list.findIndex(({ nodeKey }) => nodeKey === key)
    if (at >= 0) return { node: list[at]!, into, list, at }
    for (const { nodeKey, children } of list) {
      const found = children && search(children, { of: nodeKey })
      if (found) return found
    }
    return undefined
  }
  return search(tree.steps, 'steps') ?? search(tree.functions?.records ?? [], 'records')
}

function insert(list: List, node: StepNode, after: Place): List {
  if (after === null) return [node, ...list]
  const at = list.findIndex(({ nodeKey }) => nodeKey === after)
  return at < 0 ? [...list, node] : list.toSpliced(at + 1, 0, node)
}

const without = (list: List, key: string) => list.filter(({ nodeKey }) => nodeKey !== key)
const isSameList = (one: ListName, other: ListName) => JSON.stringify(one) === JSON.stringify(other)

function withFields<Node extends object>(
  node: Node,
  fields: Readonly<Record<string, unknown>>,
): Node {
  const all = Object.entries({ ...node, ...fields }).filter(([, value]) => value !== null)
  return Object.fromEntries(all) as Node
}

/** An entry and all below it, with their words. */
const marksOf = ({ nodeKey, title, content = '', children = [] }: StepNode): string[] => [
  `${nodeKey} ${shortHash(title + content)}`,
  ...children.flatMap(marksOf),
]

/** What deletes an entry as its author saw it. */
export const removal = (node: StepNode): StepEdit => ({
  do: 'remove',
  key: node.nodeKey,
  seen: marksOf(node),
})

const keep = (node: StepNode, into: ListName, after?: Place): StepEdit => ({
  do: 'keep',
  node: node.children ? { ...node, children: [] } : node,
  into,
  after,
})

/**
 * What comes before a change that must not be lost with its place: an entry, and those it lies in, without
 * what else lay there. Ask for it when a person begins, since others may delete while they type.
 */
export function keeping(tree: StepTree | undefined, key: string): StepEdit[] {
  const found = tree && findNode(tree, key)
  if (!found) return []
  const { node, into, list, at } = found
  const around = typeof into === 'object' ? keeping(tree, into.of) : []
  return [...around, keep(node, into, list[at - 1]?.nodeKey ?? null)]
}

/**
 * Makes one change in the newest structure, whatever others did to it meanwhile. A change that arrives
 * twice does its work once; one that has lost its object leaves the structure as it is.
 */
export function editSteps<Tree extends StepTree>(tree: Tree, edit: StepEdit): Tree {
  switch (edit.do) {
    case 'add':
    case 'keep': {
      const { node, into, after } = edit
      const isThere = findNode(tree, node.nodeKey)
      return isThere ? tree : changeList(tree, into, (list) => insert(list, node, after))
    }
    case 'move': {
      const { key, into, after } = edit
      const found = findNode(tree, key)
      if (!found || after === key) return tree
      const stays = isSameList(found.into, into)
      const hasAnchor = !after || findNode(tree, after)
      if (stays && !hasAnchor) return tree
      const taken = changeList(tree, found.into, (list) => without(list, key))
      if (typeof into === 'object' && !findNode(taken, into.of)) return tree
      return changeList(taken, into, (list) => insert(list, found.node, after))
    }
    case 'set': {
      const { key, fields, where = {}, was = {} } = edit
      const change = <Node extends object>(node: Node): Node => {
        const found = node as Record<string, unknown>
        const fits = Object.entries(where).every(([name, value]) => (found[name] ?? null) === value)
        const texts = Object.entries(was).map(([name, text]) => {
          const mine = String(fields[name] ?? '')
          return [name, mergeValues(text, mine, String(found[name] ?? ''), [mine])]
        })
        return fits ? withFields(node, { ...fields, ...Object.fromEntries(texts) }) : node
      }
      if (key === undefined) return change(tree)
      if (key === 'functions') return { ...tree, functions: change(tree.functions ?? {}) }
      const steps = changeNode(tree.steps, key, change)
      return steps === tree.steps ? tree : { ...tree, steps }
    }
    case 'remove': {
      const { key, seen } = edit
      const found = findNode(tree, key)
      const isFuller = seen && found && marksOf(found.node).some((mark) => !seen.includes(mark))
      if (!found || isFuller) return tree
      return changeList(tree, found.into, (list) => without(list, key))
    }
  }
}

/** What puts an entry one place earlier or later in its list; undefined at the end of it. */
export function stepBy(tree: StepTree, key: string, way: -1 | 1): StepEdit | undefined {
  const found = findNode(tree, key)
  if (!found?.list[found.at + way]) return undefined
  const { list, at, into } = found
  const after = way === 1 ? list[at + 1]!.nodeKey : (list[at - 2]?.nodeKey ?? null)
  return { do: 'move', key, into, after }
}

/** What brings a dragged entry to the place where it was dropped, counted in that list. */
export function dropAt(tree: StepTree, key: string, into: ListName, place: number): StepEdit {
  const list =
    typeof into === 'object' ? (findNode(tree, into.of)?.node.children ?? []) : tree.steps
  return { do: 'move', key, into, after: without(list, key)[place - 1]?.nodeKey ?? null }
}

/** What was added, changed or taken out between two versions of a list, as changes of its entries. */
export function editsBetween(before: List, after: List, into: ListName): StepEdit[] {
  const old = new Map(before.map((node) => [node.nodeKey, node]))
  const keys = new Set(after.map(({ nodeKey }) => nodeKey))
  const removed = before.filter(({ nodeKey }) => !keys.has(nodeKey)).map(removal)
  let current = before.filter(({ nodeKey }) => keys.has(nodeKey)).map(({ nodeKey }) => nodeKey)
  const placed = after.flatMap((node, at): StepEdit[] => {
    const { nodeKey: key } = node
    const behind = after[at - 1]?.nodeKey ?? null
    const known = old.get(key)
    if (!known) {
      current = current.toSpliced(at, 0, key)
      return [{ do: 'add', node, into, after: behind }]
    }
    const edits: StepEdit[] = []
    const fields = changedFields(known, node)
    const was = fields && 'content' in fields ? { content: known.content ?? '' } : undefined
    if (fields) edits.push(keep(known, into, behind), { do: 'set', key, fields, was })
    if (current[at] !== key) {
      current = current.filter((one) => one !== key).toSpliced(at, 0, key)
      edits.push({ do: 'move', key, into, after: behind })
    }
    return edits
  })
  return [...removed, ...placed]
}

/** Everything but what lies below: that has changes of its own. */
function changedFields(before: StepNode, after: StepNode): Record<string, unknown> | undefined {
  const [old, now] = [before, after] as unknown as Record<string, unknown>[]
  const names = Object.keys({ ...old, ...now }).filter(
    (name) => name !== 'children' && old![name] !== now![name],
  )
  if (!names.length) return undefined
  return Object.fromEntries(names.map((name) => [name, now![name] ?? null]))
}
