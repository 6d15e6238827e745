/*
 * Tests the rules of spirals on plain values: which days count, when a ring opens, what edits the
 * grid makes, how tools are drawn and where petals stand. Small builders make records, rings and
 * spirals. Edits are lists that `editSteps` applies one after another, so a test can replay what
 * two phones did. Dates and random numbers are passed in, which keeps the results the same on each
 * run.
 */
import { expect, test } from 'vitest'
import { editSteps, readSteps } from '@/documents/stepTree'
import { petalPlaces, SIDE } from './layout'
import {
  drawTools,
  figures,
  gridRings,
  isRingOpen,
  isWoven,
  nameRing,
  namesToGo,
  newRing,
  runDays,
  startEdits,
  type PetalRecord,
  type Ring,
  type Spiral,
} from './spiral'

/**
 * The key is made of the arguments, so two records with the same ones share it.
 */
const record = (uid: number, dateAdd: string, year?: number): PetalRecord => ({
  nodeKey: `${uid}${dateAdd}${year}`,
  title: '',
  name: '',
  avatarUrl: '',
  uid,
  dateAdd,
  year,
})
/**
 * Each further argument is one petal, given as its records. So `ring('a')` has no petals, while
 * `ring('a', [])` has one that nobody has done yet.
 */
const ring = (title: string, ...petals: PetalRecord[][]): Ring => ({
  ...newRing(title, title),
  children: petals.map((children, at) => ({ nodeKey: `${title}${at}`, title: '', children })),
})
const spiral = (...steps: Ring[]): Spiral => ({ state: 'run', cycle: 400, steps })

test('a day counts once, whoever was active; the same date of another year counts again', () => {
  const old = [record(1, '01-05 08:00:00'), record(2, '01-05 09:00:00')]
  const dated = [record(1, '01-05 08:00:00', 2026), record(1, '01-05 08:00:00', 2027)]
  expect(runDays(spiral(ring('a', old)))).toEqual(['01-05'])
  // The old '01-05' of ring b is dropped, because dated records already cover that month and day.
  expect(runDays(spiral(ring('a', dated), ring('b', old)))).toEqual(['2026-01-05', '2027-01-05'])
  const all = [...old, ...dated]
  // Today's three are the two old records, whose '01-05' matches the end of the date, and the one
  // of 2027; that of 2026 is left out. Person 1 counts once among the people.
  expect(figures(all, '2027-01-05')).toEqual({ 参与人数: 2, 今日次数: 3, 累计次数: 4 })
  expect(figures(all, '2027-01-06')).toEqual({ 参与人数: 2, 今日次数: 0, 累计次数: 4 })
  expect(figures(undefined, '2027-01-05')).toEqual({ 参与人数: 0, 今日次数: 0, 累计次数: 0 })
})

test('a ring waits for the one before it, unless somebody opened it', () => {
  const done = [record(1, '01-05 08:00:00')]
  // The first ring, what is changed on the second, and whether the second is then open. A `lock`
  // that is set, true or false, outweighs what was done in the first.
  const cases: [Ring, Partial<Ring>, boolean][] = [
    [ring('a', done, done), {}, true],
    [ring('a', done, []), {}, false],
    [ring('a'), {}, false],
    [ring('a', []), { lock: false }, true],
    [ring('a', done), { lock: true }, false],
  ]
  for (const [first, more, isOpen] of cases) {
    expect(isRingOpen(spiral(first, { ...ring('b', []), ...more }), 1)).toBe(isOpen)
    expect(isRingOpen(spiral(first), 0)).toBe(true)
  }
})

test('in the grid a ring waits for the nearest one before it that has petals', () => {
  const done = [record(1, '01-05 08:00:00')]
  // The ring in question is put last, so its index is the number of rings given.
  const isLastOpen = (...steps: Ring[]) =>
    isRingOpen({ ...spiral(...steps, ring('last', [])), type: 'guorizi' }, steps.length)
  expect(isLastOpen(ring('a', done), ring('b'))).toBe(true)
  expect(isLastOpen(ring('a', []), ring('b'))).toBe(false)
  // With no petals anywhere before it, there is nothing to wait for in the grid; outside it the
  // same ring would stay closed.
  expect(isLastOpen(ring('a'), ring('b'))).toBe(true)
})

test('typing into the grid makes the rings up to that one, once', () => {
  const edit = (from: Spiral, edits: ReturnType<typeof nameRing>) => edits.reduce(editSteps, from)
  const empty = spiral()
  // The first cell shows ring 2, so rings 0 and 1 are made along with it and get their numbers as
  // names.
  const typed = edit(empty, nameRing(empty, gridRings[0], '早起'))
  expect(typed.steps.map(({ title }) => title)).toEqual(['1.', '2.', '早起'])
  // Another phone that knew the empty one typed elsewhere.
  const both = edit(typed, nameRing(empty, gridRings[4], '睡觉'))
  // The centre cell shows ring 0. The second phone's edits add that ring again, but under the same
  // key 'g0', so there are still three rings and only the name changes.
  expect(both.steps.map(({ title }) => title)).toEqual(['睡觉', '2.', '早起'])
  expect(edit(both, startEdits(both, true)).steps).toHaveLength(3)
  const woven = { ...both, steps: [...both.steps, ring('d', [])] }
  // Outside the grid, starting removes the three rings without petals and leaves the one that has
  // some.
  expect(edit(woven, startEdits(woven, false)).steps.map(({ title }) => title)).toEqual(['d'])
  expect(namesToGo(woven.steps, false)).toEqual(['睡觉', '2.', '早起'])
})

test('tools are drawn group by group, and the same one may come twice', () => {
  const tool = (group: string, title: string) => ({
    group,
    title,
    subMain: 'tamrix',
    modeId: '1',
    cateId: '2',
    type: 'zuhe',
    fenlei: '',
    key: '',
    link: '',
    merId: '',
  })
  const tools = [tool('a', '1'), tool('a', '2'), tool('b', '3')]
  // Each tool uses up three numbers: for the group, the part of it, and the tool. The first three,
  // 0.9, 0 and 0, lead to group b and its only tool, '3'.
  const numbers = [0.9, 0, 0, 0, 0, 0.9, 0.9, 0, 0]
  const drawn = drawTools(tools, 3, () => numbers.shift()!)
  expect(drawn.map(({ title }) => title)).toEqual(['3', '2', '3'])
  expect(drawn.map(({ topic }) => topic)).toEqual(['3', '2', '3'])
  // Tool '3' was drawn twice, yet each petal needs a key of its own, since edits find their target
  // by it.
  expect(new Set(drawn.map(({ nodeKey }) => nodeKey)).size).toBe(3)
  expect(drawTools([], 3)).toEqual([])
  // They may be drawn again without a question, unless somebody wrote something of their own.
  expect(drawn.some(isWoven)).toBe(false)
  // Either is enough: a title that differs from the tool's, or content that isn't blank.
  for (const own of [{ title: '关灯' }, { content: '<p>睡不着也没关系</p>' }])
    expect(isWoven({ ...drawn[0]!, ...own })).toBe(true)
})

test.each([2, 3, 4, 5, 6, 7, 8, 9])('%i petals stay in their ring and can be read', (count) => {
  // Seven wide signs need more than one line at 18. Among eight petals, 53 of the width is left
  // for words, and 13 is the first size that fits: four signs to a line, two lines.
  const places = petalPlaces(Array.from({ length: count }, () => '每天早睡半小时'))
  expect(places).toHaveLength(count)
  for (const { left, top, width, height, fontSize } of places) {
    expect(Math.min(left, top)).toBeGreaterThanOrEqual(0)
    expect(Math.max(left + width, top + height)).toBeLessThanOrEqual(SIDE)
    expect(Math.min(width, height)).toBeGreaterThanOrEqual(40)
    expect(fontSize).toBeGreaterThanOrEqual(12)
  }
  // Two signs fit on one line of 68 at the greatest size.
  expect(petalPlaces(['早睡', '早起'])[0]!.fontSize).toBe(18)
})

test('a spiral that a game made keeps what only the game knows', () => {
  const stored = { title: '过日子', type: 'luoxuan', state: 'edit', cycle: 3, steps: [{}] }
  const read = readSteps<Spiral>(JSON.stringify(stored))!
  // Without a key, `set` works on the spiral itself, and fields it doesn't name must survive.
  expect(editSteps(read, { do: 'set', fields: { cycle: 7 } })).toMatchObject({
    title: '过日子',
    type: 'luoxuan',
    cycle: 7,
  })
})
