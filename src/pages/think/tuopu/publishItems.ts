import { isOk } from '@/backend/answers'
import { confirmed } from '@/platform/dialogs'
import { rewrite } from '@/records/rewrite'
import type { TopologyDocument } from './useTopology'

/** Opens the documents of the items with their topology; gives how many were refused. */
export async function publishItems({ opened, steps }: TopologyDocument): Promise<number> {
  const { organizeId } = opened.value!.article
  // Articles of the library are no documents of ours.
  const all = steps.value
    .flatMap(({ children = [] }) => children)
    .filter(({ id, type, componentFlag }) => Number(id) && type !== 'link' && !componentFlag)
  const linked = all.filter(({ type }) => type === 'locallink')
  const content = `这里还关联了${linked.length}份别的文档，也一起公开吗？`
  const isWhole = linked.length > 0 && (await confirmed({ content, cancelText: '不公开' }))
  let refused = 0
  for (const { id, type } of all) {
    if (type && !isWhole) continue
    // What was only linked stays in its own organisation.
    const change = { isDraft: false, ...(!type && { organizeId }) }
    if (!isOk(await rewrite(id!, change))) refused++
  }
  return refused
}
