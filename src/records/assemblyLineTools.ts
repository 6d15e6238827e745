import { isOk } from '@/backend/answers'
import { cmsPage, type Id } from '@/backend/operations'
import { unchanged, updateJsonRecord } from '@/backend/userData'
import { toast } from '@/platform/dialogs'
import { parseStored } from '@/text/storedText'
import { answered } from './rewrite'

export { toggleVideoPreview } from '@/text/videoPreview'

// Assembly lines among the sections of the navigation axis, and the videos in their descriptions.

interface MenuNode {
  key?: string
  child?: MenuNode[]
}

/** The sections a user chose, in order, and those of the menu they left out. */
interface SectionList {
  data?: string[]
  deleted?: string[]
}

export const lineKey = (id: Id) => `my-assemblyLine-${id}`

/** Every key of a menu, an entry before those below it. */
export const getAllKeys = (nodes: MenuNode | MenuNode[]): string[] =>
  [nodes].flat().flatMap(({ key, child }) => [...(key ? [key] : []), ...getAllKeys(child ?? [])])

/** Stored lists were once just the keys. */
const chosenKeys = (stored: SectionList | string[] | undefined, fallback: string[]): string[] => {
  if (!stored) return fallback
  const keys = Array.isArray(stored) ? stored : (stored.data ?? [])
  return [...new Set(keys)]
}

/** Changes the sections; `change` gives undefined when there is nothing to do. */
async function changeSections(change: (keys: string[]) => string[] | undefined): Promise<boolean> {
  const page = await answered(cmsPage(57))
  if (!isOk(page)) return false
  const own = parseStored<MenuNode[]>(page.data.info.content)?.[0]?.child ?? []
  let isChanged = false
  const answer = await answered(
    updateJsonRecord<SectionList | string[]>('myFluent', (stored) => {
      const data = change(
        chosenKeys(
          stored,
          own.flatMap(({ key }) => key ?? []),
        ),
      )
      isChanged = !!data
      if (!data) return unchanged
      return { data, deleted: getAllKeys(own).filter((key) => !data.includes(key)) }
    }),
  )
  return isChanged && isOk(answer)
}

/** Puts an assembly line before the user's other sections; true when it wasn't there and was saved. */
export async function AddMyFluent(id: Id): Promise<boolean> {
  const key = lineKey(id)
  let isDouble = false
  const isSaved = await changeSections((keys) => {
    isDouble = keys.includes(key)
    return isDouble ? undefined : [key, ...keys]
  })
  if (isDouble) toast('重复添加', { icon: 'success', duration: 2000 })
  return isSaved
}

/** Takes a section away; true when the list was saved without it. */
export const delMyFluent = (key: string): Promise<boolean> =>
  changeSections((keys) => keys.filter((entry) => entry !== key))
