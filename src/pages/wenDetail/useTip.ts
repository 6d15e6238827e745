import { computed, ref } from 'vue'
import { isOk, showRefusal } from '@/backend/answers'
import { toast } from '@/platform/dialogs'
import { order } from '@/session/order'
import { requireLogin } from '@/session/session'
import { nickName, store } from '@/session/store'
import { usePayment } from '@/shop/usePayment'
import { sendNotice } from '@/social/notices'
import { readAmount, readTipPage, tipAmounts, tipLine } from '@/social/tip'
import type { Writing } from './useWriting'

/** A few yuan for an author, with a word to go with them. */
export function useTip(writing: () => Writing | undefined) {
  const isOpen = ref(false)
  /** A place among the amounts; the one after the last is the typed one. */
  const chosen = ref(0)
  const typed = ref('')
  const note = ref('')
  const amount = computed(() => tipAmounts[chosen.value] ?? readAmount(typed.value))
  const { code, pay } = usePayment()

  async function open() {
    if (!(await requireLogin())) return
    if (writing()?.author.uid === store.uid) return toast('不能打赏自己')
    isOpen.value = true
  }

  async function thank({ author, title }: Writing) {
    const body = `${nickName.value} 打赏了你的文章【${title}】`
    const said = note.value.trim()
    const isSent = said && (await sendNotice(author.uid, 'shang', `${body}并留言：${said}`))
    // A message that was refused doesn't keep the author from hearing of the tip.
    if (!isSent) await sendNotice(author.uid, 'shang', body)
    note.value = ''
  }

  /** True once there is an order: its payment has a panel of its own. */
  async function give(): Promise<boolean> {
    const to = writing()
    const yuan = amount.value
    if (!to) return false
    if (!yuan) return (toast(typed.value.trim() ? '请输入合法数字' : '请输入金额'), false)
    const page = await readTipPage().catch(() => '')
    const line = tipLine(page, yuan, to.author.uid)
    if (!line) return (toast('暂时不能打赏，请稍后再试'), false)
    const made = await order('tip', { goodsJsonStr: JSON.stringify([line]), autoDeliver: true })
    if (!isOk(made)) return (showRefusal(made), false)
    void pay(made.data, `打赏${to.title}`.slice(0, 60), '打赏').then((payment) => {
      if (payment !== 'paid') return
      toast('支付成功', { icon: 'success' })
      void thank(to)
    })
    return true
  }

  return { isOpen, chosen, typed, note, code, amount, open, give }
}
