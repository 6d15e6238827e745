import { confirmed, toast } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { leaveTo } from '@/platform/pages'

/** Whether the server has another build by now than the one that this page was opened with. */
async function isReplaced(): Promise<boolean> {
  const own = document.querySelector<HTMLScriptElement>('script[type=module][src]')
  const page = await fetch('/', { cache: 'no-store' }).then(
    (answer) => (answer.ok ? answer.text() : ''),
    () => '', // without a network a part is missing for another reason
  )
  return !!own && !!page && !page.includes(new URL(own.src).pathname)
}

/**
 * What needs a part that doesn't come would do nothing. An update takes away those that an open page
 * hasn't asked for yet; otherwise it is the network.
 */
export function tellMissingParts() {
  let isAsking = false
  addEventListener('vite:preloadError', async () => {
    if (isAsking) return
    isAsking = true
    if (await isReplaced()) {
      await handRests()
      const content = '更新只需几秒，写下的内容都在。'
      const question = { title: '有新版本可用', content, confirmText: '立即更新' }
      if (await confirmed(question)) await leaveTo(location.href)
    } else {
      toast('网络不通，请稍后再试')
    }
    isAsking = false
  })
}
