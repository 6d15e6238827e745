import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticleDeleteV2, type Id } from '@/backend/operations'
import { confirmed, toast } from '@/platform/dialogs'
import { marks } from '@/records/marks'
import { rewrite } from '@/records/rewrite'
import { store } from '@/session/store'

/** Asks, and deletes one of the user's own works; true when it is gone. */
export async function deleteWork(id: Id): Promise<boolean> {
  const question = { title: '提示', content: '确定要删除吗？', confirmColor: '#ff0000' }
  if (!(await confirmed(question))) return false
  const answer = await answered(cmsArticleDeleteV2(store.token, id))
  if (isOk(answer)) toast('已删除')
  else showRefusal(answer)
  return isOk(answer)
}

/** Lets a work lead its author's page, or takes it back among the others. */
export async function pinWork(id: Id, isPinned: boolean): Promise<boolean> {
  const answer = await rewrite(id, ({ info }) => ({
    keywords: (isPinned ? marks.pinned : '') + info.keywords.replace(marks.pinned, ''),
    paixu: isPinned ? -Math.floor(Date.now() / 1000) : 0,
  }))
  return isOk(answer) || showRefusal(answer)
}
