import { expect, it, vi } from 'vitest'
import { openPage, openTarget } from '@/platform/pages'
import { searches } from './searches'

const course = { id: 7, title: '课程', audio: 'zuhe,5,6,0' }
const text = { id: 8, title: '短文', audio: '' }

vi.mock('@/backend/tenants', () => ({
  tenantArticles: async () => ({ code: 0, data: { result: [course, text] } }),
}))
vi.mock('@/platform/pages', async (load) => ({
  ...(await load<object>()),
  openPage: vi.fn(),
  openTarget: vi.fn(() => true),
}))

it('opens a course of the library as a course, and a text to read', async () => {
  const found = await searches.素养('any', {})
  for (const { open } of found) await open()
  expect(openTarget).toHaveBeenCalledExactlyOnceWith(
    '/pages/think/zuhe?id=7&cateId=5&pid=6&from=edu',
  )
  expect(openPage).toHaveBeenCalledExactlyOnceWith('pages/help/detail', { id: 8, cateId: 106691 })
})
