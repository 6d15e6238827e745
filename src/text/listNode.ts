/** A list whose elements are moved by their places; a move that makes no sense changes nothing. */
export class ListNode<T> {
  private items: T[] = []

  init(list: T[]) {
    this.items.push(...list)
  }

  insert(item: T) {
    this.items.push(item)
  }

  /** Puts the element right after the one at that place. */
  addNodeByIndex(place: number, item: T) {
    if (place in this.items) this.items.splice(place + 1, 0, item)
  }

  deleteByIndex(place: number) {
    if (place in this.items) this.items.splice(place, 1)
  }

  /** Moves an element to right after a later one. */
  moveForwardByIndex(from: number, to: number) {
    if (to > from) this.move(from, to, to)
  }

  /** Moves the earlier element `to` to right after the one at `from`, which so comes one place earlier. */
  moveBackwardByIndex(from: number, to: number) {
    if (to < from) this.move(to, from, from)
  }

  getList(): T[] {
    return [...this.items]
  }

  private move(from: number, after: number, to: number) {
    if (!(from in this.items) || !(after in this.items)) return
    const [item] = this.items.splice(from, 1)
    this.items.splice(to, 0, item as T)
  }
}
