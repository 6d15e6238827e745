import { documentAt, publishLinked } from '@/documents/publishLinked'
import type { Item } from './topology'
import type { TopologyDocument } from './useTopology'

const documentOf = ({ type, link = '', id }: Item) =>
  Number(type === 'link' ? documentAt(link) : id) || 0

/** Opens the documents of the items with their topology; gives how many were refused. */
export function publishItems({
  opened,
  steps,
}: Pick<TopologyDocument, 'opened' | 'steps'>): Promise<number> {
  // Articles of the library are no documents of ours.
  const items = steps.value
    .flatMap(({ children = [] }) => children)
    .filter((item) => documentOf(item) && !item.componentFlag)
  // Friends write the items, too: no item of theirs makes a part of this topology of a diary, or of a part of
  // another one, that is only linked.
  const linked = new Set(items.filter(({ type }) => type).map(documentOf))
  const ids = [...new Set(items.map(documentOf))]
  return publishLinked(
    opened.value!.article,
    ids.map((id) => ({ id, isInStep: !linked.has(id) })),
  )
}
