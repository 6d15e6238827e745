/*
 * Counts people by fetching each list as one page of up to 10000 and taking its length. A refresh
 * reads both lists and the purse together, and it also runs when the network comes back for a
 * signed-in user.
 */
import { reactive, watch } from 'vue'
import { rowsOf } from '@/backend/answers'
import { userAttentionMeList, userMyAttentionList } from '@/backend/operations'
import { network } from '@/platform/system'
import { readPurse } from '@/session/purse'
import { store } from '@/session/store'

const lists = { follows: userMyAttentionList, followers: userAttentionMeList }
type Name = keyof typeof lists

/** How many people the user follows, and followers; what nobody answered stays as it was. */
export function useCounters() {
  const counters = reactive<Record<Name, number | string>>({ follows: '--', followers: '--' })

  async function read(name: Name) {
    const people = await rowsOf(lists[name]({ token: store.token, page: 1, pageSize: 10000 }))
    counters[name] = people.length
  }

  // Each read settles by itself: one that is rejected leaves its counter alone and doesn't stop
  // the others.
  const refresh = () => Promise.allSettled([read('follows'), read('followers'), readPurse()])

  watch(network, (isOnline) => isOnline && store.token && void refresh())

  return { counters, refresh }
}
