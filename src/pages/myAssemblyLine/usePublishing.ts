import { computed, shallowRef } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { cmsCategories, type Category } from '@/backend/operations'
import { readPageText } from '@/backend/pageText'
import { store } from '@/session/store'
import { endingIds } from '@/text/endingIds'
import { placeName, publishTree, type Place } from './publishing'

/** A square with a page of its own is for those whom that page names. */
async function mayPublish({ key }: Place): Promise<boolean> {
  if (!(Number(key) > 0)) return true
  const text = await readPageText(Number(key)).catch(() => '')
  return endingIds(text).includes(store.uid)
}

/** Where the user may publish assembly lines, and where a published one stands. */
export function usePublishing() {
  const categories = shallowRef<Category[]>([])
  const squares = shallowRef<Place[]>([])

  async function load() {
    const answer = await answered(cmsCategories())
    if (!isOk(answer)) return
    categories.value = answer.data
    const all = publishTree(answer.data)
    const allowed = await Promise.all(all.map(mayPublish))
    squares.value = all.filter((_, at) => allowed[at])
  }

  const names = computed(() => {
    const known = new Map<number, string>()
    return (id: number) => {
      const name = known.get(id) ?? placeName(categories.value, id)
      known.set(id, name)
      return name
    }
  })

  return { squares, load, nameOf: (id: number) => names.value(id) }
}
