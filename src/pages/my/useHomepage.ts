/*
 * Loading the page fixes whose page it is, and the requests for the profile, the follow check and
 * the works all use that uid. These parts load side by side, so one can appear before another.
 * Coming back to the page refreshes them together with the likes, while a returning network
 * fetches the profile only if there is none yet.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import {
  anonymousUserInfo,
  cmsArticlesV3,
  userAttentionAdd,
  userAttentioncheck,
  userAttentionRemove,
  type PublicUser,
} from '@/backend/operations'
import { usePages } from '@/backend/usePages'
import { toast, whileHere } from '@/platform/dialogs'
import { onPageLoad, onPageReturn, onReachBottom } from '@/platform/pages'
import { network } from '@/platform/system'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { categoryIds } from '@/settings/catalogue'
import { loadLikes } from '@/social/likes'
import { toWorks } from '@/social/works'

/** Somebody's public page: who they are, whether the user follows them, what they published. */
export function useHomepage() {
  const uid = ref('')
  const person = shallowRef<PublicUser>()
  const follows = ref(false)
  const isOwn = computed(() => uid.value === store.uid)

  const works = usePages(
    (page) =>
      cmsArticlesV3({
        orderBy: 'newer',
        uid: uid.value,
        categoryId: categoryIds.works,
        page,
        pageSize: 21,
        isDraft: false,
      }),
    toWorks,
  )

  async function loadPerson() {
    // Nobody follows themselves, and without a token there is nobody to ask for; in both cases the
    // check is skipped.
    const isOther = store.token && !isOwn.value
    const [user, attention] = await Promise.all([
      answered(anonymousUserInfo(uid.value)),
      isOther ? answered(userAttentioncheck(store.token, uid.value)) : undefined,
    ])
    // A failed answer leaves the person already shown in place.
    if (isOk(user)) person.value = user.data.userInfo
    // The success of the check is itself the answer: it means that the user follows this person.
    follows.value = isOk(attention)
  }
  onPageLoad((query) => {
    // Has to come first, because the calls below read the uid as they start.
    uid.value = query.uid || store.uid
    void loadLikes()
    void works.next()
    void loadPerson()
  })
  watch(network, (isOnline) => isOnline && !person.value && void loadPerson())
  onReachBottom(works.next)
  onPageReturn(() => Promise.all([loadPerson(), loadLikes(), works.refresh()]))

  async function toggleFollow() {
    if (!(await requireLogin())) return
    // Chosen by the state before the request. The state flips only when the back end agrees, so
    // the toast at the end already speaks of the new one.
    const change = follows.value ? userAttentionRemove : userAttentionAdd
    const answer = await whileHere(async () => {
      const given = await answered(change(store.token, uid.value))
      if (isOk(given)) follows.value = !follows.value // also for who comes back later
      return given
    })
    if (!isOk(answer)) return showRefusal(answer)
    toast(follows.value ? '已关注' : '已取消关注')
  }

  return { uid, person, isOwn, follows, works, toggleFollow }
}
