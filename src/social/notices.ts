import { answered, asAnswer, isOk, showRefusal } from '@/backend/answers'
import {
  addFriend,
  cmsArticleDetail,
  userDetail,
  userImSendmessage,
  type Id,
} from '@/backend/operations'
import { $showModal, whileHere } from '@/platform/dialogs'
import { openPage, type QueryInput } from '@/platform/pages'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { articlePage } from './articlePage'
import { isUnread, listFriends, readFriends } from './inbox'

// What one user's action tells another: a tag that says what to open, "|", and the line to read.

/** A word, "ping," with an article's id, or the bare id of an article. */
export type Tag =
  | 'shop'
  | 'shang'
  | 'apply'
  | 'yuyue'
  | 'userApply'
  | `ping,${string}`
  | `${number}`

export function readNotice(text: string): { tag: string; body: string } {
  const end = text.indexOf('|')
  return end < 0 ? { tag: text, body: '' } : { tag: text.slice(0, end), body: text.slice(end + 1) }
}

/**
 * Tells another user something; 我的消息 shows it there. Whatever becomes of it, the sender's own action
 * goes on: it never rejects. False when it wasn't sent, as to oneself.
 */
export async function sendNotice(uid: Id, tag: Tag, body: string): Promise<boolean> {
  if (!Number(uid) || String(uid) === store.uid) return false
  // Only what friends wrote is found.
  await answered(addFriend(store.token, uid))
  return isOk(await answered(userImSendmessage(store.token, uid, `${tag}|${body}`)))
}

const pages: Record<string, [path: string, query?: QueryInput]> = {
  apply: ['pages/apply/list'],
  userApply: ['pages/apply/manage'],
  shang: ['pages/my/fenxiao'],
  shop: ['pages/fahuo/index'],
}

/** Opens what a notice is about. */
export async function openNotice(text: string): Promise<void> {
  const { tag, body } = readNotice(text)
  const page = pages[tag]
  if (page) return openPage(...page)
  const id = /\d+/.exec(tag)?.[0]
  if (!id) {
    // The result of a review has no page of its own.
    await $showModal({ content: body || tag, showCancel: false }).catch(() => {})
    return
  }
  const answer = await whileHere(() => answered(cmsArticleDetail(id, store.token)))
  if (!isOk(answer)) return void showRefusal(answer, '内容不存在或已删除')
  const { path, query } = articlePage(answer.data.info, true)
  openPage(path, query)
}

/** Before anybody looked at their notices, those since then count as new. */
const BEGINNING = 1648091002000

/** When the user last looked at their notices, from the settings on the account. */
export const lastLook = (newmess: unknown) => Number.parseInt(String(newmess), 10) || BEGINNING

let latestCount = 0

/** Counts the notices since the last look and shows the number on the me tab. */
export async function countUnread(newmess: unknown): Promise<number> {
  const count = ++latestCount
  const since = lastLook(newmess)
  let unread = 0
  const work = async () => {
    let friends = await listFriends(since)
    while (friends.length) {
      if (count !== latestCount) return
      const read = await readFriends(friends)
      unread += read.flat().filter(({ dateAdd }) => isUnread(dateAdd, since)).length
      friends = friends.slice(read.length)
    }
  }
  await asAnswer(work())
  if (count !== latestCount) return 0
  globalData.messages = unread
  return unread
}

/** The user has seen them all, or has left. */
export function forgetUnread() {
  latestCount += 1
  globalData.messages = 0
}

/** The same, asking first when the user last looked: another phone may have shown them. */
export async function refreshUnread(): Promise<void> {
  const user = await answered(userDetail(store.token))
  if (isOk(user)) await countUnread(user.data.ext?.newmess)
}
