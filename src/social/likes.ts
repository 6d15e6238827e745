import { reactive } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticleUseless, userDetail, type Id } from '@/backend/operations'
import { unchanged, updateUserExt } from '@/backend/userData'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import type { Counts } from './counts'

// What the user likes is one for all pages, so that two open lists never disagree. It is kept among the
// user's settings as one text with a comma on each side of each id.

const liked = reactive(new Set<string>())
const busy = new Set<string>()
/** Counts the taps: a list that was read before one of them is out of date. */
let taps = 0

const parseLikes = (stored: unknown) =>
  typeof stored === 'string' ? stored.split(',').filter(Boolean) : []

/** The stored list with an article added or taken out. */
export function changeLikes(stored: unknown, id: string, isLiked: boolean): string {
  const text = typeof stored === 'string' ? stored : ',,'
  if (parseLikes(text).includes(id) === isLiked) return text
  if (isLiked) return `${text},${id},`
  return parseLikes(text)
    .filter((one) => one !== id)
    .map((one) => `,${one},`)
    .join('')
}

export const isLiked = (id: Id) => liked.has(String(id))

/** Reads what the user likes; without an answer it stays as it was. */
export async function loadLikes(): Promise<void> {
  const before = taps
  const user = store.token ? await answered(userDetail(store.token)) : undefined
  if ((user && !isOk(user)) || taps !== before || busy.size) return
  liked.clear()
  for (const id of parseLikes(user?.data.ext?.myzanstr)) liked.add(id)
}

/** Likes an article or takes the like back. */
export async function toggleLike(article: Id, counts: Counts): Promise<void> {
  const id = String(article)
  if (busy.has(id) || !(await requireLogin())) return
  busy.add(id)
  taps += 1
  const wasOn = liked.has(id)
  const before = counts.likes
  function show(isOn: boolean, likes: number) {
    if (isOn) liked.add(id)
    else liked.delete(id)
    counts.likes = Math.max(0, likes)
  }
  show(!wasOn, before + (wasOn ? -1 : 1))
  const send = () => answered(cmsArticleUseless({ token: store.token, id, isUseful: true }))
  let answer = await send()
  // It stood so before: another phone had done it, or a try whose answer got lost.
  if (isOk(answer) && answer.data?.isUseful === wasOn) answer = await send()
  if (isOk(answer)) {
    const { isUseful = !wasOn, usefulNumber = counts.likes } = answer.data ?? {}
    show(isUseful, usefulNumber)
    await answered(
      updateUserExt((ext) => {
        const myzanstr = changeLikes(ext.myzanstr, id, isUseful)
        if (myzanstr === ext.myzanstr) return unchanged
        ext.myzanstr = myzanstr
      }),
    )
  } else {
    show(wasOn, before)
    showRefusal(answer)
  }
  busy.delete(id)
}
