import { toolGroups, type Tool, type ToolGroup } from '@/records/toolCatalogue'

/** A stretch of the catalogue: tools under their small headings. */
export interface Section {
  name: string
  parts: ToolGroup[]
}

/** Tools by their sub-group; those named by a number come first, in their order. */
export function partsOf(tools: Tool[]): ToolGroup[] {
  const parts = toolGroups(tools, 'fenlei')
  const isNumber = ({ name }: ToolGroup) => /^(0|[1-9]\d*)$/.test(name)
  const numbered = parts.filter(isNumber).sort((a, b) => Number(a.name) - Number(b.name))
  return [...numbered, ...parts.filter((part) => !isNumber(part))]
}

export const sectionsOf = (tools: Tool[]): Section[] =>
  toolGroups(tools).map(({ name, child }) => ({ name, parts: partsOf(child) }))

const model = '模型'

/**
 * The first tools whose title holds the text, in any letter case. A tool that is listed both as "X"
 * and as "X模型" is named once.
 */
export function suggestTools(tools: Tool[], text: string, most = 7): Tool[] {
  const wanted = text.trim().toLowerCase()
  const taken = new Set<string>()
  const isNew = ({ title }: Tool) => {
    if ([title, title + model, title.replace(model, '')].some((name) => taken.has(name)))
      return false
    taken.add(title)
    return true
  }
  return wanted
    ? tools
        .filter((tool) => tool.title.toLowerCase().includes(wanted) && isNew(tool))
        .slice(0, most)
    : []
}

/** How the literacy tools of a menu are arranged; places count from 1. */
export interface MenuLayout {
  title: string
  tool?: { title: string; child: { title: string; start: number; end: number }[] }[]
  game?: { title: string; series: number[] }[]
}

export interface Menu {
  name: string
  /** The name of the menu above. */
  pname?: string
  /** Given for the literacy menus; "1" asks for a layout. */
  index2?: string
}

const literacy = '素养工具'
const gameMenus = ['开心馆游戏', '螺旋游戏']
const menuName = ({ name, pname, index2 }: Menu) => (index2 && pname) || name

/** The tools that a menu entry stands for. */
export const toolsOfMenu = (tools: Tool[], menu: Menu): Tool[] =>
  menu.index2
    ? tools.filter(
        ({ group, ...fields }) =>
          group === literacy && Object.values(fields).includes(menuName(menu)),
      )
    : tools.filter(({ group }) => group === menu.name)

/** Arranges the tools of a menu, by its layout if it has one. */
export function arrange(tools: Tool[], menu: Menu, layouts: MenuLayout[]): Section[] {
  const parts = partsOf(tools)
  const layout =
    menu.index2 === '1' ? layouts.find(({ title }) => title === menuName(menu)) : undefined
  if (!layout) return parts.length ? [{ name: '', parts }] : []

  const listed = parts[0]?.child ?? []
  const at = (places: number[]) => places.flatMap((place) => listed[place - 1] ?? [])
  if (gameMenus.includes(menu.name)) {
    const series = layout.game?.find(({ title }) => title === menu.name)?.series
    return series ? [{ name: '', parts: [{ name: menu.name, child: at(series) }] }] : []
  }
  return (layout.tool ?? []).map(({ title, child }) => ({
    name: title,
    parts: child.map(({ title: name, start, end }) => ({
      name,
      child: listed.slice(Math.max(0, start - 1), end),
    })),
  }))
}
