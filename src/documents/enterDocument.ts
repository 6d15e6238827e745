import { answered, isStale } from '@/backend/answers'
import { joinGroup } from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'

/**
 * Whether a document page may load: somebody is signed in, and the organisation whose key the link
 * carries has let them in. The person has been told why not. `address` is the page to come back to.
 */
export async function enterDocument(address: string, joinKey = ''): Promise<boolean> {
  if (!(await requireLogin(address))) return false
  if (!joinKey || joinKey === store.groupKey) return true
  // Only an expired key keeps a reader out; whatever else fails, the document itself decides.
  const answer = await answered(joinGroup({ joinKey, token: store.token }))
  if (!isStale(answer)) return true
  const content = '链接已过期，请联系创建者重新分享'
  await confirmed({ content, showCancel: false })
  return false
}
