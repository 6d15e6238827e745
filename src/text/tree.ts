/** The first node with that very id, each node before its children; null when there is none. */
export function findNode<T extends { id: unknown; children?: T[] }>(
  tree: T[],
  id: unknown,
): T | null {
  for (const node of tree) {
    const found = node.id === id ? node : findNode(node.children ?? [], id)
    if (found) return found
  }
  return null
}

/** The ancestors of a node in a flat list, from the top one down to its parent. */
export function findAllParents<T extends { id: unknown; pid: unknown }>(
  list: T[],
  node: T | null | undefined,
  rootPid: unknown = 0,
): T[] {
  const parents: T[] = []
  let current = node
  while (current) {
    const { pid } = current
    current = list.find((item) => item.id === pid)
    // A damaged list may lead in a circle.
    if (!current || parents.includes(current)) break
    parents.unshift(current)
    if (current.pid === rootPid) break
  }
  return parents
}
