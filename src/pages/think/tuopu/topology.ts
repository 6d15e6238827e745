import type { Id } from '@/backend/operations'
import type { StepNode, StepTree } from '@/documents/stepTree'
import { addressIn, buildAddress, parseAddress, type QueryInput } from '@/platform/pages'
import { documentKinds, kindOf, linkId, plainId } from '@/records/documentKinds'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'

/** What stands in a step: a document, an article, a game or a link. */
export interface Item extends StepNode {
  /** Of its document; 0 until that is made. */
  readonly id?: Id
  readonly moduletype?: string
  readonly modetype?: Id
  readonly cateId?: Id
  readonly type?: 'link' | 'locallink'
  readonly link?: string
  readonly subMain?: string
  readonly componentFlag?: boolean
}

export interface Step extends StepNode {
  readonly children?: readonly Item[]
  /** The kind of its items that name none. */
  readonly moduletype?: string
  /** New items are made in this way of thinking; 0 lets people choose. */
  readonly modetype?: Id
  readonly name?: string
  readonly color?: string
}

export interface Topology extends StepTree<Step> {
  /** "step" shows no items, "label" has tabs in place of the bar. */
  readonly display?: string
}

/** A column shows so many items until it is unfolded. */
export const FOLDED = 7
export const STEP_LIMIT = 36
export const STEP_COLOUR = '#d3effd'

export const isLink = ({ type }: Item) => type === 'link'
/** A place in a template that a game takes. */
export const isGameSlot = ({ modetype }: Item) => modetype === 'series'
export const DRAWING = 'pages/game/scene/drawbody'
export const isDrawing = ({ modetype }: Item) => Number(modetype) === modeIds.bodyDrawing
export const opensElsewhere = (item: Item) => isLink(item) || isGameSlot(item) || isDrawing(item)

const kindIn = (step: Step, item: Item) => item.moduletype || step.moduletype || 'project'

/** What makes the document of an item that has none yet; undefined for an item that needs none. */
export function missingDocument(step: Step, item: Item): { modeId: string } | undefined {
  const modeId = item.modetype ?? step.modetype
  const isMissing = item.id !== undefined && !Number(item.id) && item.moduletype !== 'link'
  return isMissing && Number(modeId) > 0 ? { modeId: String(modeId) } : undefined
}

export interface ShownDocument {
  readonly key: string
  readonly kind: string
  readonly params: QueryInput
}

/** The document of an item as it is shown in the page; undefined when there is nothing to show. */
export function shownDocument(
  step: Step,
  item: Item,
  host: { id: Id; modeId: Id; tableType: string },
): ShownDocument | undefined {
  const { id, nodeKey } = item
  if (!Number(id) || isLink(item)) return undefined
  const kind = kindIn(step, item)
  const key = `${nodeKey}-${id}`
  if (kind === 'article') {
    const { title, subMain, cateId } = item
    return { key, kind, params: { id, title, subMain, cateId, componentFlag: true } }
  }
  const handsOver = categoryIds.handOver.includes(Number(host.modeId))
  const params = {
    thinkID: id,
    componentFlag: true,
    pid: Number(item.cateId) ? item.cateId : undefined,
    cateId: Number(item.modetype ?? step.modetype) ? (item.modetype ?? step.modetype) : undefined,
    tableType: host.tableType,
    displayMode: kind === 'tuopu' ? 'label' : undefined,
    parentTableType: 'tuopu',
    ...(handsOver && { tuopuID: host.id, parentCateId: host.modeId }),
  }
  return { key, kind, params }
}

/** A web address; undefined for anything else. */
export function webAddress(text: string): URL | undefined {
  const typed = addressIn(text)
  if (!/^https?:\/\//i.test(typed)) return undefined
  try {
    return new URL(typed)
  } catch {
    return undefined
  }
}

const isOwnSite = (url: URL) =>
  [globalData.h5Domain, globalThis.location?.origin].some(
    (site) => site && new URL(site).host === url.host,
  )

/** Whether a link leaves the app, so that the person should know where to. */
export function leavesApp(link: string): boolean {
  const url = webAddress(link)
  return !!url && !isOwnSite(url)
}

/** Documents that can stand in a step themselves when their link is pasted. */
const linkable = ['project', 'zuhe', 'tuopu'] as const

/** The item that a pasted address becomes: one of our documents, or a link. */
export function linkedItem(title: string, url: URL): Omit<Item, 'nodeKey'> {
  const { path, query } = parseAddress(url.pathname + url.search)
  const kind = linkable.find((one) => path.toLowerCase().endsWith(documentKinds[one].page))
  const { id = '' } = query
  const plain = Number(kind === 'tuopu' ? plainId(id) : id)
  if (!kind || !isOwnSite(url) || !Number.isSafeInteger(plain) || plain <= 0)
    return { type: 'link', moduletype: 'link', title, link: url.href }
  const ofTopology = { modetype: 'tuopu', cateId: String(categoryIds.roadmaps) }
  return {
    type: 'locallink',
    moduletype: kind,
    title,
    id: plain,
    ...(kind === 'tuopu' && ofTopology),
  }
}

/** The address that opens an item elsewhere; "" while there is nothing behind it. */
export function addressOf(step: Step, item: Item): string {
  const site = globalData.h5Domain
  const { link = '', id = 0, subMain, cateId, modetype = '' } = item
  if (isLink(item)) return link.startsWith('/') ? site + link : link
  if (isDrawing(item)) return `${site}/${DRAWING}`
  const kind = kindIn(step, item)
  const page = kindOf(kind)?.page
  if (!page || !Number(id)) return ''
  if (kind === 'article') return site + buildAddress(page, { id, cateId, subMain })
  const mode = kind === 'tuopu' ? { pid: 0, cateId: modetype } : {}
  return site + buildAddress(page, { id: linkId(kind, id), ...mode })
}
