import { buildAddress, changeQuery, leaveTo, pageStack, type Query } from '@/platform/pages'
import { wechatAuthorizeUrl } from '@/settings/settings'

const stateKey = 'wechatState'

/**
 * Leaves for WeChat's authorisation page, which returns to this address, query and all, with a code.
 * The intent, such as "pay" and what for, comes back with it.
 */
export function askWechat(address: string, intent: (string | number)[] = []) {
  const word = crypto.getRandomValues(new Uint32Array(4)).join('')
  const state = [...intent, word].join('|')
  sessionStorage.setItem(stateKey, state)
  const target = location.origin + buildAddress(address)
  void leaveTo(`${wechatAuthorizeUrl}?${new URLSearchParams({ redirect_uri: target, state })}`)
}

/**
 * The code with which WeChat returned to the page in front, and what it was asked for; nothing when this
 * phone didn't ask. The code leaves the address at once, so that it is neither shared nor used twice.
 */
export function takeWechatCode({ code = '', state = '', ...rest }: Query) {
  const page = pageStack.value.pages.at(-1)
  if (!code || !page) return undefined
  changeQuery(page, rest)
  const expected = sessionStorage.getItem(stateKey)
  sessionStorage.removeItem(stateKey)
  return state !== '' && state === expected
    ? { code, intent: state.split('|').slice(0, -1) }
    : undefined
}

/** Whether the app runs in WeChat's own browser, which pays by itself. */
export const inWechat = () => /MicroMessenger/i.test(navigator.userAgent)
