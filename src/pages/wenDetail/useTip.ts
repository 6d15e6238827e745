import { computed, ref } from 'vue'
import { isOk, showRefusal } from '@/backend/answers'
import { toast } from '@/platform/dialogs'
import { order } from '@/session/order'
import { requireLogin } from '@/session/session'
import { nickName, store } from '@/session/store'
import { usePayment } from '@/shop/usePayment'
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
    if (!isOk(made)) return showRefusal(made)
    const notice = {
      to: to.author.uid,
      tag: 'shang',
      text: `${nickName.value} 打赏了你的文章【${to.title}】`,
      said: note.value.trim(),
    } as const
    const payName = `打赏${to.title}`.slice(0, 60)
    void pay(made.data, { payName, remark: '打赏', notice }).then((payment) => {
      if (payment !== 'paid') return
      toast('支付成功', { icon: 'success' })
      note.value = ''
    })
    return true
  }

  return { isOpen, chosen, typed, note, code, amount, open, give }
}
