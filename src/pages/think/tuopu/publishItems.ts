import { isOk } from '@/backend/answers'
import { confirmed } from '@/platform/dialogs'
import { readRecord, rewrite } from '@/records/rewrite'
import type { Item, TopologyDocument } from './useTopology'

/** Those that only their author reads. */
async function hiddenOf(items: Item[]): Promise<Item[]> {
  const found = await Promise.all(items.map(({ id }) => readRecord(id!)))
  return items.filter((_, at) => isOk(found[at]!) && found[at]!.data.info.isDraft)
}

/** Opens the documents of the items with their topology; gives how many were refused. */
export async function publishItems({ opened, steps }: TopologyDocument): Promise<number> {
  const { id: publishedWith, organizeId } = opened.value!.article
  // Articles of the library are no documents of ours.
  const all = steps.value
    .flatMap(({ children = [] }) => children)
    .filter(({ id, type, componentFlag }) => Number(id) && type !== 'link' && !componentFlag)
  const hidden = await hiddenOf(all.filter(({ type }) => type === 'locallink'))
  const content = `这里还关联了${hidden.length}份别的文档，也一起公开吗？`
  const isWhole = hidden.length > 0 && (await confirmed({ content, cancelText: '不公开' }))
  let refused = 0
  for (const item of all) {
    const { id, type } = item
    if (type && !(isWhole && hidden.includes(item))) continue
    // What was only linked stays in its own organisation.
    const change = { isDraft: false, publishedWith, ...(!type && { organizeId }) }
    if (!isOk(await rewrite(id!, change))) refused++
  }
  return refused
}
