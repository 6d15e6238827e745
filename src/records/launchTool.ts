import { isOk } from '@/backend/answers'
import type { Category, Id } from '@/backend/operations'
import { tenantCategory } from '@/backend/tenants'
import { tongji } from '@/backend/utility'
import { toast, whileHere } from '@/platform/dialogs'
import { openTarget } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { globalData } from '@/settings/globalData'
import { ownTenant } from '@/settings/settings'
import { store } from '@/session/store'
import { kindOf, type Route } from './documentKinds'
import { parseRemark } from './modes'
import { openRoute } from './openRecord'

/** Anything a tap launches: a line of the catalogue, a tile of the home page, a search result. */
export interface Launchable {
  title: string
  type?: string
  subMain?: string
  modeId?: Id
  cateId?: Id
  /** Of an article: its id. */
  key?: Id
  id?: Id
  /** An address, of a page or of a site. */
  link?: string
  path?: string
}

/** What a tool opens; an address stands as it is, undefined means that the tool must be looked up first. */
export function toolRoute(tool: Launchable): Route | { address: string } | undefined {
  const { title, type = '', modeId = '', cateId = 0, key, id, link = '', path = '' } = tool
  const address = (path || link).replace(globalData.h5Domain, '')
  switch (type) {
    case 'book':
    case 'books':
      return { path: 'pages/study/index', query: { cateId, selname: title, type } }
    case 'list':
      return undefined
    case 'article':
      return { path: 'pages/help/detail', query: { id: key || id || '', cateId } }
    case 'page':
    case 'link':
      return { address }
  }
  if (type === 'game' || tool.subMain === 'game') {
    if (address === 'allGames') return { path: 'pages/alltool/index', query: { type: 'games' } }
    return address ? { address } : { path: 'pages/game/index', query: { name: modeId || key } }
  }
  const start = kindOf(type)?.start
  return start?.({ modeId, cateId }) ?? { path: 'pages/modeIndex/index', query: { modeId, cateId } }
}

/** A list of lessons finds in the storage how they are studied; the category above says by which words. */
export function lessonsRoute(
  title: string,
  { remark, pic = '' }: Category,
  ids: { thinkId?: Id; cateId: Id; pid: Id },
): Route {
  const { keywords } = parseRemark(remark)
  setStorage('studyParam', JSON.stringify({ keywords, ...ids }))
  return { path: 'pages/kaiwei/detail', query: { id: 0, title, pic } }
}

/** The reading list of a study category. */
export const studyRoute = (category: Category, pid: Id): Route =>
  lessonsRoute(category.name, category, { thinkId: category.key, cateId: category.id, pid })

/** What a tap on a tool does. */
export async function launchTool(tool: Launchable): Promise<boolean> {
  tongji(store.uid, tool.title, 'tap')
  const route = toolRoute(tool)
  if (route && 'address' in route) {
    const isOpen = openTarget(route.address)
    if (!isOpen) toast('链接无效')
    return isOpen
  }
  if (route) return openRoute(route)
  const category = () => tenantCategory(tool.subMain || ownTenant, tool.modeId ?? '')
  const answer = await whileHere(() => category().catch(() => null), '加载中')
  return isOk(answer)
    ? openRoute(studyRoute(answer.data.info, tool.cateId ?? 0))
    : openRoute(undefined)
}
