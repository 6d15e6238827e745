import { leaveTo, relaunch, type Query } from '@/platform/pages'
import { wechatAuthorizeUrl } from '@/settings/settings'

const stateKey = 'wechatState'

/** Leaves for WeChat's authorisation page, which returns to the page `path` with a code. */
export function askWechat(path: string) {
  const state = crypto.getRandomValues(new Uint32Array(4)).join('')
  sessionStorage.setItem(stateKey, state)
  const query = new URLSearchParams({ redirect_uri: `${location.origin}/${path}`, state })
  void leaveTo(`${wechatAuthorizeUrl}?${query}`)
}

/**
 * The code that WeChat returned to `path` with; "" when there is none, or when this phone didn't ask
 * for it. It leaves the address at once, so that it is neither shared nor used twice.
 */
export function takeWechatCode(path: string, { code = '', state = '' }: Query): string {
  if (!code) return ''
  relaunch(path)
  const expected = sessionStorage.getItem(stateKey)
  sessionStorage.removeItem(stateKey)
  return state !== '' && state === expected ? code : ''
}
