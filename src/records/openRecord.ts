import { isOk } from '@/backend/answers'
import { cmsArticleDetail, type Article, type ArticleDetail, type Id } from '@/backend/operations'
import { toast, whileHere } from '@/platform/dialogs'
import { buildAddress, openTarget, parseAddress } from '@/platform/pages'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { store } from '@/session/store'
import { parseStored } from '@/text/storedText'
import { parseAudio } from './audioLink'
import { JOINED, withoutPlace } from './cloudFolders'
import { documentRoute, linkId, type Route } from './documentKinds'
import { isPlayedAsDocument, loadGames, type Game } from './gameCatalogue'
import { FROM_BIN } from './joinedRecord'
import { formerPlace } from './recordActions'

/** What of a listed record decides where it opens. */
export type Openable = { id: Id } & Partial<
  Pick<Article, 'audio' | 'categoryId' | 'title' | 'keywords' | 'income' | 'descript' | 'status2'>
>

export interface RouteOptions {
  /** Tells the page who opened it, where that matters to it: "study" unless said otherwise. */
  from?: 'study' | 'edu' | 'juzhen' | 'tool'
}

/** Stands in the keywords of what somebody writes about a lesson that is sold. */
export const COURSE_STUDY = '课程学习'

/** Records that look like documents and have a page of their own. */
const ownPages: Record<string, string> = {
  [modeIds.people.person]: 'pages/largedata/record',
  [modeIds.people.analysis]: 'pages/largedata/fenxi',
}

/** The page that opens a document or a published work; undefined for a record that is neither. */
export function recordRoute(
  record: Openable,
  { from = 'study' }: RouteOptions = {},
): Route | undefined {
  const link = parseAudio(record.audio)
  const { kind, modeId, parentId, studyId, stored } = link
  if (stored.includes('/pages/think')) {
    const { path, query } = parseAddress(stored)
    return { path, query: query.id ? { ...query, id: linkId(kind, query.id) } : query }
  }
  if (ownPages[modeId]) return { path: ownPages[modeId], query: { id: record.id } }
  // The chain that is a step of a larger game is played like one of its own.
  if (kind === 'energy')
    return { path: 'pages/game/index', query: { name: 'energylian', gameId: record.id } }
  // Reports, and what the person published, are read as everybody reads them. A label may say the same.
  if (!kind && /报告|我的作品/.test(record.keywords ?? ''))
    return { path: 'pages/wenDetail/index', query: { id: record.id } }
  const document = { ...link, id: record.id }
  if (from === 'juzhen') {
    const own = modeId === parentId && record.categoryId ? record.categoryId : modeId
    return documentRoute({ ...document, modeId: own }, { from })
  }
  if (studyId) {
    // Only as part of its course does it show the lesson.
    const isCourse = from === 'edu' || record.keywords?.includes(COURSE_STUDY)
    return documentRoute(document, { lsid: studyId, from: isCourse ? 'edu' : 'study' })
  }
  return documentRoute(
    document,
    from === 'tool' && Number(modeId) === modeIds.toolMaker ? { from } : {},
  )
}

/** Whether a search may offer it: drafts that stand for pictures, songs and films have no page. */
export const isOpenable = (record: Openable) => isPlay(record) || !!recordRoute(record)

/** What `gameRoute` must look up for some games. */
export interface GameReads {
  article: (id: Id) => Promise<ArticleDetail | undefined>
  games: () => Promise<Game[]>
}

const isOnDocument = (income: string, audio: string) =>
  isPlayedAsDocument(income) ||
  [modeIds.crowd, ...modeIds.documentGames].some((id) => audio.includes(String(id)))
export const isPlay = ({ categoryId }: Pick<Openable, 'categoryId'>) => {
  const { monopolyRecords, monopolyRoundRecords, energyChainRecords } = globalData.gameCID
  return [monopolyRecords, monopolyRoundRecords, energyChainRecords].includes(Number(categoryId))
}

/** The page that goes on with a game play; undefined for a record that is none. */
export async function gameRoute(
  record: Openable,
  read: GameReads = fromBackEnd,
): Promise<Route | undefined> {
  const { id, categoryId, title = '', income = '', audio = '' } = record
  const keywords = withoutPlace(record.keywords)
  const { monopolyRecords, monopolyRoundRecords, energyChainRecords } = globalData.gameCID
  if (categoryId === monopolyRecords) return { path: 'pages/energy/index', query: { gameId: id } }
  // A round is found by its subject, and names the game that it belongs to.
  if (categoryId === monopolyRoundRecords)
    return { path: 'pages/energy/index', query: { gameId: keywords } }
  if (categoryId !== energyChainRecords) return undefined
  // The copy of somebody who takes part names the game itself in its keywords, also under another title.
  const isCopy = record.descript === '游戏' && /^\d+$/.test(keywords)
  const gameId = isCopy || title.includes(JOINED) ? keywords : id
  const play: Route = {
    path: 'pages/game/index',
    query: { name: income.replace('1', ''), gameId },
  }
  if (isOnDocument(income, audio))
    return documentRoute({ ...parseAudio(audio), id: gameId }) ?? play
  if (income.includes('kaixin') && Number(record.status2) > 0) {
    const game = (await read.games()).find(({ en }) => en === income)
    if (!game?.cateIds) {
      const flow = await read.article(Number.parseInt(audio, 10))
      const { modeId } = parseAudio(flow?.info.audio)
      const query = { id: gameId, gameName: income, gameCateId: modeId }
      return flow && { path: 'pages/game/scene/card', query }
    }
    const stored = await read.article(gameId)
    if (!stored) return undefined
    const steps = parseStored<{ id: Id }[]>(stored.info.content)
    const step = stored.info.status2 || Number(record.status2)
    const current = Array.isArray(steps) ? steps[step - 1] : undefined
    return current
      ? { path: 'pages/game/scene/card', query: { id: current.id, pid: gameId, step } }
      : play
  }
  if (income.startsWith('edu-'))
    return { path: 'pages/game/scene/card', query: { id: gameId, gameName: keywords } }
  if (income.includes('my') && record.descript === 'aiok') {
    const stored = await read.article(gameId)
    const { modeId } = parseAudio(stored?.info.audio)
    const parentId = globalData.thinkCateId_tamrix
    return stored && documentRoute({ id: gameId, kind: 'zuhe', modeId, parentId })
  }
  return play
}

const fromBackEnd: GameReads = {
  games: loadGames,
  async article(id) {
    const answer = await cmsArticleDetail(id, store.token)
    return isOk(answer) ? answer.data : undefined
  },
}

/** Opens a route that may come from data. */
export function openRoute(route: Route | undefined): boolean {
  const isOpen = !!route && openTarget(buildAddress(route.path, route.query))
  if (!isOpen) toast('链接无效')
  return isOpen
}

/** The page of any record of the user: a document, a game play, an album. */
const routeOf = async (record: Openable, options?: RouteOptions): Promise<Route | undefined> =>
  isPlay(record)
    ? whileHere(() => gameRoute(record).catch(() => undefined))
    : recordRoute(record, options)

export const openRecord = async (record: Openable, options?: RouteOptions): Promise<boolean> =>
  openRoute(await routeOf(record, options))

/** Opens a document on a shelf of the library as what one learns by, or as a course. */
export async function openShelved(entry: Openable): Promise<boolean> {
  const link = parseAudio(entry.audio)
  if (link.stored) return openRecord(entry)
  const from = link.kind === 'quanjing' ? 'study' : 'edu'
  return openRoute(documentRoute({ ...link, id: entry.id }, { from }))
}

/** Opens what lies in the recycle bin, to look at it. */
export async function openBinned(record: Article): Promise<boolean> {
  const route = await routeOf({ ...record, ...formerPlace(record) })
  return openRoute(route && { ...route, query: { ...route.query, [FROM_BIN]: 1 } })
}

/** Opens a record of which only the id is known; `unread` instead when it can't be read. */
export async function openById(id: Id, options?: RouteOptions, unread?: Route): Promise<boolean> {
  const record = await whileHere(() => fromBackEnd.article(id).catch(() => undefined))
  return record ? openRecord(record.info, options) : openRoute(unread)
}
