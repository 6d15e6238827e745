import { isOk } from '@/backend/answers'
import { confirmed } from '@/platform/dialogs'
import { readRecord, rewrite } from '@/records/rewrite'
import type { Item } from './topology'
import type { TopologyDocument } from './useTopology'
import { marks } from '@/records/marks'

/**
 * Whether its document was made for a step, and whether only its author reads it. Friends write the items, too:
 * no item of theirs makes a part of this topology of a diary, or of a part of another one, that is only linked.
 */
async function lookAt({ id }: Item, items: readonly Item[]) {
  const answer = await readRecord(id!)
  const info = isOk(answer) ? answer.data.info : undefined
  const isLinked = items.some((item) => item.type && Number(item.id) === Number(id))
  const isPart = !isLinked && (!info || info.descript === marks.part)
  return { id: id!, isPart, isHidden: !!info?.isDraft }
}

/** Opens the documents of the items with their topology; gives how many were refused. */
export async function publishItems({
  opened,
  steps,
}: Pick<TopologyDocument, 'opened' | 'steps'>): Promise<number> {
  const { id: publishedWith, organizeId } = opened.value!.article
  // Articles of the library are no documents of ours.
  const items = steps.value
    .flatMap(({ children = [] }) => children)
    .filter(({ id, type, componentFlag }) => Number(id) && type !== 'link' && !componentFlag)
  const all = await Promise.all(items.map((item) => lookAt(item, items)))
  const hidden = all.filter(({ isPart, isHidden }) => !isPart && isHidden)
  const content = `这里还关联了${hidden.length}份别的文档，也一起公开吗？`
  const isWhole = hidden.length > 0 && (await confirmed({ content, cancelText: '不公开' }))
  let refused = 0
  for (const { id, isPart, isHidden } of all) {
    if (!isPart && !(isWhole && isHidden)) continue
    // What was only linked stays in its own organisation.
    const change = { isDraft: false, publishedWith, ...(isPart && { organizeId }) }
    if (!isOk(await rewrite(id, change))) refused++
  }
  return refused
}
