/*
 * Checks how the people who write in a document become known: others by reading the record again
 * when their cells come in, this person by joining. The records are small fakes that count reads
 * and writes, and the mocked user data notes each call with the result of its change.
 */
import { shallowRef } from 'vue'
import { expect, it, vi } from 'vitest'
import type { ExtJson } from '@/backend/operations'
import { store } from '@/session/store'
import { useParticipants } from './useParticipants'

const noted = vi.hoisted(() => [] as unknown[])
vi.mock('@/backend/userData', () => ({
  async updateJsonRecord(type: number, change: () => unknown, refId: number) {
    noted.push([type, refId, change()])
  },
}))

// This person's cells and a version 1 cell cause no look. Five polls of the same cell look three
// times; version 3 starts again, and the fifth look brings the name, which ends it.
it('a friend who writes for the first time is looked up, until the name is there', async () => {
  store.uid = '7'
  const extJson = shallowRef<ExtJson>({})
  let looks = 0
  const record = {
    extJson,
    saveExt: () => Promise.resolve(true),
    async renewExt() {
      // A moved column brings no name, a text does, a moment later.
      if (++looks === 5) extJson.value = { userList: [{ id: '8', name: '阿哲', pic: '' }] }
    },
  }
  const { people, meet } = useParticipants(record, () => undefined)
  const cell = (uidLast: number, version = 2) => ({ k: '1', content: '', version, uidLast })
  meet([cell(7), cell(9, 1)])
  expect(looks).toBe(0)
  for (let poll = 0; poll < 5; poll++) meet([cell(7), cell(8)])
  expect(looks).toBe(3)
  for (let poll = 0; poll < 5; poll++) meet([cell(7), cell(8, 3)])
  expect(looks).toBe(5)
  expect(people.value.map(({ name }) => name)).toEqual(['阿哲'])
})

it('who writes joins each document that the page shows, once', async () => {
  store.uid = '7'
  const extJson = shallowRef<ExtJson>({})
  let writes = 0
  const record = {
    extJson,
    // Waits before it applies the change, so two joins at once are both under way before either
    // has stored anything.
    async saveExt(change: (stored: ExtJson) => ExtJson | undefined) {
      await Promise.resolve()
      const changed = change(extJson.value)
      if (changed) writes++
      extJson.value = { ...extJson.value, ...changed }
      return true
    },
    async renewExt() {},
  }
  let article = { id: 1, categoryId: 102500 }
  const { people, join } = useParticipants(record, () => article)
  await Promise.all([join(), join()])
  await join()
  expect(writes).toBe(1)
  // The getter reads this variable anew, so the same page now shows document 2, whose list of
  // people is empty.
  article = { id: 2, categoryId: 102500 }
  extJson.value = {}
  await join()
  expect(people.value.map(({ id }) => id)).toEqual(['7'])
  // Three joins for document 1 leave one note, and document 2 gets its own.
  expect(noted).toEqual([
    [102500, 1, {}],
    [102500, 2, {}],
  ])
})
