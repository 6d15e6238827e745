/*
 * Runs the purchase of points: it loads the packages and today's check-in state, then takes the
 * user's choice through an order and its payment, or through a voucher number, to the new balance.
 * The host binds the returned refs and calls `checkIn` and `confirm`, which both pass through
 * `once` and share `isBusy`. Login comes first in either, since the later calls use the session's
 * token.
 */
import { computed, onBeforeUnmount, ref } from 'vue'
import { isOk, showRefusal } from '@/backend/answers'
import { cmsPage, scoreExchange, scoreSign, scoreTodaySignedInfo } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { readFeeLines, type FeeLine } from '@/text/feeLines'
import { order } from '@/session/order'
import { purse, readPurse } from '@/session/purse'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { usePayment } from '@/shop/usePayment'

const PACKAGES_PAGE = 5
const voucher: FeeLine = { title: '使用积分券', fee: '0', id: '0' }

/** Getting points: packages, vouchers, the balance, the daily check-in. `close` asks the host to close. */
export function useMoneyScore(close: () => void) {
  const options = ref<FeeLine[]>([voucher])
  const nowIndex = ref(0)
  // The voucher is the last entry of `options`, so the last index means a number is to be typed.
  // Before the packages arrive it is the only entry, and index 0 already counts as the voucher.
  const inputQuan = computed(() => nowIndex.value === options.value.length - 1)
  const quan = ref('')
  const amount = ref('')
  const isCheckToday = ref(false)
  const { code, pay } = usePayment()
  const isBusy = ref(false)
  let closing: ReturnType<typeof setTimeout> | undefined

  // Without this, `close` could still run up to half a second after the component is gone.
  onBeforeUnmount(() => clearTimeout(closing))

  /** Says what there is now, and closes. */
  async function finish(done: string) {
    // The purchase has succeeded by now, so a balance that can't be read only shortens the
    // message.
    const isRead = await readPurse().then(isOk, () => false)
    toast(isRead ? `${done}，现有${purse.score}积分` : done, { icon: 'success' })
    closing = setTimeout(close, 500)
  }

  async function load() {
    const page = cmsPage(PACKAGES_PAGE).then((answer) => {
      if (isOk(answer)) options.value = [...readFeeLines(answer.data.info.content), voucher]
    })
    const signed = store.token
      ? scoreTodaySignedInfo(store.token).then((answer) => (isCheckToday.value = isOk(answer)))
      : undefined
    // The requests run side by side; without a token only the page is fetched, as the other two
    // entries are then plain values.
    await Promise.all([page, signed, store.token && readPurse()])
  }
  load().catch(() => toast('网络连接失败，请稍后重试'))

  async function checkIn() {
    if (!(await requireLogin())) return
    const answer = await scoreSign(store.token)
    if (!isOk(answer)) return showRefusal(answer)
    isCheckToday.value = true
    toast('已领取，请明日再来')
    await readPurse()
  }

  async function buy(goodsId: number | string, number: number, title: string, done: string) {
    const goodsJsonStr = JSON.stringify([{ goodsId, number }])
    const made = await order('points', { goodsJsonStr, autoDeliver: true })
    // A refused order ends here, so payment only starts with the data of an order that was made.
    if (!isOk(made)) return showRefusal(made)
    const payment = await pay(made.data, { payName: '购买AI积分', remark: title })
    if (payment === 'paid') await finish(done)
    if (payment === 'timeout') close()
  }

  async function redeem() {
    const number = quan.value.trim()
    if (!number) return toast('请输入积分券券号')
    const answer = await scoreExchange(store.token, number)
    if (isOk(answer)) return finish('成功兑换')
    showRefusal(answer)
    await readPurse() // a try whose answer got lost may have brought the points
  }

  /** Only whole yuan become points. */
  async function convert() {
    // An amount of 12.9 becomes 12, and text that is no number becomes NaN.
    const yuan = Math.trunc(Number(amount.value))
    // Negated on purpose: NaN fails every comparison, so `yuan < 1` would let it through.
    if (!(yuan >= 1)) return toast('请输入1元以上的金额')
    if (yuan > purse.balance) return toast('余额不足')
    await buy(globalData.moneyToScore, yuan, '余额转积分', '成功')
  }

  /** One step at a time: a second tap neither orders nor pays. */
  async function once(step: () => Promise<unknown>) {
    if (isBusy.value) return
    // Set before the first await, so no second tap can slip in between the check and the lock.
    isBusy.value = true
    try {
      await step()
    } catch {
      toast('网络连接失败，请稍后重试')
    } finally {
      isBusy.value = false
    }
  }

  async function confirm(tab: 1 | 2) {
    if (!(await requireLogin())) return
    if (tab === 2) return convert()
    if (inputQuan.value) return redeem()
    // The last index has been handled above; the host must keep `nowIndex` within the list.
    const { id, title } = options.value[nowIndex.value]!
    return buy(id, 1, title, '购买成功')
  }

  return {
    options,
    nowIndex,
    inputQuan,
    quan,
    amount,
    isCheckToday,
    code,
    isBusy,
    takeAll: () => (amount.value = String(Math.trunc(purse.balance))),
    checkIn: () => once(checkIn),
    confirm: (tab: 1 | 2) => once(() => confirm(tab)),
  }
}
