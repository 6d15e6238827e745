import { readPageText } from '@/backend/pageText'
import type { ToolOptions } from '@/records/chooseTool'
import { addCustomModel } from '@/records/library'
import { recentTools } from '@/records/recentTools'
import {
  GAMES_PAGE,
  loadTools,
  parseTools,
  toolGroups,
  type Tool,
  type ToolGroup,
} from '@/records/toolCatalogue'
import { globalData } from '@/settings/globalData'

/** What a document can be linked with: other lines of the catalogue are articles, lists and sites. */
const linkable = new Set([
  'liushui',
  'tucao',
  'project',
  'quanjing',
  'zuhe',
  'game',
  'hetu',
  'tuopu',
  'flow',
])
const isLinkable = ({ type, subMain }: Tool, kinds: readonly string[]) =>
  linkable.has(type.replace(/\d/g, '')) || subMain === 'game' || kinds.includes(type)

/** Tools that were chosen last; a search finds them in their own groups. */
export const RECENT = '最近使用'
/** Under this name the catalogue shows all its groups. */
export const ALL = '全部'

/** The tools to choose from, under the names of their groups. */
export async function toolsToChoose({
  recent = 0,
  pageKey,
  kinds = [],
  hasGames = false,
  fits = () => true,
}: ToolOptions): Promise<ToolGroup[]> {
  const [tools, games, custom, last] = await Promise.all([
    pageKey ? readPageText(pageKey).then(parseTools) : loadTools(),
    hasGames ? readPageText(GAMES_PAGE).then(parseTools) : [],
    addCustomModel(),
    recent && !globalData.configData.isOrganization ? recentTools() : [],
  ])
  const isOffered = (tool: Tool) => isLinkable(tool, kinds) && fits(tool)
  const groups = toolGroups([...parseTools(custom ?? ''), ...tools, ...games].filter(isOffered))
  // They were chosen for other places, too.
  const again = last.filter((tool) => isOffered(tool) && (hasGames || tool.subMain !== 'game'))
  return again.length ? [{ name: RECENT, child: again.slice(0, recent) }, ...groups] : groups
}
