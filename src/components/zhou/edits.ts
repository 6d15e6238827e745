import { sectionKeys, sectionList, type SectionList } from '@/records/assemblyLineTools'
import type { AxisItem } from './menu'

export type SectionEdit = 'up' | 'down' | 'remove'

/**
 * Moves a section one place among those shown, or takes it out. Undefined when there is nothing to
 * do. Saved sections that the menu no longer has keep their place.
 */
export function editSections(
  menu: AxisItem[],
  saved: SectionList | undefined,
  shown: string[],
  key: string,
  edit: SectionEdit,
): Required<SectionList> | undefined {
  const keys = [...(saved ? sectionKeys(menu, saved) : shown)]
  const place = keys.indexOf(key)
  if (place < 0) return undefined
  if (edit === 'remove') {
    keys.splice(place, 1)
    return sectionList(menu, keys)
  }
  const neighbour = shown[shown.indexOf(key) + (edit === 'up' ? -1 : 1)]
  const other = neighbour === undefined ? -1 : keys.indexOf(neighbour)
  if (!shown.includes(key) || other < 0) return undefined
  ;[keys[place], keys[other]] = [keys[other]!, keys[place]!]
  return sectionList(menu, keys)
}
