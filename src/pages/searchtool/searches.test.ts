/*
 * Runs the library search against made-up answers and checks which opener each sort of row ends
 * in. The platform's two openers are replaced by spies, while the choice between them is the real
 * code.
 */
import { expect, it, vi } from 'vitest'
import { openPage, openTarget } from '@/platform/pages'
import { searches } from './searches'

const course = { id: 7, title: '课程', audio: 'zuhe,5,6,0' }
const list = { id: 9, title: '短文集', audio: '', keywords: 'list', categoryId: 4 }
const text = { id: 8, title: '短文', audio: '' }

vi.mock('@/backend/tenants', () => ({
  tenantCategory: async () => ({ code: 0, data: { info: { id: 4, name: '短文集', remark: '' } } }),
  tenantArticles: async () => ({ code: 0, data: { result: [course, list, text] } }),
}))
vi.mock('@/platform/pages', async (load) => ({
  ...(await load<object>()),
  openPage: vi.fn(),
  openTarget: vi.fn(() => true),
}))

it('opens courses, lists and texts of the library each on their own page', async () => {
  const found = await searches.素养('any', {})
  // Opening the rows one after the other keeps the recorded calls in the order of the rows.
  for (const { open } of found) await open()
  expect(vi.mocked(openTarget).mock.calls).toEqual([
    ['/pages/think/zuhe?id=7&cateId=5&pid=6&from=edu'],
    [expect.stringContaining('/pages/kaiwei/detail?')],
  ])
  // The text has neither audio nor the keyword list, so it alone goes through openPage.
  expect(openPage).toHaveBeenCalledExactlyOnceWith('pages/help/detail', { id: 8, cateId: 106691 })
})
