import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsPage, type Id } from '@/backend/operations'
import { unchanged, updateJsonRecord } from '@/backend/userData'
import { toast } from '@/platform/dialogs'
import { parseStored } from '@/text/storedText'

// The sections that a user chose for the first series of the navigation axis, assembly lines among them.

interface MenuNode {
  key?: string
  child?: MenuNode[]
}

/** The user's own order of the first series, and what they took out of it. */
export interface SectionList {
  data?: string[]
  deleted?: string[]
}

/** Before the id in the key of an assembly line's section. */
export const LINE_KEY = 'my-assemblyLine-'

/** Every key of a menu, an entry before those below it. */
export const getAllKeys = (nodes: MenuNode | MenuNode[]): string[] =>
  [nodes].flat().flatMap(({ key, child }) => [...(key ? [key] : []), ...getAllKeys(child ?? [])])

/**
 * Which sections the first series shows, in order: the saved ones, then those that have come into the
 * menu since. Without a saved list, the menu's own.
 */
export function sectionKeys(menu: MenuNode[], saved?: SectionList | string[]): string[] {
  const own = (menu[0]?.child ?? []).flatMap(({ key }) => key ?? [])
  if (!saved) return own
  // Stored lists were once just the keys.
  const { data = [], deleted = [] } = Array.isArray(saved) ? { data: saved } : saved
  const known = new Set([...data, ...deleted])
  // What is new inside a section is seen there.
  return [...new Set(data), ...own.filter((key) => !known.has(key))]
}

/** What to store for this choice of sections; sections that stay out are remembered, new ones aren't. */
export function sectionList(menu: MenuNode[], keys: string[]): Required<SectionList> {
  const own = getAllKeys(menu[0]?.child ?? [])
  return { data: keys, deleted: own.filter((key) => !keys.includes(key)) }
}

/** Changes the sections; `change` gives undefined when there is nothing to do. */
async function changeSections(change: (keys: string[]) => string[] | undefined): Promise<boolean> {
  const page = await answered(cmsPage(57))
  if (!isOk(page)) return showRefusal(page)
  const menu = parseStored<MenuNode[]>(page.data.info.content) ?? []
  let isChanged = false
  const answer = await answered(
    updateJsonRecord<SectionList | string[]>('myFluent', (stored) => {
      const keys = change(sectionKeys(menu, stored))
      isChanged = !!keys
      return keys ? sectionList(menu, keys) : unchanged
    }),
  )
  return isOk(answer) ? isChanged : showRefusal(answer)
}

/** Puts an assembly line before the user's other sections; true when it wasn't there and was saved. */
export async function AddMyFluent(id: Id): Promise<boolean> {
  const key = `${LINE_KEY}${id}`
  let isDouble = false
  const isSaved = await changeSections((keys) => {
    isDouble = keys.includes(key)
    return isDouble ? undefined : [key, ...keys]
  })
  if (isDouble) toast('重复添加', { icon: 'success', duration: 2000 })
  return isSaved
}
