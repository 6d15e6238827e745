import { confirmed, toast } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { leaveTo } from '@/platform/pages'

/** The page as the server has it now; "" without a network. */
const newestPage = () =>
  fetch('/', { cache: 'no-store' }).then(
    (answer) => (answer.ok ? answer.text() : ''),
    () => '',
  )

/** Whether the server has another build by now than the one that this page was opened with. */
function isReplaced(page: string): boolean {
  const own = document.querySelector<HTMLScriptElement>('script[type=module][src]')
  return !!own && !!page && !page.includes(new URL(own.src).pathname)
}

/**
 * What needs a part that doesn't come would do nothing. An update takes away those that an open page
 * hasn't asked for yet; otherwise it is the network. Older browsers don't ask a second time for a part that
 * once failed, until the page is loaded anew.
 */
export function tellMissingParts() {
  const failed = new Set<string>()
  let isAsking = false
  addEventListener('vite:preloadError', async ({ payload: { message } }) => {
    if (isAsking) return
    isAsking = true
    const page = await newestPage()
    const title = isReplaced(page) ? '有新版本可用' : page && failed.has(message) && '没有加载完整'
    failed.add(message)
    if (title) {
      await handRests()
      const [content, confirmText] = isReplaced(page)
        ? ['更新只需几秒，写下的内容都在。', '立即更新']
        : ['重新加载只需几秒，写下的内容都在。', '重新加载']
      if (await confirmed({ title, content, confirmText })) await leaveTo(location.href)
    } else {
      toast('网络不通，请稍后再试')
    }
    isAsking = false
  })
}
