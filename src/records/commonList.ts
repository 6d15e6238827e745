import { shallowRef } from 'vue'
import { asAnswer, isOk, type ApiResponse } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { setStoreValue, store } from '@/session/store'
import { delMyFavorite, getMyFavorite } from './favourites'

/** The person's short list of documents in daily use, as lists of records need it. */
export function useCommonList() {
  const ids = shallowRef<ReadonlySet<string>>(new Set())

  async function load() {
    const favourites = await asAnswer(getMyFavorite(store.token))
    if (isOk(favourites)) ids.value = new Set(favourites.data?.map(({ id }) => String(id)))
  }

  return {
    load,
    has: ({ id }: { id: Id }) => ids.value.has(String(id)),
    /** Undefined when it was gone already. */
    async remove({ id }: { id: Id }): Promise<ApiResponse | undefined> {
      const answer = await delMyFavorite(store.token, id)
      if (answer && answer.code !== 0) return answer
      ids.value = new Set([...ids.value].filter((one) => one !== String(id)))
      setStoreValue('favChange', true)
      return answer
    },
  }
}

export type CommonList = ReturnType<typeof useCommonList>
