import { answered, isStale, isStrange, LAPSED, silence, type ApiResponse } from '@/backend/answers'
import { joinGroup } from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import { ready } from '@/session/session'
import { store } from '@/session/store'

/** On a bad line the document decides by itself, and the phone may have a copy of it. */
const PATIENCE = 3000
let entering: Promise<ApiResponse> | undefined

/**
 * Whether a document page may load: somebody is signed in, and the key that the link carries has let them
 * in. Who has no account is greeted by the page itself; all others have been told why not.
 */
export async function enterDocument(joinKey = ''): Promise<boolean> {
  if (store.token) await ready
  if (!store.token) return false
  if (!joinKey || joinKey === store.groupKey) return true
  // Only an expired key keeps a reader out; whatever else fails, the document itself decides.
  entering = answered(joinGroup({ joinKey, token: store.token, asGuest: true }))
  const answer = await Promise.race([
    entering,
    new Promise<typeof silence>((done) => setTimeout(() => done(silence), PATIENCE)),
  ])
  if (!isStale(answer)) return true
  await confirmed({ content: LAPSED, showCancel: false })
  return false
}

/** For pages that everybody may read: whoever is signed in comes with the link's key all the same. */
export const enterOpen = async (joinKey?: string): Promise<boolean> =>
  !joinKey || !store.token || enterDocument(joinKey)

/** Asks for a document once more when its key was still on its way the first time. */
export async function onceEntered<T>(ask: () => Promise<ApiResponse<T>>): Promise<ApiResponse<T>> {
  const answer = await ask()
  if (!isStrange(answer) || !entering) return answer
  await entering
  entering = undefined
  return ask()
}
