import type { Id } from '@/backend/operations'
import { goBack } from '@/platform/pages'
import { setStorage } from '@/platform/storage'

/** Takes a chosen article back to the document that asked for it; `documents/useReading` opens it there. */
export function handBack({ id, title }: { id: Id; title: string }, steps = 2): void {
  setStorage('randid', id)
  setStorage('randtitle', title)
  goBack(steps)
}
