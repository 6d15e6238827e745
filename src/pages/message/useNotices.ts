import { ref } from 'vue'
import { answered, asAnswer, dataOf, isOk, showRefusal } from '@/backend/answers'
import { deleteFriend, userDetail, userImEmpty, type DirectMessage } from '@/backend/operations'
import { usePages } from '@/backend/usePages'
import { updateUserExt } from '@/backend/userData'
import { confirmed, toast } from '@/platform/dialogs'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { isUnread, listFriends, openInbox } from '@/social/inbox'
import { forgetUnread, lastLook, readNotice } from '@/social/notices'

/** All that others told the user, with what is new since the last look. */
export function useNotices() {
  const since = ref(0)
  let nextNotices = openInbox()
  let count = 0
  const show = ({ id: number, txt, dateAdd }: DirectMessage) => ({
    id: ++count,
    number,
    txt,
    dateAdd,
    body: readNotice(txt).body || txt,
    isNew: isUnread(dateAdd, since.value),
  })
  const list = usePages(() =>
    asAnswer(nextNotices().then((messages) => ({ result: messages.map(show) }))),
  )
  function reload() {
    nextNotices = openInbox()
    return list.reload()
  }

  async function load() {
    if (!(await requireLogin())) return
    const user = await answered(userDetail(store.token))
    since.value = lastLook(isOk(user) ? user.data.ext?.newmess : undefined)
    // From before the first read: what arrives meanwhile is still new next time.
    const now = Math.floor(Date.now() / 1000) * 1000
    await reload()
    if (list.state.value === 'failed') return
    forgetUnread()
    await updateUserExt((ext) => {
      ext.newmess = now
    })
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
    await reload()
  }

  return { ...list, load, clear }
}
