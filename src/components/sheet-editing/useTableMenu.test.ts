/*
 * Switches a table between its kinds through the menu entries and checks what the store holds
 * afterwards. One or two users open the same fake document, whose clock the tests move by hand. So
 * a switch is started, time is passed, and only then is its promise awaited.
 */
import { expect, it, vi } from 'vitest'
import { confirmed } from '@/platform/dialogs'
import { allCells } from '@/sheets/core/cells'
import { bodyKey, fakeDocument, grid } from '@/sheets/store/fakeDocument.fixture'
import { useTableMenu } from './useTableMenu'

// Questions are answered with no, so a switch that has to ask must leave the kind alone.
vi.mock('@/platform/dialogs', async (original) => ({
  ...(await original<object>()),
  confirmed: vi.fn(async () => false),
}))

const template = { row: ['角', 'A', 'B'], col: ['1', '2', '总结'], color: '#eee' }

it.each([
  { theirs: '<p>刚补充的</p>', kind: 'shuang' },
  // A copy would hold the "*" that stands for it.
  { theirs: '<p><s data-author="8">*</s></p>', kind: 'dan' },
])('another layout loses nothing of what others wrote ($kind)', async ({ theirs, kind }) => {
  const { clock, open } = await fakeDocument(template)
  const [store, other] = [await open('7'), await open('8')]
  const shown = grid(store)
  const reader = { uid: '7', owner: '7' }
  const menu = useTableMenu(
    { sheet: () => shown, store: () => store, reader: () => reader },
    () => '#eee',
    () => false,
  )
  // The menu keeps the grid taken before this edit, so the switch has to refresh the store and
  // look the sheet up again.
  other.edit(bodyKey(other, 1, 1), { html: theirs })
  await clock.pass(2000)
  const double = menu.kindMenu().children!.find(({ label }) => label.includes('双层表'))!
  const switching = double.handler!()
  await clock.pass(3000)
  await switching
  expect(grid(store).kind).toBe(kind)
  // Either way the text survives: copied into the new table, or left in the one that refused to
  // change.
  expect(allCells(grid(store)).map(({ html }) => html)).toContain(theirs)
})

it('asks before a name that somebody gave goes with its layer', async () => {
  const { clock, open } = await fakeDocument(template)
  const store = await open('7')
  const editor = {
    sheet: () => grid(store),
    store: () => store,
    reader: () => ({ uid: '7', owner: '7' }),
  }
  const menu = useTableMenu(
    editor,
    () => '#eee',
    () => false,
  )
  const change = async (name: string) => {
    const entry = menu.kindMenu().children!.find(({ label }) => label.includes(name))!
    const switching = entry.handler!()
    await clock.pass(3000)
    await switching
    return grid(store).kind
  }
  expect([await change('双层表'), await change('单层单列')]).toEqual(['shuang', 'dan'])
  await change('双层表')
  // Names that match ownNames go without a question; this one doesn't match, and 'dan' has no
  // place for it.
  store.edit(grid(store).layers[0]!.head!.key, { html: '<p>家里的事</p>' })
  expect(await change('单层单列')).toBe('shuang')
  expect(vi.mocked(confirmed).mock.calls).toMatchObject([
    [{ content: '切换后“家里的事”没有地方放，会被删除。确定要切换吗？' }],
  ])
})
