import { shallowRef } from 'vue'
import { findFolder, mayTake, type Folder, type Movable } from '@/records/folderTree'

/**
 * Dragging with a mouse onto whatever names a folder in `data-id`. `move` runs when it lets go over one
 * that may take the thing.
 */
export function useDropping<T extends Movable>(
  tree: () => Folder,
  move: (moved: T, to: Folder) => unknown,
) {
  const dragged = shallowRef<T>()
  let place: HTMLElement | undefined

  function mark(next?: HTMLElement) {
    place?.removeAttribute('data-drop')
    next?.setAttribute('data-drop', '')
    place = next
  }

  function folderAt({ target }: DragEvent) {
    const element = (target as Element).closest<HTMLElement>('[data-id]') ?? undefined
    const folder = findFolder(tree(), element?.dataset.id ?? '')
    const takes = !!dragged.value && !!folder && mayTake(tree(), folder, dragged.value)
    mark(takes ? element : undefined)
    return takes ? folder : undefined
  }

  return {
    /** What is being dragged; undefined when it was let go. */
    drag(moved?: T) {
      dragged.value = moved
      mark()
    },
    dragover(event: DragEvent) {
      if (folderAt(event)) event.preventDefault() // it may be dropped here
    },
    drop(event: DragEvent) {
      const folder = folderAt(event)
      const moved = dragged.value
      mark()
      if (!folder || !moved) return
      event.preventDefault()
      void move(moved, folder)
    },
  }
}
