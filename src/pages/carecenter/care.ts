import { dataOf } from '@/backend/answers'
import { cmsPage, type Id } from '@/backend/operations'
import { openTarget } from '@/platform/pages'
import { toast } from '@/platform/dialogs'
import { parseStored } from '@/text/storedText'

// The care centre is made of pages that editors keep.

export interface CareModule {
  color: string
  icon: string
  title: string
  desc: string
}

export interface TimelineItem {
  title: string
  path?: string
}

export interface CareStage {
  title: string
  bg: string
  color: string
  items: TimelineItem[]
}

/** Cards, and before the page of the first one. */
export const MODULES = 300
export const LIFELINE = 1034
export const STAGES = 1031
export const PASSAGES = 1033

/** A page whose text is a list. */
export async function readList<T>(key: Id): Promise<{ title: string; list: T[] }> {
  const { title, content } = (await dataOf(cmsPage(key))).info
  const list = parseStored<T[]>(content)
  return { title, list: Array.isArray(list) ? list : [] }
}

export function open(path = '') {
  if (path && !openTarget(path)) toast('链接无效')
}
