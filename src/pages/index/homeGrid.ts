import type { ToolEntry } from '@/records/toolCatalogue'
import type { Id } from '@/backend/operations'
import type { Launchable } from '@/records/launchTool'

/** A tile of the home page. */
export interface HomeItem extends Launchable {
  pic?: string
  icon?: string
  /** What it is good for, in a few words. */
  hint?: string
}

export interface HomeGroup {
  name: string
  child: HomeItem[]
}

const specialTitles = /AI充值|全工具|全游戏|使用导览|创新馆|开心馆|成才馆|三馆|素养库/

/** Special tiles can't be kept among the user's own tools. */
export const isSpecial = ({ modeId, title }: HomeItem) => !modeId || specialTitles.test(title)

export const isSameTool = (one: { modeId?: Id }, other: { modeId?: Id }) =>
  String(one.modeId ?? '') === String(other.modeId ?? '')

export const pictureOf = ({ pic, icon = '' }: HomeItem) =>
  pic || (/^https?:/.test(icon) ? icon : '/static/tool/page.svg')

/** A tile as the user's own list of tools keeps it. */
export function toolOf(item: HomeItem): ToolEntry & { id?: Id } {
  const {
    title,
    type = '',
    subMain = '',
    modeId = '',
    cateId = '',
    key = '',
    link,
    path,
    id,
  } = item
  return {
    title,
    type: type === 'page' ? 'link' : type,
    subMain,
    modeId: String(modeId),
    cateId: String(cateId),
    key: String(key),
    link: link || path || '',
    ...(id ? { id } : {}),
  }
}
