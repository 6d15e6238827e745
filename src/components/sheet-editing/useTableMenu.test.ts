import { expect, it } from 'vitest'
import { allCells } from '@/sheets/core/cells'
import { bodyKey, fakeDocument, grid } from '@/sheets/store/fakeDocument.fixture'
import { useTableMenu } from './useTableMenu'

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
  other.edit(bodyKey(other, 1, 1), { html: theirs })
  await clock.pass(2000)
  const double = menu.kindMenu().children!.find(({ label }) => label.includes('双层表'))!
  const switching = double.handler!()
  await clock.pass(3000)
  await switching
  expect(grid(store).kind).toBe(kind)
  expect(allCells(grid(store)).map(({ html }) => html)).toContain(theirs)
})
