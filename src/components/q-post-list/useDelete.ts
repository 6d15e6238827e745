/*
 * Decides who may delete a post and sends the request by one of two ways: with the user's own
 * token for their own post, or with a separate admin token for another's.
 */
import { ref } from 'vue'
import { delArticle, getXtoken } from '@/backend/admin'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticleDeleteV2 } from '@/backend/operations'
import { confirmedLoss, toast } from '@/platform/dialogs'
import { isNamedOn } from '@/session/isNamedOn'
import { store } from '@/session/store'
import type { Post } from '@/social/posts'

const ADMINS_PAGE = 1

/** Deletes posts: one's own, and as an administrator anybody's. */
export function useDelete() {
  const isAdmin = ref(false)
  // Until this answer arrives, only one's own posts can be deleted.
  void isNamedOn(ADMINS_PAGE).then((isNamed) => (isAdmin.value = isNamed))

  const mayDelete = (post: Post) => post.uid === store.uid || isAdmin.value

  async function send({ id, uid }: Post) {
    if (uid === store.uid) return answered(cmsArticleDeleteV2(store.token, id))
    const admin = await answered(getXtoken({ token: store.token }))
    // A refused admin token is handed on as the answer, so `deletePost` shows that refusal.
    return isOk(admin) ? answered(delArticle(admin.data.token, { id })) : admin
  }

  /** True when the post is gone. */
  async function deletePost(post: Post): Promise<boolean> {
    // Nothing is sent before the user has confirmed.
    if (!(await confirmedLoss())) return false
    const answer = await send(post)
    if (isOk(answer)) toast('已删除')
    else showRefusal(answer)
    return isOk(answer)
  }

  return { mayDelete, deletePost }
}
