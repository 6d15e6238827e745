import { shallowRef } from 'vue'
import { expect, it } from 'vitest'
import type { ExtJson } from '@/backend/operations'
import { store } from '@/session/store'
import { useParticipants } from './useParticipants'

it('who writes joins each document that the page shows, once', async () => {
  store.uid = '7'
  const extJson = shallowRef<ExtJson>({})
  let writes = 0
  const { people, join } = useParticipants({
    extJson,
    async saveExt(change) {
      await Promise.resolve()
      const changed = change(extJson.value)
      if (changed) writes++
      extJson.value = { ...extJson.value, ...changed }
      return true
    },
  })
  await Promise.all([join(), join()])
  await join()
  expect(writes).toBe(1)
  extJson.value = {} // another document
  await join()
  expect(people.value.map(({ id }) => id)).toEqual(['7'])
})
