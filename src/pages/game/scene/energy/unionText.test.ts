/*
 * Runs unionText against the signed-in fixture with stored chains and two structures that differ
 * only in their owner. The first expectation shows that there is text to find, so the empty
 * answers after it come from the refusals.
 */
import { expect, test, vi } from 'vitest'
import { newRecord } from '@/records/newRecord'
import { signedIn } from '@/session/signedIn.fixture'
import { globalData } from '@/settings/globalData'
import { unionText } from './unionText'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

test('private chains are brought together in one’s own structure, and in no other', async () => {
  const server = signedIn()
  const { energyChainRecords, subRecords } = globalData.gameCID
  const chain = (title: string) =>
    newRecord('author', { title, categoryId: subRecords, content: `[]${' '.repeat(100)}` })
  const [first, union, other] = await Promise.all(['心里话', '合一', '别的'].map(chain))
  // The union stands last because unionText leaves out the last step. Both steps are called 步, so
  // 心里话 can only come from the chain's own record.
  const items = [first!, union!].map(({ data: { id } }) => ({ title: '步', id }))
  const play = { title: '戏', categoryId: energyChainRecords, content: JSON.stringify({ items }) }
  const own = await newRecord('author', play)
  const theirs = await newRecord('everybody', play, server.person().token)

  expect(await unionText(own.data.id, union!.data.id)).toContain('心里话')
  expect(await unionText(own.data.id, other!.data.id)).toBe('')
  expect(await unionText(theirs.data.id, union!.data.id)).toBe('')
})
