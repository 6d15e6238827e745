/*
 * Runs the square's search against the test server in place of the network. One test creates
 * records and looks for them as their author; the other cuts the line and expects an error instead
 * of an empty list.
 */
import { expect, test, vi } from 'vitest'
import { cmsArticleCreateV2 } from '@/backend/operations'
import { setStoreValue } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { testTown } from '../../../server/testing'
import { searchSquare } from './search'

const town = testTown()
// Requests go straight to the server's app, without a port.
vi.stubGlobal('fetch', (url: string, init: RequestInit) => town.app.request(url, init))

test('of one’s own records a search finds what has a page: plays too, drafts of films not', async () => {
  const { token, uid } = town.author
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  const make = (categoryId: number, title: string, more = {}) =>
    cmsArticleCreateV2({ token, categoryId, title, content: ' ', isDraft: true, ...more })
  await make(globalData.itemcate, '搬家的清单', { audio: 'zuhe,151706,106532,0' })
  await make(globalData.itemcate, '搬家的视频', { content: 'video' })
  await make(globalData.gameCID.energyChainRecords, '搬家这个月', { income: 'radar' })

  const found = await searchSquare('搬家', { from: 'my' })
  // Compared as sets, since the order of the records isn't what is tested. The draft with the
  // content video must be missing.
  expect(new Set(found.map(({ title }) => title))).toEqual(new Set(['搬家的清单', '搬家这个月']))
})

test('a search that nobody answers hasn’t found nothing', async () => {
  const fetchTown = fetch
  vi.stubGlobal('fetch', () => Promise.reject(new Error('no line')))
  // Tab 1 leads to the works and tab 3 to shops and goods, so both ways of failing are covered.
  for (const current of ['1', '3']) {
    await expect(searchSquare('手账', { from: 'gc', current })).rejects.toThrow('网络不通')
  }
  vi.stubGlobal('fetch', fetchTown)
})
