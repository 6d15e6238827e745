import type { Article, Id } from '@/backend/operations'
import { LINE_KEY, sectionKeys, type SectionList } from '@/records/assemblyLineTools'
import type { Favourite } from '@/records/favourites'
import { twoWay } from '@/records/twoWay'
import { formatTitle } from '@/text/html'
import type { IconName } from '@/ui/icons'
import type { ItemPath } from './usePanel'

/** An entry of the navigation axis. One with `child` is a category, one without is a leaf. */
export interface AxisItem {
  title: string
  key?: string
  child?: AxisItem[]
  link?: string
  /** Says how the entry opens: "charge", "article", "link", a kind of document ... */
  type?: string
  /** "pc": beside the menu on wide windows; "none": always a page of its own. */
  showOnRight?: string
  icon?: string
  modeId?: Id
  cateId?: Id
  /** Only entries that stand for a record have one. */
  id?: Id
  /** The record or the favourite that the entry opens. */
  record?: Article
  favourite?: Favourite
}

export const SERIES_TITLE = '我的流水线'
const RECENT_KEY = 'recent-thoughts'
export const TOOLS_KEY = 'common-tools'
export const FILES_KEY = 'common-files'

/** The first entry with each key, at any depth of any series. */
function indexOf(menu: AxisItem[]): Map<string, AxisItem> {
  const index = new Map<string, AxisItem>()
  const walk = (items: AxisItem[]) => {
    for (const item of items) {
      if (item.key && !index.has(item.key)) index.set(item.key, item)
      walk(item.child ?? [])
    }
  }
  walk(menu)
  return index
}

/** What the user's own series is made of, besides the menu. */
export interface OwnRecords {
  sections?: SectionList
  /** Undefined while the user has no list of their own: then the menu's examples stay. */
  tools?: AxisItem[]
  /** Ids of the files in the order the user gave them. */
  order?: Id[]
  files?: AxisItem[]
  recents?: AxisItem[]
  /** Sections made from assembly lines, by key. */
  lines?: AxisItem[]
}

/** New files come first, then those that the user has put in order. */
function orderFiles(files: AxisItem[], order: Id[] = []): AxisItem[] {
  const ids = order.map(String)
  const byId = new Map(files.map((file) => [String(file.id), file]))
  return [
    ...files.filter(({ id }) => !ids.includes(String(id))),
    ...ids.flatMap((id) => byId.get(id) ?? []),
  ]
}

const isEmpty = ({ child }: AxisItem) => child?.length === 0

/** The tree that the axis shows: the user's own series, then the menu's others. */
export function buildTree(menu: AxisItem[], own: OwnRecords = {}): AxisItem[] {
  const [first, ...rest] = menu
  if (!first) return []
  const index = indexOf(menu)
  for (const line of own.lines ?? []) index.set(line.key!, line)
  const filled: Record<string, AxisItem[] | undefined> = {
    [TOOLS_KEY]: own.tools?.map((tool) => ({ ...tool, title: `🔑 ${tool.title}` })),
    [FILES_KEY]: own.files && orderFiles(own.files, own.order),
    [RECENT_KEY]: own.recents,
  }
  const sections = own.sections
    ? sectionKeys(menu, own.sections).flatMap((key) => index.get(key) ?? [])
    : (first.child ?? [])
  const child = sections.map((section) => {
    const children = filled[section.key ?? '']
    return children ? { ...section, child: children } : section
  })
  // A newcomer's menu doesn't begin with what is still empty.
  if (!own.sections) child.sort((one, other) => Number(isEmpty(one)) - Number(isEmpty(other)))
  return [{ key: 'mine', title: SERIES_TITLE, child }, ...rest]
}

export const shownSections = ([mine]: AxisItem[]) =>
  (mine?.child ?? []).flatMap(({ key }) => key ?? [])

export const recentSection = ([mine]: AxisItem[]) =>
  mine?.child?.find(({ key }) => key === RECENT_KEY)

/** Entries for records. A list that begins with somebody else's record is not shown. */
export function recordItems(records: Article[], uid: string, mark: '📄' | '⭐'): AxisItem[] {
  if (records[0] && String(records[0].uid) !== uid) return []
  return records.map((record) => ({
    id: record.id,
    title: `${mark} ${formatTitle(record.title) || '未命名'}`,
    record: { ...record, content: undefined },
  }))
}

const favouriteMarks = { Item: '🏢', Project: '📆', Think: '⭐', Meeting: '📋' }

export const favouriteItems = (favourites: Favourite[]): AxisItem[] =>
  favourites.map((favourite) => ({
    id: favourite.id,
    key: 'common-files-project',
    title: `${favouriteMarks[favourite.type]} ${favourite.title}`,
    favourite,
  }))

const numerals = '③④⑤⑥⑦⑧⑨⑩⑪⑫⑬⑭⑮⑯'

/** The section of an assembly line: its lesson, its tools and the records bound to it. */
export function lineSection(
  line: { id: Id; title: string; extJson?: Record<string, unknown> },
  bound: Pick<Article, 'id' | 'title'>[],
): AxisItem {
  const { id, title, extJson = {} } = line
  const child: AxisItem[] = [
    {
      title: '① 内容教学',
      key: 'assemblyLine-introduction',
      link: `/pages/help/detail?id=${id}&cateId=0&type=assembly`,
      showOnRight: 'pc',
    },
  ]
  if (extJson.UsingToolsFlag === true || extJson.modeDataTuopu === extJson.modeData) {
    child.push({
      title: '② 方法工具',
      key: 'assemblyLine-tools',
      type: 'tuopu',
      modeId: id,
      cateId: 0,
      link: `/pages/modeIndex/index?modeId=${id}&cateId=0&type=assembly`,
      showOnRight: 'pc',
    })
    child.push(
      ...bound.map((record, place) => ({
        title: `${numerals[place] ?? '·'} ${/-([^-]+)$/.exec(record.title)?.[1] ?? '双运线打卡'}`,
        key: 'assemblyLine-twoWay',
        ...twoWay,
        link: `/pages/think/project?id=${record.id}&cateId=${twoWay.modeId}&pid=${twoWay.cateId}`,
        showOnRight: 'pc',
      })),
    )
  }
  return { title, key: `${LINE_KEY}${id}`, child }
}

const marks: Record<string, IconName> = {
  '🔑': 'edit',
  '📄': 'document',
  '⭐': 'star',
  '🏢': 'grid',
  '📆': 'calendar',
  '📋': 'users',
}

/** Entry titles begin with a mark for their kind; on screen it is a line icon. */
export function splitTitle(title: string): { icon?: IconName; text: string } {
  const cut = title.indexOf(' ')
  const icon = marks[title.slice(0, cut)]
  return icon ? { icon, text: title.slice(cut + 1).trim() } : { text: title }
}

const isSameEntry = (one: AxisItem) => (other: AxisItem) =>
  one.id || other.id ? one.id === other.id : one.key === other.key && one.title === other.title

/** Where the entry that stood at a place stands now; [] when it has gone, undefined when there was none. */
export function movedPath(path: ItemPath, before: AxisItem[], now: AxisItem[]) {
  const moved: ItemPath = []
  for (const place of path) {
    const entry = before[place]
    if (!entry) return undefined
    const found = now.findIndex(isSameEntry(entry))
    if (found < 0) return []
    moved.push(found)
    before = entry.child ?? []
    now = now[found]!.child ?? []
  }
  return moved
}
