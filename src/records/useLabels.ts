import { shallowRef, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { userDetail } from '@/backend/operations'
import { updateUserExt } from '@/backend/userData'
import { store } from '@/session/store'
import { readLabels, type LabelChange } from './labels'

/** The labels of one list of records, kept under `key` in the settings of the user's account. */
export function useLabels(key: string) {
  // What was read at sign-in shows at once; without a network that comes later.
  const atSignIn = () => store.user.username.ext?.[key]
  const labels = shallowRef(readLabels(atSignIn()))
  watch(atSignIn, (stored) => (labels.value = readLabels(stored)))

  async function load() {
    const { token } = store
    if (!token) {
      labels.value = readLabels(undefined)
      return
    }
    const user = await answered(userDetail(token))
    if (isOk(user) && token === store.token) labels.value = readLabels(user.data.ext?.[key])
  }

  /** Applies a change to what is stored now; true when it was saved. */
  async function change(apply: LabelChange): Promise<boolean> {
    let next = labels.value
    const answer = await answered(
      updateUserExt((ext) => {
        next = apply(readLabels(ext[key]))
        ext[key] = next
      }),
    )
    if (isOk(answer)) labels.value = next
    else showRefusal(answer)
    return isOk(answer)
  }

  return { labels, load, change }
}
