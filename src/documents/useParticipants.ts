import { computed, type ShallowRef } from 'vue'
import { answered } from '@/backend/answers'
import type { Article, ExtJson } from '@/backend/operations'
import { updateJsonRecord } from '@/backend/userData'
import { store } from '@/session/store'
import type { useRecord } from './useRecord'

export interface Participant {
  id: string
  name: string
  pic: string
}

const peopleOf = (extJson: ExtJson): Participant[] =>
  Array.isArray(extJson.userList) ? (extJson.userList as Participant[]) : []

const isIn = (people: Participant[], id: string) => people.some((one) => String(one.id) === id)

/** Who has written in the document. Somebody joins with the first text that is accepted. */
export function useParticipants(
  {
    extJson,
    saveExt,
  }: Pick<ReturnType<typeof useRecord>, 'saveExt'> & { extJson: Readonly<ShallowRef<ExtJson>> },
  document: () => Pick<Article, 'id' | 'categoryId'> | undefined,
) {
  let isJoining = false
  let noted = 0

  /** The person's own store lists what they write in, with the day of the last visit. */
  function note() {
    const { id, categoryId } = document() ?? {}
    if (!id || !categoryId || noted === id) return
    noted = id
    void answered(updateJsonRecord(categoryId, () => ({}), id))
  }

  async function join() {
    note()
    const { nick: name, avatarUrl: pic } = store.user.username.base
    const id = store.uid
    if (isJoining || isIn(peopleOf(extJson.value), id)) return
    isJoining = true
    await saveExt((stored) => {
      const people = peopleOf(stored)
      return isIn(people, id) ? undefined : { userList: [...people, { id, name, pic }] }
    })
    isJoining = false
  }

  return { people: computed(() => peopleOf(extJson.value)), join }
}
