import { answered, isOk } from '@/backend/answers'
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

/** A page whose text is a list; undefined when it can't be read or is none. */
export async function readList<T>(key: Id): Promise<{ title: string; list: T[] } | undefined> {
  const answer = await answered(cmsPage(key))
  if (!isOk(answer)) return undefined
  const list = parseStored<T[]>(answer.data.info.content)
  return Array.isArray(list) ? { title: answer.data.info.title, list } : undefined
}

export function open(path = '') {
  if (path && !openTarget(path)) toast('链接无效')
}
