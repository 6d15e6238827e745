/*
 * Checks that edits to a tree of steps and items give the right list even when they arrive twice,
 * late or in another order. Edits are applied one after another to a tree, and the result is
 * compared as a short drawing or, in the random runs, as the words it still holds. Helpers such as
 * `stepBy`, `dropAt` and `removal` work out an edit from the tree a person saw, which may be older
 * than the one it lands on. The last tests cover reading stored text and turning a whole edited
 * list into edits.
 */
import { describe, expect, test } from 'vitest'
import { seededRandom } from '@/sheets/core/seededRandom.fixture'
import {
  dropAt,
  editsBetween,
  editSteps,
  findNode,
  keeping,
  readSteps,
  removal,
  stepBy,
  type StepEdit,
  type StepNode,
  type StepTree,
} from './stepTree'

/**
 * The title doubles as the key, so a letter in a drawing is also the key that edits name.
 */
const step = (title: string, ...items: string[]): StepNode => ({
  nodeKey: title,
  title,
  children: items.map((item) => ({ nodeKey: item, title: item })),
})
/**
 * Every drawing starts from this one object, so an edit that changed it in place would spoil the
 * tests after it.
 */
const tree: StepTree = { steps: [step('想', 'a', 'b', 'c'), step('做', 'd'), step('看')] }

/** "想:abc 做:d 看:" */
const drawn = ({ steps }: StepTree) =>
  steps
    .map(({ title, children = [] }) => `${title}:${children.map((item) => item.title).join('')}`)
    .join(' ')
/**
 * Skips undefined, which `stepBy` gives where there is nowhere to go; the drawing then shows the
 * untouched tree.
 */
const after = (...edits: (StepEdit | undefined)[]) =>
  drawn(edits.reduce((all, edit) => (edit ? editSteps(all, edit) : all), tree))

const item = (title: string): StepNode => ({ nodeKey: title, title })
/**
 * Without `after` a node goes to the end of the list; `after: null` puts it on top.
 */
const into = { of: '做' }

// `dropAt` counts places without the dragged item: a taken from abc leaves bc, and place 1 there
// gives bac. `removal` remembers the step as it was seen, so one that has since gained c or
// another name stays.
test.each<[string, StepEdit | undefined, string]>([
  ['an item on top', { do: 'add', node: item('x'), into, after: null }, '想:abc 做:xd 看:'],
  [
    'an item behind another',
    { do: 'add', node: item('x'), into: { of: '想' }, after: 'a' },
    '想:axbc 做:d 看:',
  ],
  ['a step at the end', { do: 'add', node: step('新'), into: 'steps' }, '想:abc 做:d 看: 新:'],
  ['what is there already', { do: 'add', node: item('a'), into }, '想:abc 做:d 看:'],
  ['an item up', stepBy(tree, 'c', -1), '想:acb 做:d 看:'],
  ['the second to the top', stepBy(tree, 'b', -1), '想:bac 做:d 看:'],
  ['an item down', stepBy(tree, 'a', 1), '想:bac 做:d 看:'],
  ['the first can not go up', stepBy(tree, 'a', -1), '想:abc 做:d 看:'],
  ['a step', stepBy(tree, '看', -1), '想:abc 看: 做:d'],
  ['to another step', { do: 'move', key: 'b', into }, '想:ac 做:db 看:'],
  ['to the end of its own step', { do: 'move', key: 'a', into: { of: '想' } }, '想:bca 做:d 看:'],
  ['dropped lower in its list', dropAt(tree, 'a', { of: '想' }, 1), '想:bac 做:d 看:'],
  ['dropped into an empty step', dropAt(tree, 'a', { of: '看' }, 0), '想:bc 做:d 看:a'],
  ['a name', { do: 'set', key: 'd', fields: { title: 'D' } }, '想:abc 做:D 看:'],
  [
    'only while it is so',
    { do: 'set', key: 'd', fields: { title: 'D' }, where: { title: 'e' } },
    '想:abc 做:d 看:',
  ],
  ['a step with all in it', removal(tree.steps[0]!), '做:d 看:'],
  ['a step that got more', removal(step('想', 'a', 'b')), '想:abc 做:d 看:'],
  ['a step that got another name', removal({ ...tree.steps[0]!, title: '' }), '想:abc 做:d 看:'],
])('%s', (_, edit, expected) => {
  expect(after(edit)).toBe(expected)
  // An answer that was lost makes a change arrive twice.
  expect(after(edit, edit)).toBe(expected)
})

// Both orders can agree because edits name nodes and neighbours by key, not by position. 做 gets x
// above d and a at its end, hence xda.
describe('two people change one list at the same time', () => {
  const mine: StepEdit[] = [
    { do: 'add', node: item('x'), into, after: null },
    { do: 'move', key: 'a', into },
    { do: 'set', key: 'b', fields: { title: 'B' } },
  ]
  const theirs: StepEdit[] = [
    removal(tree.steps[2]!),
    { do: 'move', key: 'c', into: { of: '想' }, after: null },
    { do: 'add', node: step('新', 'y'), into: 'steps', after: '做' },
  ]
  test('and end with the same list, whoever comes first', () => {
    expect(after(...mine, ...theirs)).toBe('想:cB 做:xda 新:y')
    expect(after(...theirs, ...mine)).toBe('想:cB 做:xda 新:y')
  })
  test('a new item brings back the step that was deleted under it', () => {
    // `keeping` brings back the step in its old place but not d, which was deleted with it.
    expect(after({ do: 'remove', key: '做' }, ...keeping(tree, '做'), mine[0])).toBe(
      '想:abc 做:x 看:',
    )
    // Without `keeping` the move finds no target, and a has to stay where it was instead of
    // vanishing.
    expect(after({ do: 'remove', key: '做' }, mine[1])).toBe('想:abc 看:')
  })
})

// The seed fixes the whole run, so a failure can be repeated. An extra call of `random` shifts all
// later choices.
test.each([7, 8, 9, 10, 11, 12])(
  'whatever people do at once, nothing is lost or doubled that nobody deleted (%i)',
  (seed) => {
    const random = seededRandom(seed)
    const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!
    const below = (list: readonly StepNode[] = []): StepNode[] =>
      list.flatMap((node) => [node, ...below(node.children)])
    // A list, not a set: a node or word that stands there twice must show up twice.
    const wordsIn = (list: readonly StepNode[]) =>
      below(list).flatMap(({ nodeKey, content = '' }) => [nodeKey, ...content.split(/[。 ]+/)])
    let now: StepTree = tree
    // The expected words, kept up by hand beside the tree.
    const alive = new Set(wordsIn(tree.steps))
    let seen = [now, now]
    const last: StepEdit[][] = [[], []]
    for (let round = 0; round < 500; round++) {
      const who = random() < 0.5 ? 0 : 1
      const view = seen[who]! // each has read the structure at another time
      const { nodeKey: key, content = '' } = pick(below(view.steps))
      const { node, into: home, list, at } = findNode(view, key)!
      const target = pick(view.steps)
      const into = {
        of: random() < 0.5 ? target.nodeKey : pick([target, ...target.children!]).nodeKey,
      }
      // Each round has its own word, so a lost one can be told from all others.
      const word = `词${String.fromCharCode(0x4e00 + round)}`
      const text = `${content}${word}。`
      // All candidates are built from the person's own view, though they land on `now`. Removal is
      // offered only above three steps, which keeps the tree from running empty.
      const edits: (StepEdit | undefined)[][] = [
        [...keeping(view, into.of), { do: 'add', node: item(`n${round}`), into }],
        [{ do: 'add', node: step(`s${round}`), into: 'steps', after: key }],
        [...keeping(view, key), { do: 'set', key, fields: { content: text }, was: { content } }],
        [
          ...(typeof home === 'object' ? keeping(view, home.of) : []),
          ...editsBetween(list, list.with(at, { ...node, content: text }), home),
        ],
        [stepBy(view, key, random() < 0.5 ? 1 : -1)],
        home === 'steps' ? [] : [{ do: 'move', key, into: { of: target.nodeKey } }],
        now.steps.length > 3 ? [removal(node)] : [],
      ]
      const chosen = pick(edits).filter((one) => one !== undefined)
      // An answer that was lost makes a change arrive again.
      const again = random() < 0.2 ? last[who]! : []
      // Replaced only after `again` was taken, which must be the person's previous change.
      last[who] = chosen
      for (const edit of [...again, ...chosen]) {
        const before = now
        now = editSteps(now, edit)
        // Adding a node that is already there changes nothing, so its words count only when it is
        // new.
        if ('node' in edit && !findNode(before, edit.node.nodeKey))
          for (const one of wordsIn([edit.node])) alive.add(one)
        // The text ends in 。, so splitting "词X。" gives "词X" and an empty string, and the newest
        // word is second to last.
        if (edit.do === 'set') alive.add(String(edit.fields.content).split('。').at(-2)!)
        // A removal may be refused, so words are struck off only when the node has really gone,
        // with what stood below it by then.
        if (edit.do === 'remove' && findNode(before, edit.key) && !findNode(now, edit.key))
          for (const one of wordsIn([findNode(before, edit.key)!.node])) alive.delete(one)
      }
      // Each person catches up about once in ten rounds and works on an old view in between.
      if (random() < 0.2) seen = seen.with(random() < 0.5 ? 0 : 1, now)
      expect(wordsIn(now.steps).filter(Boolean).toSorted()).toEqual(
        [...alive].filter(Boolean).toSorted(),
      )
    }
    // The tree starts with seven keys; a run that hardly grew would prove little.
    expect(alive.size).toBeGreaterThan(20)
  },
)

test('stored entries get the same keys on every phone, and keep what nobody knows', () => {
  const stored = JSON.stringify({
    cycle: 3,
    steps: [
      null,
      {
        title: '一',
        children: [
          { title: 'a', id: 0 },
          { title: 'b', key: 7 },
        ],
      },
      {},
    ],
    functions: { records: [{ title: '今天' }], liushui: { id: 5 } },
  })
  const read = readSteps(stored)!
  expect(read).toEqual(readSteps(stored))
  expect(read).toMatchObject({ cycle: 3, functions: { liushui: { id: 5 } } })
  // The null entry is dropped but still counts as a place, so keys start at s1.
  expect(read.steps.map(({ nodeKey }) => nodeKey)).toEqual(['s1', 's2'])
  expect(findNode(read, 's1-1')?.node).toMatchObject({ title: 'b', key: 7 })
  // Someone who wrote without keys put an entry before the others.
  const [, first] = read.steps
  // `first` already carries s2 and now stands last, while the third entry, having no key, would
  // get s2 by its place.
  const mixed = readSteps(JSON.stringify({ steps: [{ title: '新' }, {}, {}, { ...first }] }))!
  expect(new Set(mixed.steps.map(({ nodeKey }) => nodeKey)).size).toBe(4)
  for (const text of ['', ' ', '不是', '[]', '{"steps":1}']) expect(readSteps(text)).toBeUndefined()
})

test('thousands of entries with one key are told apart at once', () => {
  // Trying suffixes from the start for each duplicate would take quadratic time here.
  const steps = Array.from({ length: 20_000 }, () => ({ nodeKey: 'a' }))
  const read = readSteps(JSON.stringify({ steps }))!
  expect(new Set(read.steps.map(({ nodeKey }) => nodeKey)).size).toBe(steps.length)
})

test('what no text can be made of closes no structure', () => {
  // Turning this object into a string throws, as its `toString` is no function. Key and title fall
  // back to place and empty text.
  const odd = { toString: 1 }
  const steps = [{ nodeKey: odd, title: odd, children: [{ title: '读', id: odd, uid: [odd] }] }]
  const read = readSteps(JSON.stringify({ steps, functions: { records: [{ title: odd }] } }))
  expect(read?.steps).toEqual([
    { nodeKey: 's0', title: '', children: [{ nodeKey: 's0-0', title: '读' }] },
  ])
})

test('documents of the whole stand beside each other, and the first one stays', () => {
  const add: StepEdit = { do: 'add', node: item('今天'), into: 'records' }
  // The condition holds only while no `liushui` is set, so the second talk changes nothing.
  const talk = (id: number): StepEdit => {
    return { do: 'set', key: 'functions', fields: { liushui: { id } }, where: { liushui: null } }
  }
  const found = [talk(1), add, talk(2), add].reduce(editSteps, tree)
  expect(found.functions).toEqual({ liushui: { id: 1 }, records: [item('今天')] })
})

test('a list that was edited as a whole goes in as its differences', () => {
  const [before] = tree.steps
  // Against a, b, c: x is new, b is gone, c moved up and was renamed.
  const list = [item('x'), { ...item('c'), title: 'C' }, item('a')]
  const edits = editsBetween(before!.children!, list, { of: '想' })
  expect(after(...edits)).toBe('想:xCa 做:d 看:')
  // What came in meanwhile stays.
  expect(after({ do: 'add', node: item('n'), into: { of: '想' } }, ...edits)).toContain('n')
  // An unchanged list must give no edits at all.
  expect(editsBetween(before!.children!, before!.children!, { of: '想' })).toEqual([])
})
