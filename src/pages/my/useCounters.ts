import { reactive } from 'vue'
import { isOk } from '@/backend/answers'
import { userAttentionMeList, userMyAttentionList } from '@/backend/operations'
import { readPurse } from '@/session/purse'
import { store } from '@/session/store'

/** People followed and followers of the user; a refused answer leaves its number as it was. */
export function useCounters() {
  const counters = reactive({ follows: 0, followers: 0 })

  async function refresh() {
    const form = { token: store.token, page: 1, pageSize: 10000 }
    const [followers, follows] = await Promise.all([
      userAttentionMeList(form),
      userMyAttentionList(form),
      readPurse(),
    ])
    if (isOk(followers)) counters.followers = followers.data.result.length
    if (isOk(follows)) counters.follows = follows.data.result.length
  }

  return { counters, refresh: () => refresh().catch(() => {}) }
}
