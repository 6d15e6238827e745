import type { Id } from '@/backend/operations'
import { tongji } from '@/backend/utility'
import { toast } from '@/platform/dialogs'
import { buildAddress, parseAddress } from '@/platform/pages'
import { globalData } from '@/settings/globalData'
import { modeTenant } from '@/settings/settings'
import { store } from '@/session/store'
import { addNewFlow, filedAs } from './addNewFlow'
import { writeAudio } from './audioLink'
import { emptyAddress } from './createDocument'
import { documentRoute, type Route } from './documentKinds'
import { loadGames } from './gameCatalogue'
import { marks } from './marks'
import { getFlowModekeywords, getModeInfo } from './modes'
import { addDocument } from './newDocument'
import { isPrivate, signature, type Readers } from './newRecord'
import { documentOfPlay, handleStartGame } from './startGame'
import type { Tool } from './toolCatalogue'

/** What of a tool decides what it makes. */
export type LinkingTool = Pick<Tool, 'title' | 'subMain' | 'modeId' | 'cateId'> &
  Partial<Pick<Tool, 'type' | 'link'>>

/** The document that the new one is linked from. */
export interface LinkingDocument {
  readonly descript?: string
}

type Making = (
  tool: LinkingTool,
  title: string,
  readers: Readers,
  from: LinkingDocument,
) => Promise<Route | undefined>

/** A document that was just made, as its page and its hosts find it. */
export interface MadeDocument {
  readonly id: Id
  readonly kind: string
  readonly modeId: Id
  readonly parentId: Id
}

/**
 * Makes a document with a tool, to be shown or linked elsewhere. Undefined when it wasn't made: that was told.
 * A talk with the AI is its author's alone, whoever reads what it belongs to, and lies among the others.
 */
export async function makeDocument(
  { subMain, modeId, cateId }: { subMain: string; modeId: Id; cateId: Id },
  title: string,
  readers: Readers,
  from: { descript?: string; categoryId?: Id; kind?: string } = {},
): Promise<MadeDocument | undefined> {
  const mode = await getModeInfo({ modeId, subMain })
  if (!mode) {
    toast('这个工具暂时打不开，请稍后再试')
    return undefined
  }
  const { name, type } = mode.modeInfo
  const { descript = marks.normal } = from
  let { categoryId = globalData.itemcate } = from
  if (type === 'flow') [readers, categoryId] = ['author', globalData.aichatCID]
  // Once its author publishes it, it is for everybody.
  if (isPrivate(readers)) readers = 'author'
  // Where it stands may say what kind of document it is to be.
  const kind = from.kind || filedAs(readers, type)
  const id = await addNewFlow({
    ...signature(),
    token: store.token,
    readers,
    type,
    kind,
    modeId,
    name,
    thinkTitle: title,
    categoryId,
    modeCateId: cateId,
    modeKeywords: mode.modeKeywords,
    modeData: mode.modeData,
    address: emptyAddress(),
    descript,
    openPageFlag: false,
  })
  return id ? { id, kind, modeId, parentId: cateId } : undefined
}

const makeThinking: Making = async (tool, title, readers, { descript }) => {
  const place = { descript: descript === marks.part ? marks.partOfPart : marks.normal }
  const made = await makeDocument(tool, title, readers, place)
  return made && documentRoute(made)
}

const makeConversation: Making = async ({ title: name, modeId }, title) => {
  const made = await addDocument('author', {
    audio: writeAudio({ kind: 'flow', modeId, parentId: modeId }),
    categoryId: globalData.aichatCID,
    address: emptyAddress(),
    title,
    content: 'think',
    status2: 0,
    descript: marks.normal,
    keywords: (await getFlowModekeywords(modeId)) ?? `智能体:${name}`,
  })
  return made && documentRoute({ id: made.id, kind: 'flow', modeId, parentId: 0 })
}

/** The board game has no entry of its own among the games; tools name it in two ways. */
const boardGame = ['191363', 'energy']

const startGame: Making = async ({ modeId }, _, readers) => {
  const game = boardGame.includes(modeId)
    ? ({ en: 'energy' } as const)
    : (await loadGames().catch(() => [])).find(({ en }) => en === modeId)
  if (!game) {
    toast('这个游戏暂时打不开')
    return undefined
  }
  const id = await handleStartGame(game, readers)
  if (!id) return undefined
  const { en } = game
  if (en === 'energy') return { path: 'pages/energy/index', query: { name: en, gameId: id } }
  const page = 'pid' in game && documentOfPlay(game, id)
  return page || { path: 'pages/game/index', query: { name: en, gameId: id } }
}

/**
 * Makes what a tool stands for, to be linked from somewhere: a document, a talk with an agent, a play.
 * Gives its address; undefined when it wasn't made, and then the person knows why.
 */
export async function createLinked(
  tool: LinkingTool,
  title: string,
  readers: Readers,
  from: LinkingDocument = {},
): Promise<string | undefined> {
  const { subMain, link = '', type } = tool
  // Drawing makes no record.
  if (link.includes('/pages/game/scene/drawbody')) return link
  const isGame = subMain === 'game'
  if (isGame) tongji(store.uid, String(tool.modeId), 'game')
  else tongji(store.uid, tool.title, 'tool')
  const { modeId, cateId } = parseAddress(link).query
  const route =
    isGame && link.includes('/pages/modeIndex/index') && modeId && cateId
      ? makeThinking({ ...tool, subMain: modeTenant, modeId, cateId }, title, readers, from)
      : (isGame ? startGame : type === 'flow' ? makeConversation : makeThinking)(
          tool,
          title,
          readers,
          from,
        )
  const made = await route
  return made && buildAddress(made.path, made.query)
}

/** Makes a flow in a category of its own, which belongs to one cell of a document; gives its address. */
export async function createCellFlow(
  category: Id,
  title: string,
  from: { readonly id: Id; readonly kind?: string; readonly parentId: Id },
  content?: string,
): Promise<string | undefined> {
  const { kind = 'liushui', parentId } = from
  const made = await addDocument('author', {
    categoryId: category,
    audio: writeAudio({ kind, modeId: category, parentId }),
    keywords: String(from.id),
    title,
    descript: '流水',
    ...(content && { content }),
  })
  const route = made && documentRoute({ id: made.id, kind, modeId: category, parentId })
  return route && buildAddress(route.path, route.query)
}
