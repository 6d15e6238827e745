import { isOk, type ApiResponse } from '@/backend/answers'
import type { DirectMessage, Friend, Id, Page } from '@/backend/operations'
import { parseTime } from '@/text/dates'

interface Messages {
  friends: () => Promise<ApiResponse<Page<Friend>>>
  exchange: (uid: Id) => Promise<ApiResponse<Page<DirectMessage>>>
  deleteFriend: (uid: Id) => Promise<unknown>
}

/** Before anybody looked at the list of messages, those since then count as new. */
const BEGINNING = 1648091002000

/**
 * Whether somebody wrote to the user since they last looked at their messages. Friends without any
 * exchange are let go on the way; an exchange that can't be read says nothing.
 */
export async function hasNewMessage(
  uid: string,
  lastLook: unknown,
  { friends, exchange, deleteFriend }: Messages,
): Promise<boolean> {
  const since = Number.parseInt(String(lastLook), 10) || BEGINNING
  const list = await friends()
  if (!isOk(list)) return false
  for (const { uids } of list.data.result) {
    const answer = await exchange(uids)
    if (!isOk(answer)) continue
    const { result } = answer.data
    const isNew = ({ uidReceive, dateAdd }: DirectMessage) =>
      String(uidReceive) === uid && parseTime(dateAdd).getTime() > since
    if (result.some(isNew)) return true
    if (!result.length) await deleteFriend(uids)
  }
  return false
}
