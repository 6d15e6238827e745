/*
 * Checks that the key can be read back from whatever a friend is sent, and that the deadline names
 * its zone outside China's time.
 */
import { expect, it, vi } from 'vitest'
import { invitationLink, keyIn, linkMessage, tipsOf } from './invitation'

it('finds the key in all that a friend can be sent', () => {
  const url = invitationLink('4ce69f67', '100%甜公司')
  const message = linkMessage('小满 邀请您加入到【100%甜公司】公司', '2027/01/03 07:26:00', url)
  for (const sent of ['4ce69f67', url, message]) expect(keyIn(sent)).toBe('4ce69f67')
})

it('tells friends elsewhere whose clock the end is meant by', () => {
  const end = '2027/01/03 07:26:00'
  expect(tipsOf(end)).toBe(`邀请有效期截止时间：${end}`)
  // Berlin has no summer time in January, hence GMT+1.
  vi.stubEnv('TZ', 'Europe/Berlin')
  expect(tipsOf(end)).toBe(`邀请有效期截止时间：${end}（GMT+1）`)
  vi.unstubAllEnvs()
})
