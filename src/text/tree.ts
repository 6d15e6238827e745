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
