import { ref } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { userDetail, userImClear, userImReceived, type DirectMessage } from '@/backend/operations'
import { usePages } from '@/backend/usePages'
import { updateUserExt } from '@/backend/userData'
import { confirmed, toast } from '@/platform/dialogs'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { isUnread, lastLook, readNotice } from '@/social/notices'

/** All that others told the user, with what is new since the last look. */
export function useNotices() {
  const since = ref(0)
  const list = usePages(
    (page) => userImReceived({ token: store.token, page, pageSize: 30 }),
    (messages: DirectMessage[]) =>
      messages.map(({ id, txt, dateAdd }) => ({
        id,
        txt,
        dateAdd,
        body: readNotice(txt).body || txt,
        isNew: isUnread(dateAdd, since.value),
      })),
  )

  async function load() {
    if (!(await requireLogin())) return
    const user = await answered(userDetail(store.token))
    since.value = lastLook(isOk(user) ? user.data.ext?.newmess : undefined)
    // From before the first read: what arrives meanwhile is still new next time.
    const now = Math.floor(Date.now() / 1000) * 1000
    await list.reload()
    if (list.state.value === 'failed') return
    globalData.messages = 0
    await updateUserExt((ext) => {
      ext.newmess = now
    })
  }

  async function clear() {
    const newest = list.rows.value[0]
    const question = { title: '提示', content: '确定要清空所有消息吗？', confirmText: '确定' }
    if (!newest || !(await confirmed(question))) return
    const answer = await answered(userImClear(store.token, newest.id))
    if (!isOk(answer)) return showRefusal(answer)
    await list.reload()
    toast('已清空')
  }

  return { ...list, load, clear }
}
