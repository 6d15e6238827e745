/*
 * Adds the tokens of an answer to the person's usage record, then settles the points that came
 * due, from the free allowance or from the purse. The record goes first: if it can't be written,
 * nothing is charged.
 */
import { isOk } from '@/backend/answers'
import { userAmount } from '@/backend/operations'
import { hostedAdjustUserScore } from '@/backend/second'
import { setJsonObjectX, updateJsonRecord } from '@/backend/userData'
import { toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import { ownTenant, projectEdition } from '@/settings/settings'
import { addTokens, FREE_SPENT, freeSpent, monthOf, USAGE } from '@/shop/core/answerUsage'
import { serviceTime } from '@/text/dates'

/**
 * Counts what an outside service used, and charges full points. The app's own back end books its answers itself,
 * and takes no such records from phones.
 */
export async function bookAnswer(tokens: number, remark: string): Promise<void> {
  const { token, uid } = store
  const now = serviceTime()
  let due = { points: 0, paidBy: 'purse' }
  const written = await updateJsonRecord<Parameters<typeof addTokens>[0]>(
    USAGE,
    (usage) => {
      const added = addTokens(usage, tokens, monthOf(now), ownTenant === projectEdition)
      // Carries the sum out of the callback, which itself has to return the record.
      due = added
      return added.usage
    },
    uid,
  )
  const { points, paidBy } = due
  if (!isOk(written) || !points) return
  if (paidBy === 'allowance') {
    // The title before the id may hold underscores itself: `a_b_12` gives 12, while `a_0` gives
    // undefined.
    const thinkId = Number(remark.split('_').at(-1)) || undefined
    await setJsonObjectX(token, FREE_SPENT, freeSpent(points, remark, now), undefined, thinkId)
    return
  }
  const purse = await userAmount(token)
  if (!isOk(purse)) return
  // With 3 points due and 2 in the purse nothing is taken, not even the 2.
  if (purse.data.score < points) return void toast('积分余额不足', { duration: 3000 })
  await hostedAdjustUserScore({ uid, score: -points, remark, subDomain: ownTenant })
}
