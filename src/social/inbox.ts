import { answered, isNone, isOk, isUndecided, Refusal, rowsOf } from '@/backend/answers'
import {
  deleteFriend,
  friendList,
  userImList,
  type DirectMessage,
  type Friend,
} from '@/backend/operations'
import { store } from '@/session/store'
import { parseTime } from '@/text/dates'

// Messages are found by the friends who wrote them, one conversation after another. Some back ends say when
// each friend last wrote: then only conversations with something to read are asked for.

export const isUnread = (dateAdd: string, since: number) => parseTime(dateAdd).getTime() > since

/** Those who may have written since then, whoever wrote last first. */
export async function listFriends(since = 0): Promise<Friend[]> {
  const form = { token: store.token, page: 1, pageSize: 1000 }
  const friends = await rowsOf(friendList(form))
  return friends.filter(
    ({ lastWrote }) => lastWrote === undefined || isUnread(lastWrote ?? '', since),
  )
}

/** What this friend wrote to the user. */
async function readFriend({ uids }: Friend): Promise<DirectMessage[]> {
  const { token, uid } = store
  const answer = await answered(userImList({ token, uid: uids }))
  if (isUndecided(answer)) throw new Refusal(answer)
  const messages = isOk(answer) ? answer.data.result : []
  // With nothing said, nobody needs to ask again.
  if (!messages.length && (isOk(answer) || isNone(answer)))
    await answered(deleteFriend(token, uids))
  return messages.filter(({ uidReceive }) => String(uidReceive) === uid)
}

const AT_ONCE = 12

/** What the first of them wrote, one conversation each: with forty friends nobody waits for one after another. */
export const readFriends = (friends: readonly Friend[]) =>
  Promise.all(friends.slice(0, AT_ONCE).map(readFriend))

/** Fills a screen. */
const PAGE = 10

/** All that others wrote to the user, newest first: each call gives what comes next, none at the end. */
export function openInbox() {
  let friends: Friend[] | undefined
  let read: DirectMessage[] = []

  return async function next(): Promise<DirectMessage[]> {
    friends ??= await listFriends()
    for (;;) {
      // Whoever comes next wrote nothing newer than that.
      const [friend] = friends
      const ready = friend
        ? read.filter(({ dateAdd }) => dateAdd > (friend.lastWrote ?? '9'))
        : read
      if (!friend || ready.length >= PAGE) {
        read = read.slice(ready.length)
        return ready
      }
      const more = await readFriends(friends)
      read = [...read, ...more.flatMap((messages) => messages.toReversed())].sort((one, other) =>
        other.dateAdd < one.dateAdd ? -1 : Number(other.dateAdd > one.dateAdd),
      )
      friends = friends.slice(more.length)
    }
  }
}
