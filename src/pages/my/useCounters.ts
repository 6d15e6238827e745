import { reactive } from 'vue'
import { isOk } from '@/backend/answers'
import { userAmount, userAttentionMeList, userMyAttentionList } from '@/backend/operations'
import { store } from '@/session/store'

/** Points, people followed and followers of the user; a refused answer leaves its number as it was. */
export function useCounters() {
  const counters = reactive({ score: 0, follows: 0, followers: 0 })

  async function refresh() {
    const form = { token: store.token, page: 1, pageSize: 10000 }
    const [followers, follows, amount] = await Promise.all([
      userAttentionMeList(form),
      userMyAttentionList(form),
      userAmount(store.token),
    ])
    if (isOk(followers)) counters.followers = followers.data.result.length
    if (isOk(follows)) counters.follows = follows.data.result.length
    if (isOk(amount)) counters.score = amount.data.score
  }

  return { counters, refresh: () => refresh().catch(() => {}) }
}
