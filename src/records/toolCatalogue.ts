import type { Article, Id } from '@/backend/operations'
import { readPageText } from '@/backend/pageText'
import { modeIds } from '@/settings/catalogue'
import { parseAudio } from './audioLink'
import { kept } from './kept'

/** One line of the tool catalogue. */
export interface Tool {
  group: string
  title: string
  /** The tenant that owns the mode; "game" for games. */
  subMain: string
  modeId: string
  /** The category above the mode. */
  cateId: string
  /** A kind of document, or what else a tap opens. */
  type: string
  /** The part of the group it is listed under. */
  fenlei: string
  /** Of an article: its id. */
  key: string
  link: string
  merId: string
}

/** Reads tool lines; lines without a group are notes. */
export function parseTools(text: string): Tool[] {
  return text
    .split(/\r?\n/)
    .map((line) => line.split(',').map((field) => field.trim()))
    .filter(([group]) => group)
    .map(([group = '', title = '', subMain = '', modeId = '', cateId = '', ...rest]) => {
      const [type = '', fenlei = '', key = '', , link = '', merId = ''] = rest
      return { group, title, subMain, modeId, cateId, type, fenlei, key, link, merId }
    })
}

const withdrawn = '五种工具类型,流程标尺,corvessa,171075,122322,zuhe,五种工具类型,,——'

/** The catalogue is kept in two pages; the first one counts only when it holds more than a note. */
export function joinCatalogue(first: string, second: string): string {
  if (first.length <= 10) return second
  const current = first.replace(new RegExp(`${withdrawn}.*\\n?`), '')
  return `${current.replaceAll('五种工具类型', '四种工具类型')}\n${second}`
}

/** The page with the games to choose from. */
export const GAMES_PAGE = 1023

/** All tools in the order of the catalogue, as it is now. */
export const readTools = async () =>
  parseTools(joinCatalogue(...(await Promise.all([readPageText(31), readPageText(6)]))))
/** The same, read once. */
export const loadTools = kept(readTools)

export interface ToolGroup {
  name: string
  child: Tool[]
}

/** Tools under the groups they name, both in catalogue order. */
export function toolGroups(tools: Tool[], by: 'group' | 'fenlei' = 'group'): ToolGroup[] {
  const groups = new Map<string, Tool[]>()
  for (const tool of tools) {
    const group = groups.get(tool[by])
    if (group) group.push(tool)
    else groups.set(tool[by], [tool])
  }
  return [...groups].map(([name, child]) => ({ name, child }))
}

/** Ways to make a record that stand in no catalogue. */
const unlisted: Record<string, string> = { [modeIds.answerBook]: '答案书', 0: '学习消化' }

/** What records were made with. Lines without a mode are articles and pages: no record was. */
export const toolsByMode = (tools: Tool[]): Map<string, Tool> =>
  new Map(
    tools
      .toReversed()
      .filter(({ modeId }) => Number(modeId))
      .map((tool) => [tool.modeId, tool]),
  )

/** Mode ids and the names they are listed under. */
export const modeNames = (tools: Tool[]): Map<string, string> =>
  new Map([
    ...Object.entries(unlisted),
    ...[...toolsByMode(tools)].map(([modeId, { title }]) => [modeId, title] as const),
  ])

/** The name of the tool that a record was made with; "" when nothing names it. */
export function modeNameOf(
  record: Partial<Pick<Article, 'audio'>>,
  names: Map<string, string>,
  isStudyFirst = false,
) {
  const { modeId, parentId, studyId } = parseAudio(record.audio)
  const study = studyId ? '学习消化' : ''
  // A day of a diary is made with no tool at all.
  const isMade = Number(modeId) || Number(parentId)
  return (isStudyFirst && study) || (isMade && names.get(modeId || parentId)) || study
}

/** What the user's own short list of tools keeps of each. */
export type ToolEntry = Pick<Tool, 'title' | 'subMain' | 'type' | 'key' | 'link'> & {
  modeId: Id
  cateId: Id
}

export const toolEntry = ({
  title,
  subMain,
  modeId,
  cateId,
  type,
  key,
  link,
}: Tool): ToolEntry => ({
  title,
  subMain,
  modeId,
  cateId,
  type,
  key,
  link,
})

/** Tools whose title holds the text, in upper case or in lower case. */
export function searchTools(groups: ToolGroup[], text: string): ToolGroup[] {
  const wanted = text.toLowerCase()
  return groups
    .map(({ name, child }) => ({
      name,
      child: child.filter(({ title }) => title.toLowerCase().includes(wanted)),
    }))
    .filter(({ child }) => child.length)
}
