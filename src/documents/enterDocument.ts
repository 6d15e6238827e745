import { answered, isStale, silence } from '@/backend/answers'
import { joinGroup } from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import { ready } from '@/session/session'
import { store } from '@/session/store'

/** On a bad line the document decides by itself, and the phone may have a copy of it. */
const PATIENCE = 3000

/**
 * Whether a document page may load: somebody is signed in, and the organisation whose key the link
 * carries has let them in. Guests are greeted by the page itself; all others have been told why not.
 */
export async function enterDocument(joinKey = ''): Promise<boolean> {
  if (store.token) await ready
  if (!store.token) return false
  if (!joinKey || joinKey === store.groupKey) return true
  // Only an expired key keeps a reader out; whatever else fails, the document itself decides.
  const answer = await Promise.race([
    answered(joinGroup({ joinKey, token: store.token, reads: true })),
    new Promise<typeof silence>((done) => setTimeout(() => done(silence), PATIENCE)),
  ])
  if (!isStale(answer)) return true
  const content = '链接已过期，请联系创建者重新分享'
  await confirmed({ content, showCancel: false })
  return false
}
