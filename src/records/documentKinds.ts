import type { Id } from '@/backend/operations'
import type { QueryInput } from '@/platform/pages'
import { homeGroup } from '@/settings/deployment'
import { globalData } from '@/settings/globalData'
import { AesTools } from '@/text/scramble'
import type { IconName } from '@/ui/icons'

/** Where a tap leads; an id in it is already as the page wants it. */
export interface Route {
  path: string
  query: QueryInput
}

/** A document, and the way of thinking it was made in with the category above that. */
interface Made {
  id: Id
  modeId: Id
  parentId: Id
}

interface DocumentKind {
  page: string
  /** Shows it inside another page; without one it only opens by itself. */
  embeds?: string
  icon: IconName
  /** The kind it is filed as when only its author reads it, and when an organisation does. */
  filedAs?: { own?: string; shared?: string }
  /** What its page is told beside the id, where that isn't its way of thinking. */
  query?: (document: Made) => QueryInput
  /** Where its tool begins, when that isn't the introduction of its way of thinking. */
  start?: (mode: { modeId: Id; cateId: Id }) => Route
  /** The organisation that its documents belong to, whatever organisation their author works in. */
  organizeId?: number
}

const combination = 'pages/think/zuhe'
const project = 'pages/think/project'

/**
 * All kinds of documents, each by the name that records carry. A new kind is a line here and one for
 * its page. Ids of some kinds travel scrambled: `text/scramble` says which.
 */
export const documentKinds = {
  project: { page: project, embeds: project, icon: 'document' },
  zuhe: { page: combination, embeds: combination, icon: 'layers', filedAs: { shared: 'project' } },
  liushui: {
    page: combination,
    embeds: combination,
    icon: 'flow',
    filedAs: { own: 'zuhe', shared: 'project' },
  },
  quanjing: {
    page: 'pages/think/quanjing',
    embeds: combination,
    icon: 'table',
    filedAs: { own: 'zuhe' },
  },
  tucao: { page: combination, embeds: combination, icon: 'bulb' },
  hetu: { page: 'pages/think/hetu', embeds: 'pages/think/hetu', icon: 'compass' },
  sanliang: { page: 'pages/think/sanliang', icon: 'edit' },
  tuopu: { page: 'pages/think/tuopu', embeds: 'pages/think/tuopu', icon: 'tree' },
  luoxuan: { page: 'pages/think/luoxuan', icon: 'spiral' },
  coflow: {
    page: 'pages/think/coflow',
    icon: 'users',
    start: (mode) => ({ path: 'pages/modeIndex/homechat', query: mode }),
    organizeId: homeGroup.id, // whoever has the link writes in it
  },
  flow: {
    page: 'pages/flow/flow',
    icon: 'spark',
    query: ({ modeId }) => ({ cateId: modeId }),
    start: ({ modeId }) => ({ path: 'pages/flow/flow', query: { cateId: modeId } }),
  },
  album: {
    page: combination,
    icon: 'book',
    query: () => ({ cateId: globalData.quancate, pid: globalData.quancate }),
  },
  article: { page: 'pages/help/detail', embeds: 'pages/help/detail', icon: 'bookmark' },
} satisfies Record<string, DocumentKind>

export type KindName = keyof typeof documentKinds
const byName = new Map<string, DocumentKind>(Object.entries(documentKinds))

/** Records carry numbered kinds too: "zuhe3" is one of "zuhe". Undefined for what is no document. */
export const kindOf = (kind: string) => byName.get(kind.replace(/\d/g, ''))

/** An id as links to documents of that kind carry it. */
export const linkId = (kind: string, id: Id): Id =>
  AesTools.isNeedEncrypt(kind) && /^\d+$/.test(String(id)) ? AesTools.encrypt(id, 'Aes64') : id

/** The id that such a link carries; undefined when it is none. */
export function plainId(id: string): string | undefined {
  const plain = /^\d+$/.test(id) ? id : AesTools.decrypt(id, 'Aes64')
  return /^\d+$/.test(plain) ? plain : undefined
}

/** The page of a document; undefined for what is none. */
export function documentRoute(
  document: Made & { kind: string },
  more: QueryInput = {},
): Route | undefined {
  const { kind, id, modeId, parentId } = document
  const entry = kindOf(kind)
  if (!entry) return undefined
  const own = entry.query?.(document) ?? { cateId: modeId, pid: parentId, ...more }
  return { path: entry.page, query: { id: linkId(kind, id), ...own } }
}
