import { describe, expect, it, vi } from 'vitest'
import { adTarget, pickAd } from './advertisement'
import { isSpecial, toolOf } from './homeGrid'
import { hasNewMessage } from './newMessages'

const DAY = 86_400_000

describe('the advertisement', () => {
  const shown = (days: string, ago: number) => [{ id: 1, stamp: 100 * DAY - ago, days }]

  it.each([
    ['1', 0, false],
    ['3', 2 * DAY - 1, true],
    ['3', 2 * DAY, false],
    ['', 90 * DAY, true],
  ])('with %s days, %d ms after its first showing', (days, ago, isPicked) => {
    const ad = pickAd([{ id: 1 }], shown(days, ago), 100 * DAY, () => 0.99)
    expect(!!ad).toBe(isPicked)
  })

  it.each([
    ['/files/a.png', { picture: '/files/a.png' }],
    [
      'https://own/pages/help/detail?id%3D1＆cateId%3D0',
      { address: '/pages/help/detail?id=1&cateId=0' },
    ],
    ['https://elsewhere/x', { address: 'https://elsewhere/x' }],
  ])('leads from %s', (income, target) => {
    expect(adTarget(income, 'https://own')).toEqual(target)
  })
})

it('keeps a tile as a tool, a page as a link; special tiles not at all', () => {
  const item = { title: '日程', type: 'page', modeId: 7, path: '/pages/a/b' }
  expect(toolOf(item)).toEqual({
    title: '日程',
    type: 'link',
    subMain: '',
    modeId: '7',
    cateId: '',
    key: '',
    link: '/pages/a/b',
  })
  expect([item, { title: '日程' }, { title: '全工具', modeId: 7 }].map(isSpecial)).toEqual([
    false,
    true,
    true,
  ])
})

describe('new messages', () => {
  const ok = <T>(result: T[]) => ({ code: 0, msg: '', data: { result, totalRow: 1, totalPage: 1 } })
  const message = (uidReceive: number, dateAdd: string) => ({ id: 1, txt: '', uidReceive, dateAdd })
  const lastLook = new Date(2026, 4, 1, 12).getTime()

  it('ends at the first newer one and lets friends without an exchange go', async () => {
    const exchanges: Record<string, ReturnType<typeof message>[] | undefined> = {
      1: [],
      2: undefined,
      3: [message(3, '2026-05-02 08:00:00'), message(9, '2026-05-01 11:59:59')],
      4: [message(9, '2026-05-01 12:00:01')],
      5: [],
    }
    const deleteFriend = vi.fn(() => Promise.resolve())
    const look = (friends: number[]) =>
      hasNewMessage('9', lastLook, {
        friends: () => Promise.resolve(ok(friends.map((uids) => ({ uids })))),
        exchange: (uid) => {
          const list = exchanges[uid]
          return Promise.resolve(list ? ok(list) : { ...ok([]), code: 500 })
        },
        deleteFriend,
      })
    expect(await look([1, 2, 3, 4, 5])).toBe(true)
    expect(deleteFriend.mock.calls).toEqual([[1]])
    expect(await look([2, 3])).toBe(false)
  })
})
