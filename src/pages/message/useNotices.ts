import { ref } from 'vue'
import { answered, asAnswer, dataOf, isOk, showRefusal } from '@/backend/answers'
import { deleteFriend, userDetail, userImEmpty, type DirectMessage } from '@/backend/operations'
import { usePages } from '@/backend/usePages'
import { updateUserExt } from '@/backend/userData'
import { confirmed, toast } from '@/platform/dialogs'
import { onPageReturn } from '@/platform/pages'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { isUnread, listFriends, openInbox } from '@/social/inbox'
import { forgetUnread, lastLook, readNotice } from '@/social/notices'
import { parseTime } from '@/text/dates'

/** All that others told the user, with what is new since the last look. */
export function useNotices() {
  const since = ref(0)
  let nextNotices = openInbox()
  let count = 0
  const show = ({ id: number, txt, dateAdd }: DirectMessage) => ({
    id: number ?? -++count, // not every back end numbers them
    number,
    txt,
    dateAdd,
    body: readNotice(txt).body || txt,
    isNew: isUnread(dateAdd, since.value),
  })
  const list = usePages((page) => {
    if (page === 1) nextNotices = openInbox()
    return asAnswer(nextNotices().then((messages) => ({ result: messages.map(show) })))
  })

  /** What was read counts as seen on all phones. */
  async function look(read: () => Promise<boolean>) {
    if (!(await read())) return
    forgetUnread()
    // Up to the newest one read, by the back end's clock: the phone's own may be hours ahead, and what
    // arrives until then would never be new.
    const [newest] = list.rows.value
    await updateUserExt((ext) => {
      ext.newmess = newest ? parseTime(newest.dateAdd).getTime() : since.value
    })
  }
  // What was new when the page opened stays marked.
  onPageReturn(() => store.token && look(list.refresh))

  async function load() {
    if (!(await requireLogin())) return
    const user = await answered(userDetail(store.token))
    since.value = lastLook(isOk(user) ? user.data.ext?.newmess : undefined)
    await look(list.reload)
  }

  async function clear() {
    const question = { title: '提示', content: '确定要清空所有消息吗？', confirmText: '确定' }
    if (!(await confirmed(question))) return
    // What came after the newest one on the screen stays.
    const upTo = Math.max(...list.rows.value.map(({ number = Number.NaN }) => number)) || undefined
    list.rows.value = []
    const { token } = store
    const cleared = await asAnswer(
      (async () => {
        for (const { uids } of await listFriends()) {
          await dataOf(userImEmpty(token, uids, upTo))
          await answered(deleteFriend(token, uids))
        }
      })(),
    )
    if (isOk(cleared)) toast('已清空')
    else showRefusal(cleared)
    await list.reload()
  }

  return { ...list, load, clear }
}
