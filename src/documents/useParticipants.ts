import { computed, type ShallowRef } from 'vue'
import { answered } from '@/backend/answers'
import type { Article, CellField, ExtJson } from '@/backend/operations'
import { updateJsonRecord } from '@/backend/userData'
import { store } from '@/session/store'
import type { useRecord } from './useRecord'

export interface Participant {
  id: string
  name: string
  pic: string
}

const peopleOf = (extJson: ExtJson): Participant[] =>
  Array.isArray(extJson.userList)
    ? (extJson.userList as Participant[]).filter((one) => one?.id)
    : []

/** A name is stored a moment after its owner's first text, so one look may be too early. */
const LOOKS = 3

const isIn = (people: Participant[], id: string) => people.some((one) => String(one.id) === id)

/** Who has written in the document. Somebody joins with the first text that is accepted. */
export function useParticipants(
  {
    extJson,
    saveExt,
    renewExt,
  }: Pick<ReturnType<typeof useRecord>, 'saveExt' | 'renewExt'> & {
    extJson: Readonly<ShallowRef<ExtJson>>
  },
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

  const looks = new Map<string, number>()

  /** Cells that others wrote came in: whoever is new among their writers is looked up. */
  function meet(written: readonly CellField[]) {
    const due = written
      .filter(({ version, uidLast }) => {
        const id = String(uidLast)
        return version > 1 && id !== store.uid && !isIn(peopleOf(extJson.value), id)
      })
      // Who only moved columns so far has no name here: the next thing they write is looked up again.
      .map(({ uidLast, k, version }) => `${uidLast} ${k} ${version}`)
      .filter((change) => (looks.get(change) ?? 0) < LOOKS)
    for (const change of due) looks.set(change, (looks.get(change) ?? 0) + 1)
    if (due.length) void renewExt('userList')
  }

  return { people: computed(() => peopleOf(extJson.value)), join, meet }
}
