/*
 * Keeps the user's group names in step with their stored settings: names starts from the session's
 * user, follows it when it changes, and can be read afresh with load.
 */
import { ref, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { userDetail } from '@/backend/operations'
import { updateUserExt } from '@/backend/userData'
import { store } from '@/session/store'
import { readCrowdLabels, writeCrowdLabels } from './people'

const KEY = 'renqunLabels'

/** The groups that this user sorts people by. */
export function useCrowdLabels() {
  const atSignIn = () => store.user.username.ext?.[KEY]
  const names = ref(readCrowdLabels(atSignIn()))
  watch(atSignIn, (stored) => (names.value = readCrowdLabels(stored)))

  async function load() {
    const user = await answered(userDetail(store.token))
    if (isOk(user)) names.value = readCrowdLabels(user.data.ext?.[KEY])
  }

  /** True when it was saved. */
  async function change(edit: (names: string[]) => string[]): Promise<boolean> {
    let next = names.value
    const answer = await answered(
      updateUserExt((ext) => {
        // The edit starts from the labels in the settings handed in here, not from names; next
        // carries the result out, and names takes it only once the save is accepted.
        next = edit(readCrowdLabels(ext[KEY]))
        ext[KEY] = writeCrowdLabels(next)
      }),
    )
    if (isOk(answer)) names.value = next
    else showRefusal(answer)
    return isOk(answer)
  }

  return { names, load, change }
}
