import { showRefusal, silence } from '@/backend/answers'
import { buildAddress, changeQuery, leaveTo, pageStack } from '@/platform/pages'
import { network } from '@/platform/system'
import { globalData } from '@/settings/globalData'
import { wechatAuthorizeUrl } from '@/settings/settings'

const stateKey = 'wechatState'

/**
 * Leaves for WeChat's authorisation page, which returns to this address, query and all, with a code.
 * The intent, such as "pay" and what for, comes back with it.
 */
export function askWechat(address: string, intent: (string | number)[] = []) {
  // Without a network the browser's own error page would take the app's place.
  if (!network.value) return void showRefusal(silence)
  const word = crypto.getRandomValues(new Uint32Array(4)).join('')
  const state = [...intent, word].join('|')
  sessionStorage.setItem(stateKey, state)
  const question = new URLSearchParams({
    appid: globalData.wxGZHAppId,
    redirect_uri: location.origin + buildAddress(address),
    response_type: 'code',
    scope: 'snsapi_userinfo',
    state,
  })
  void leaveTo(`${wechatAuthorizeUrl}?${question}#wechat_redirect`)
}

/**
 * The code with which WeChat returned to the page in front, and what it was asked for; nothing when this
 * phone didn't ask, or asked for something else. The code leaves the address at once, so that it is
 * neither shared nor used twice.
 */
export function takeWechatCode(wanted: 'person' | 'payment') {
  const page = pageStack.value.pages.at(-1)
  const { code = '', state = '', ...rest } = page?.query ?? {}
  if (!page || !code || state.includes('|') !== (wanted === 'payment')) return undefined
  changeQuery(page, rest)
  const expected = sessionStorage.getItem(stateKey)
  sessionStorage.removeItem(stateKey)
  return state !== '' && state === expected
    ? { code, intent: state.split('|').slice(0, -1) }
    : undefined
}

/** Whether the app runs in WeChat's own browser, which pays by itself. */
export const inWechat = () => /MicroMessenger/i.test(navigator.userAgent)
