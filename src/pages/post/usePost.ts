/*
 * Keeps the text and pictures of a post in step with a draft stored for its board, and sends them.
 * begin fills the fields from the draft, a watch writes changes back, and send empties the fields
 * once the post is accepted. A refusal leaves text, pictures and draft as they are.
 */
import { computed, ref, watch, type Ref } from 'vue'
import { answered, isOk, refusedWords, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { $showModal, toast, whileLoading } from '@/platform/dialogs'
import { newPost } from '@/records/newRecord'
import { keptText } from '@/session/keptText'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { boardLabel, postFields } from '@/social/posts'

interface Draft {
  text: string
  media: string[]
}

/** A post being written. It waits on the phone until the board has it. */
export function usePost(board: Ref<Id>) {
  const label = computed(() => boardLabel(board.value))
  const text = ref('')
  const media = ref<string[]>([])
  const isSending = ref(false)
  // Looked up at each use, because the board may change while the composable lives.
  const kept = () => keptText<Draft>('post', board.value)

  function begin(title?: string) {
    const draft = kept().read()
    // The title counts only where the draft has no text: "晨读" then begins the post as "#晨读#".
    text.value = draft?.text || (title ? `#${title}#` : '')
    media.value = draft?.media ?? []
  }
  // The watch isn't deep: media needs a new array, as a push into the old one wouldn't be noticed.
  watch([text, media], () => {
    if (text.value.trim() || media.value.length)
      kept().write({ text: text.value, media: media.value })
    else kept().clear()
  })

  /** True when the board has it. */
  async function send(): Promise<boolean> {
    if (!text.value.trim()) return (toast(`请输入${label.value}内容`), false)
    if (isSending.value || !(await requireLogin())) return false
    isSending.value = true
    const { nick, avatarUrl } = store.user.username.base
    const fields = postFields(board.value, text.value, media.value)
    const sending = newPost('everybody', { ...fields, author: nick, income: avatarUrl })
    const answer = await whileLoading(answered(sending), '发布中')
    isSending.value = false
    if (!isOk(answer)) {
      const words = refusedWords(answer)
      if (words.length)
        await $showModal({
          title: '违禁词提示',
          content: words.join('，'),
          showCancel: false,
        }).catch(() => {})
      else showRefusal(answer, '提交失败')
      return false
    }
    // Emptying both makes the watch above clear the stored draft.
    text.value = ''
    media.value = []
    await $showModal({
      title: '提示',
      content: `${label.value}提交成功！`,
      showCancel: false,
    }).catch(() => {})
    return true
  }

  return { label, text, media, isSending, begin, send }
}
