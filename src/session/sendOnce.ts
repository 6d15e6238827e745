import { answered, isSignedOut, isUndecided, type ApiResponse } from '@/backend/answers'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { shortHash, unsentKey, uuid } from '@/text/ids'
import { store } from './store'

/** Names under way: another form like it is a second one, not another try. */
const underWay = new Set<string>()

const keep = (place: string, names: string[]) =>
  names.length ? setStorage(place, names) : removeStorage(place)

/**
 * Sends something under a name that stays on the phone until somebody has answered. Whoever sends the same
 * from the same place again means the one whose answer was lost. `place` says what it is, word for word.
 */
export async function sendAsOne<T>(
  place: string,
  send: (name: string) => Promise<ApiResponse<T>>,
): Promise<ApiResponse<T>> {
  const kept = () => getStorage<string[]>(place) || []
  const name = kept().find((one) => !underWay.has(one)) ?? uuid(16)
  const others = () => kept().filter((one) => one !== name)
  underWay.add(name)
  keep(place, [...others(), name])
  const answer = await answered(send(name))
  underWay.delete(name)
  // Who was signed out meanwhile may have been heard with an earlier try.
  if (!isUndecided(answer) && !isSignedOut(answer)) keep(place, others())
  return answer
}

/** The same for what somebody wrote: however often it is sent, it stands there once. */
export const sendOnce = <T>(
  purpose: string,
  form: object,
  send: (once: string) => Promise<ApiResponse<T>>,
) => sendAsOne(unsentKey(store.uid, 'once', purpose, shortHash(JSON.stringify(form))), send)
