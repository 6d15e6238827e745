/*
 * Serves an account form with the address of its picture code, the labels of its two request
 * buttons and the functions behind them. Both kinds of request pass through one sender, which lets
 * a single request run at a time and starts a wait of 60 seconds once the back end agrees. The end
 * of each wait is kept at module level, so a form opened again goes on counting, while the clock
 * and the picture key belong to each use.
 */
import { computed, onScopeDispose, reactive, ref } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import * as api from '@/backend/operations'
import { showLoading, toast } from '@/platform/dialogs'

const waitSeconds = 60
/** When the next code may be asked for; it runs on while the page is closed. */
const nextRequest = reactive({ sms: 0, mail: 0 })

/** Picture code, SMS code and mail code of the account forms, with the wait between two requests. */
export function useVerification() {
  const key = ref('')
  const now = ref(Date.now())
  const clock = setInterval(() => (now.value = Date.now()), 1000)
  onScopeDispose(() => clearInterval(clock))

  // A new key changes the computed picture address; the SMS request sends the same key along with
  // the typed text.
  const renewPicture = () => (key.value = String(Math.random()))
  renewPicture()

  // Rounded up, so 59.2 seconds left show as 60, and 0 comes only when the wait is over.
  const secondsLeft = (way: 'sms' | 'mail') =>
    Math.max(0, Math.ceil((nextRequest[way] - now.value) / 1000))
  const label = (way: 'sms' | 'mail') =>
    secondsLeft(way) ? `${secondsLeft(way)}秒后重新获取` : '获取验证码'

  let isSending = false
  async function send(way: 'sms' | 'mail', request: () => ReturnType<typeof api.mailValidateCode>) {
    if (isSending) return
    isSending = true
    showLoading(way === 'sms' ? '正在获取验证码' : undefined)
    const answer = await answered(request())
    isSending = false
    if (!isOk(answer)) return showRefusal(answer)
    toast(way === 'sms' ? '验证码已发送' : '验证码已发送至邮箱')
    // The clock may lag by up to a second; without this step the label could start at 61.
    now.value = Date.now()
    nextRequest[way] = now.value + waitSeconds * 1000
  }

  async function requestSms(mobile: string, pictureCode: string) {
    if (secondsLeft('sms')) return toast('倒计时结束后再发送')
    if (!mobile) return toast('请输入手机号码')
    if (!pictureCode) return toast('请输入图形验证码')
    await send('sms', () => api.smsValidateCode(mobile, key.value, pictureCode))
  }

  async function requestMail(address: string) {
    if (secondsLeft('mail')) return
    if (!address) return toast('请输入邮箱')
    await send('mail', () => api.mailValidateCode(address))
  }

  return {
    picture: computed(() => api.graphValidateCodeUrl(key.value)),
    renewPicture,
    smsLabel: computed(() => label('sms')),
    mailLabel: computed(() => label('mail')),
    requestSms,
    requestMail,
  }
}
