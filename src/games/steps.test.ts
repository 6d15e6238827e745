/*
 * Plays steps through against a test server: a play is stored, `madeStep` gives its steps records,
 * and what was stored is read back through `readSteps` or `detail`. Each test gets a new server
 * and a signed-in owner. Who is signed in stands in the shared store, so a test about a friend has
 * to switch there and back. Pure helpers for letters, help texts and word cleaning are checked
 * beside that.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { ArticleDetail, Id } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { getWuJiegouData, type GameStep } from '@/records/gameUtils'
import { newRecord } from '@/records/newRecord'
import { setStoreValue } from '@/session/store'
import { testServer } from '../../server/testing'
import { cleanContent, partsOf, publish } from './publish'
import {
  fieldsIn,
  madeStep,
  readSteps,
  stepLetters,
  stepsIn,
  stepsOf,
  stepText,
  typeOfStep,
} from './steps'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

let server: ReturnType<typeof testServer>
let owner: { token: string; uid: Id }
/**
 * The uid is stored as text because `madeStep` and `publish` compare it strictly with the record's
 * uid turned into text.
 */
const signIn = ({ token, uid }: { token: string; uid: Id }) => {
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
}
/**
 * Asks the server with a token of its own, so a friend's access can be tried while the owner stays
 * signed in.
 */
const detail = async (id: Id, token = owner.token) =>
  server.call<{ info: ArticleDetail['info'] }>('/10001/cms/news/detail/v2', { id, token })

beforeEach(() => {
  server = testServer()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.app.request(url, init))
  owner = server.person('小明')
  signIn(owner)
})

async function play(child: { type: string; title: string }[]): Promise<Id> {
  const content = JSON.stringify(getWuJiegouData(child, '戏'))
  return (await newRecord('author', { title: '戏', content, income: 'wjg-x' })).data.id
}

// No letter stands for zero, so one is taken off before each division: 52 gives 51, whose
// remainder 25 is z and whose quotient 1 is a.
test.each([
  [0, ''],
  [1, 'a'],
  [26, 'z'],
  [27, 'aa'],
  [52, 'az'],
  [702, 'zz'],
  [703, 'aaa'],
])('step %i is marked "%s"', (place, letters) => expect(stepLetters(place)).toBe(letters))

test("a friend's play of another form has no steps", () => {
  const step = { title: '一', id: 1 }
  // One bad entry discards the whole list, even after a good step, and steps below are checked the
  // same way.
  for (const items of [5, [null], [step, 'x'], [{ ...step, subItems: 5 }]])
    expect(stepsIn({ items } as never)).toEqual([])
  expect(stepsIn({ items: [{ ...step, subItems: [step] }] } as never)).toHaveLength(1)
})

test('the help of a game says something about some steps', () => {
  // Step 2 has no closing mark `b2`, so its text runs to the end. Place 0 has no letters and so no
  // text.
  const help = '前言<a id="a1"></a>先说。<a id="a2"></a><a id="b1"></a>再想。'
  expect([0, 1, 2, 3].map((place) => stepText(help, place))).toEqual([
    undefined,
    '<p>先说。</p>',
    '<p>再想。</p>',
    undefined,
  ])
})

test('the parts of a web are known by their names, all else is a chain', () => {
  // The number, its dot and any spaces are cut off before the name is looked up, so both ways of
  // writing it are found.
  const types = ['1.已知融化网', '2. 未知融合网', '子主题1'].map((title) => typeOfStep({ title }))
  expect(types).toEqual(['ronghua', 'radar', 'energy'])
  expect(typeOfStep({ title: '', type: 'wanxiang13' })).toBe('wanxiang')
})

test('a step gets its record once, made of steps itself where its kind is', async () => {
  const id = await play([
    { type: 'energy', title: '起步' },
    { type: 'kedou', title: '种子' },
  ])
  // Both calls start before the step has a record, and must still end with the same one.
  const [one, same] = await Promise.all([madeStep(id, 1), madeStep(id, 1)])
  expect(one!.id).toBe(same!.id)
  const seed = await madeStep(id, 9) // past the end: the last one
  const parts = await readSteps(seed!.id)
  expect(parts!.map(({ type }) => type)).toEqual(Array(9).fill('energyjiegou'))
  // The steps of the seed are of a nested kind again, so making one fills its record with steps of
  // its own.
  const inner = await madeStep(seed!.id, 2)
  expect((await readSteps(inner!.id))!.at(-1)!.title).toBe('合一')
})

test('a step whose document was deleted begins with a new one', async () => {
  const id = await play([{ type: 'luoxuan', title: '成长螺旋' }])
  const [step] = (await readSteps(id))!.slice(-1)
  // Only kinds with a route have their record looked up again; when it is gone, its id counts as 0
  // and a new record is made.
  const gone = 7_000_000
  const content = JSON.stringify({ name: '戏', items: [{ ...step, id: gone }] })
  await server.call('/10001/cms/news/put', { id, token: owner.token, content })
  const made = await madeStep(id, 0)
  expect(made!.id).not.toBe(gone)
  expect((await madeStep(id, 0))!.id).toBe(made!.id)
})

const old = async (income: string, content: unknown) =>
  (await newRecord('author', { title: '戏', income, content: JSON.stringify(content) })).data.id

test('stairs that were kept from the top down are climbed from below, and keep their records', async () => {
  const titles = ['信念', '意志', '福田', '热爱']
  const id = await old(
    'stairs',
    titles.map((title) => ({ title, id: title === '热爱' ? 77 : 0 })),
  )
  const steps = await readSteps(id)
  expect(steps!.map(({ title }) => title)).toEqual(['首页', '热爱', '福田', '意志', '信念'])
  // An energy step that has an id is returned as it is, without asking whether record 77 exists.
  expect(await madeStep(id, 1)).toMatchObject({ id: 77 })
  const made = await madeStep(id, 4)
  expect(made).toMatchObject({ title: '信念' })
  // Making a step stores the turned list with its board in front. That board keeps the list from
  // being turned again, so place 4 still means 信念.
  expect((await readSteps(id))![4]).toEqual(made)
})

test('of two fields with chains each keeps its own records, and they are shared with the play', async () => {
  const field = (name: string) => ({ name, items: [{ title: name, id: 0 }] })
  const id = await old('kehufields', [field('主题'), field('客户')])
  // Place 0 of the second field: only that field's list may be replaced in the content.
  const made = await madeStep(id, 0, undefined, 1)
  const { data } = await detail(id)
  expect(fieldsIn(JSON.parse(data.info.content))!.map(({ items }) => items[0]!.id)).toEqual([
    0,
    made!.id,
  ])
  // Without a field number the two fields are taken for steps, and having no titles they count as
  // none.
  expect(stepsOf(data)).toEqual([])
  expect(partsOf(data)).toEqual([made!.id])
})

test('a friend opens what was made, is told what was not, and stores nothing', async () => {
  const id = await play([
    { type: 'energy', title: '起步' },
    { type: 'energy', title: '收尾' },
  ])
  const made = (await madeStep(id, 1)) as GameStep
  const friend = server.person('朋友')
  expect((await detail(made.id, friend.token)).code).not.toBe(0)
  // Publishing the play opens the made step too, as its id stands in the play's content.
  expect((await publish(id, true)).code).toBe(0)
  expect((await detail(made.id, friend.token)).code).toBe(0)

  signIn(friend)
  // A step that has its record is returned before anybody asks who owns the play; only making one
  // needs the owner.
  expect((await madeStep(id, 1))!.id).toBe(made.id)
  expect(await madeStep(id, 2)).toBeUndefined()
  expect(toast).toHaveBeenCalledWith('没有数据')

  signIn(owner)
  await publish(id, false)
  expect((await detail(made.id, friend.token)).code).not.toBe(0)
})

test('listed words leave the texts of a play, never its form', () => {
  const content = JSON.stringify({ items: [{ title: '坏title坏', id: 3 }] })
  // `items` is a listed word here as well, yet it stays: only values are cleaned, not keys.
  expect(JSON.parse(cleanContent(content, ['坏', 'items']))).toEqual({
    items: [{ title: 'title', id: 3 }],
  })
  expect(cleanContent('一句坏话', ['坏'])).toBe('一句话')
})

test('a listed word leaves a play only when its author lets it go', async () => {
  server.db.prepare("INSERT INTO bannedWord (word) VALUES ('坏词')").run()
  const id = await play([{ type: 'energy', title: '说坏词了' }])
  // A refusal ends the tries at once, so the server's first answer comes back and the text stays
  // whole.
  const ask = vi.fn<(words: string[]) => Promise<boolean>>().mockResolvedValue(false)
  expect((await publish(id, true, ask)).code).not.toBe(0)
  expect(ask).toHaveBeenCalledWith(['坏词'])
  expect((await detail(id)).data!.info.content).toContain('说坏词了')

  ask.mockResolvedValue(true)
  // Once allowed, the word is cut from title and content, and the same request that stores them
  // publishes the play.
  expect((await publish(id, true, ask)).code).toBe(0)
  expect((await detail(id)).data!.info.content).toContain('说了')
})
