import { buildAddress, parseAddress, type Query } from '@/platform/pages'
import { kindOf } from '@/records/documentKinds'
import { toolRoute } from '@/records/launchTool'
import { splitTitle, type AxisItem } from './menu'

/** Pages that can stand beside the menu; all others open as pages of their own. */
const hostable = new Set(
  `help/detail alltool/tools thinktype/tools kaiwei/detail modeIndex/index viewer/index
  game/scene/cardsSet goods/index mybooks/index square/index myHome/index post/add post/index
  message/index myAssemblyLine/index lawSquare/index index/home index/workspace quality/index
  cloud-document/index private/index my/scoreLogs carecenter/list`
    .split(/\s+/)
    .map((name) => `pages/${name}`),
)

/** What tools are made of besides documents. */
const otherTools = new Set(['model', 'book', 'link'])

export interface HostedPage {
  path: string
  params: Query
}

/** What a tap on an entry does. */
export type Selection =
  | { does: 'nothing' | 'record' | 'charge' | 'post' }
  /** Where a list of lessons leads must be looked up first. */
  | { does: 'lessons' }
  | { does: 'open'; address: string }
  | { does: 'host'; page: HostedPage }

/** Tools carry no link: their kind says where they lead. */
function linkOf(item: AxisItem): Pick<AxisItem, 'link' | 'showOnRight'> {
  const { type = '', link = '' } = item
  if (!kindOf(type) && !otherTools.has(type)) return item
  const route = toolRoute({ ...item, title: splitTitle(item.title).text })
  const showOnRight = type === 'link' ? 'none' : 'pc'
  if (!route) return { link, showOnRight }
  if ('address' in route) return { link: route.address, showOnRight }
  // An assembly line's tools open the same page with a word more.
  const { type: kind = route.query.type } = parseAddress(link).query
  return { link: buildAddress(route.path, { ...route.query, type: kind }), showOnRight }
}

/** Where a link opens: beside the menu when it can stand there and there is room, else as a page. */
function place(item: AxisItem, parentTitle: string, isNarrow: boolean): Selection {
  const { title, key = '', link = '', showOnRight } = item
  const { path, query } = parseAddress(link)
  const isOwnPage = showOnRight === 'none' || (showOnRight === 'pc' && isNarrow)
  if (isOwnPage || !hostable.has(path)) return { does: 'open', address: link }
  const params: Query = { ...query, name: title, componentFlag: 'true' }
  if (key === 'assemblyLine-tools') params.type = 'assembly'
  const isWhole =
    ['全部', '开心馆游戏', '螺旋游戏'].includes(title) && link === '/pages/alltool/tools'
  if (isWhole) params.pname = parentTitle
  if (isWhole || key.indexOf('-system') > 0) params.index2 = '1'
  return { does: 'host', page: { path, params } }
}

export function select(item: AxisItem, parentTitle: string, isNarrow: boolean): Selection {
  if (item.id) return { does: 'record' }
  if (item.type === 'charge' || item.type === 'post') return { does: item.type }
  if (item.type === 'list') return { does: 'lessons' }
  const target = { ...item, ...linkOf(item) }
  return target.link ? place(target, parentTitle, isNarrow) : { does: 'nothing' }
}
