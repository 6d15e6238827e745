/*
 * Checks when a play's linked document is reused, made or refused, and which plays may be loaded
 * and written at all. The tests make a record, load it as a play and then ask for the document or
 * save; some change the record behind the play's back with a direct call, as another phone would.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { newRecord } from '@/records/newRecord'
import { signedIn } from '@/session/signedIn.fixture'
import { globalData } from '@/settings/globalData'
import { linkedDocument } from './linkedDocument'
import { usePlay } from './playRecord'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

let server: ReturnType<typeof signedIn>
// Set up anew before each test, so that no records or token are carried over from the one before.
beforeEach(() => void (server = signedIn()))

const categoryId = globalData.gameCID.gameRecords
const link = { field: 'tags', modeId: 1, title: '我希望' } as const

test('a document that another phone made for a play meanwhile stays the one', async () => {
  const { id } = (await newRecord('author', { title: '戏', tags: '0', categoryId })).data
  const play = usePlay(id)
  await play.load()
  // This goes past the play, whose info still says "0", so the id can't come from what was loaded.
  await server.call('/10001/cms/news/put', { id, token: server.token, tags: '777' })
  expect(await linkedDocument(play, link)).toBe(777)
  expect(play.info?.tags).toBe('777')
})

// Both calls start while tags is still "0", so neither can return early with a known id.
test('a document is made once, however often it is asked for at the same time', async () => {
  const { id } = (await newRecord('author', { title: '戏', tags: '0', categoryId })).data
  const play = usePlay(id)
  await play.load()
  const [first, second] = await Promise.all([
    linkedDocument(play, link),
    linkedDocument(play, link),
  ])
  expect(first).toBeGreaterThan(0)
  expect(second).toBe(first)
})

test('in place of a document that was deleted comes a new one, once', async () => {
  const { id } = (await newRecord('author', { title: '戏', tags: '0', categoryId })).data
  const play = usePlay(id)
  await play.load()
  const gone = await linkedDocument(play, link)
  // The deleted id counts as none, although the play still names it, and that lets a new document
  // be made.
  const again = await linkedDocument(play, link, gone)
  expect(again).toBeGreaterThan(gone)
  // The field now holds another id than the deleted one, so asking again with the old id makes
  // nothing.
  expect(await linkedDocument(play, link, gone)).toBe(again)
})

test('a link that names a diary opens no play, which would write over it', async () => {
  const { id } = (await newRecord('author', { title: '日记', content: '只写给自己' })).data
  const play = usePlay(id)
  expect(await play.load()).toBe(false)
  expect(await play.change(() => ({ content: '' }))).toBe(false)
})

test('a link that shows a play, or one’s own step in somebody else’s play, writes nothing there', async () => {
  const { monopolyRecords, subRecords } = globalData.gameCID
  const show = async (place: number, isMine: boolean) => {
    const { id } = (await newRecord('author', { title: '戏', categoryId: place })).data
    const play = usePlay(id, { of: { id: 1, isMine } })
    return [await play.load(), play.isMine]
  }
  // Each pair is whether the play loaded and whether it counts as the visitor's own; being the
  // owner of the surrounding play doesn't help a record from this category.
  expect(await show(monopolyRecords, true)).toEqual([false, false])
  expect(await show(subRecords, true)).toEqual([true, true])
  expect(await show(subRecords, false)).toEqual([true, false])
})

test.each([
  ['audio', 'energy,300501,122322,0'],
  ['tags', '高兴'],
  ['video', '/files/card.png'],
] as const)(
  'a link that shows a play as part of another game takes nothing from its %s',
  async (field, text) => {
    const play = usePlay(
      (await newRecord('author', { title: '链', [field]: text, categoryId })).data.id,
    )
    await play.load()
    // The field holds no plain number, yet something is left of it without blanks and zeros, so 0
    // comes back before anything is made.
    expect(await linkedDocument(play, { ...link, field })).toBe(0)
    expect(play.info?.[field]).toBe(text)
  },
)

test('a play that another phone has begun keeps its steps', async () => {
  const { id } = (await newRecord('author', { title: '戏', categoryId })).data
  const play = usePlay(id)
  await play.load()
  const content = '[{"title":"一","id":777}]'
  await server.call('/10001/cms/news/put', { id, token: server.token, content })
  // This phone saves its older steps, with id 0. The content with 777 must win, while status2,
  // which the other phone didn't touch, is still taken.
  await play.save({ content: '[{"title":"一","id":0}]', status2: 1 })
  await play.load()
  expect(play.info).toMatchObject({ content, status2: 1 })
})
