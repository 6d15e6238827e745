/*
 * Checks that `saveThirdTitle` leaves an ordinary record alone when given its id: title, descript
 * and tags read back just as they were made.
 */
import { expect, test, vi } from 'vitest'
import { readRecord } from '@/records/rewrite'
import { newRecord } from '@/records/newRecord'
import { signedIn } from '@/session/signedIn.fixture'
import { saveThirdTitle } from './energyTitle'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

test('a friend’s document that names a diary as its play changes nothing there', async () => {
  signedIn()
  const marks = { title: '日记', descript: '更新', tags: '心事' }
  const { id } = (await newRecord('author', marks)).data
  await saveThirdTitle('一起写', String(id))
  expect((await readRecord(id)).data.info).toMatchObject(marks)
})
