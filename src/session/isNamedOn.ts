import type { Id } from '@/backend/operations'
import { readPageText } from '@/backend/pageText'
import { store } from './store'

/** Whether this person is among those whose ids editors keep under a key; not, when nobody can say. */
export async function isNamedOn(key: Id): Promise<boolean> {
  const ids = store.token ? await readPageText(key).catch(() => '') : ''
  return ids.split(/\D+/).includes(store.uid)
}
