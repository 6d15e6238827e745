/*
 * Keeps a list of chosen tools in the user's ext data: one function reads it, the other puts a
 * tool in front, and both drop stored entries without a text title and type.
 */
import { answered, isOk } from '@/backend/answers'
import { userDetail } from '@/backend/operations'
import { updateUserExt } from '@/backend/userData'
import { store } from '@/session/store'
import { toolEntry, type Tool } from './toolCatalogue'

const KEY = 'myRecentmodule'

function isTool(entry: unknown): entry is Tool {
  const { title, type } = (entry ?? {}) as Partial<Tool>
  return typeof title === 'string' && typeof type === 'string'
}
const toolsIn = (stored: unknown): Tool[] => (Array.isArray(stored) ? stored.filter(isTool) : [])

/** The tools that this person chose for their cells, the last one first. */
export async function recentTools(): Promise<Tool[]> {
  const user = await answered(userDetail(store.token))
  return isOk(user) ? toolsIn(user.data.ext?.[KEY]) : []
}

export const noteRecentTool = (tool: Tool) =>
  updateUserExt((ext) => {
    // Dropping the entry of the same title first moves a tool chosen again to the front instead of
    // listing it twice.
    const others = toolsIn(ext[KEY]).filter(({ title }) => title !== tool.title)
    ext[KEY] = [{ ...toolEntry(tool), fenlei: tool.fenlei }, ...others]
  })
