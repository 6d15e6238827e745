/*
 * Checks how turns, their play and its spiral stay in step when several people write to them. Each
 * test signs in, makes a record and then reads the stored state back instead of trusting the
 * answers. Saving a topic writes the turn first, then the play's list, and last the spiral's ring,
 * which nobody waits for.
 */
import { expect, test, vi } from 'vitest'
import { newRecord } from '@/records/newRecord'
import { readRecord, rewrite } from '@/records/rewrite'
import { signedIn } from '@/session/signedIn.fixture'
import { globalData } from '@/settings/globalData'
import { readEvening } from './evening'
import { livedTurns, saveTopic, spiralOf } from './evenings'
import { emptyTopic, readTurn } from './turns'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

test('who changes one part of a topic leaves the others as somebody else has written them', async () => {
  signedIn()
  const categoryId = globalData.gameCID.monopolyRecords
  const { id } = (await newRecord('author', { categoryId, income: '#ff0000' })).data
  const play = async () => readEvening((await readRecord(id)).data.info)
  const known = { ...emptyTopic(), topic: '周末' }
  const { turn = 0 } = await saveTopic(await play(), known)
  // The turn's id makes this a change instead of a new turn, and `known` tells which parts were
  // edited.
  await saveTopic(await play(), { ...known, topic: '假期', description: '去海边' }, turn, known)
  const speakers = { ...known.speakers, 第三方: { name: '外婆', useAI: true } }
  // This writer still knows the old topic 周末 and changed only the speakers, so 假期 and the
  // description must outlast the save, in the turn as well as in the play's list.
  await saveTopic(await play(), { ...known, speakers }, turn, known)
  const stored = { topic: '假期', description: '去海边', speakers }
  expect(readTurn((await readRecord(turn)).data.info)).toMatchObject(stored)
  expect((await play()).turns).toEqual([{ id: String(turn), topic: '假期' }])
})

test('what is no ring in the spiral of an evening hides none of those that were lived', async () => {
  signedIn()
  const steps = [null, { title: '周末', children: [{}] }, { title: '假期' }]
  const { id } = (await newRecord('author', { content: JSON.stringify({ steps }) })).data
  // Ring 0 is null and ring 2 has no children, so only 1 counts; neither may make the reading fail
  // or shift the numbers.
  expect([...(await livedTurns(id))]).toEqual([1])
})

test('a ring follows the topic of its turn until somebody names it', async () => {
  signedIn()
  const categoryId = globalData.gameCID.monopolyRecords
  const { id } = (await newRecord('author', { categoryId, income: '#ff0000' })).data
  const play = async () => readEvening((await readRecord(id)).data.info)
  const topic = (text: string) => ({ ...emptyTopic(), topic: text })
  const { turn = 0 } = await saveTopic(await play(), topic('周末'))
  const spiral = await spiralOf(id)
  const rings = async () =>
    JSON.parse((await readRecord(spiral)).data.info.content).steps as { title: string }[]
  await saveTopic(await play(), topic('假期'), turn, topic('周末'))
  // The ring is renamed after saveTopic has already answered, so the test has to poll for it.
  await vi.waitFor(async () => expect((await rings())[0]!.title).toBe('1. 假期'))

  // A ring is renamed only while its title is empty, its bare number or the number with the former
  // topic. This title is none of these, so it must stay.
  const steps = (await rings()).with(0, { title: '每天散步' })
  await rewrite(spiral, { content: JSON.stringify({ steps }) })
  await saveTopic(await play(), topic('旅行'), turn, topic('假期'))
  await saveTopic(await play(), topic('谁去'))
  // The second ring was made as "2." and takes the topic of the new turn.
  await vi.waitFor(async () => expect((await rings())[1]!.title).toBe('2. 谁去'))
  expect((await rings())[0]!.title).toBe('每天散步')
})
