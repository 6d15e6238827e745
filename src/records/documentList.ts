import type { Article, Id } from '@/backend/operations'
import { buildAddress } from '@/platform/pages'
import { globalData } from '@/settings/globalData'
import { educationEdition, ownTenant } from '@/settings/settings'
import { formatTimeAgo } from '@/text/dates'
import { decodeHtmlEntities } from '@/text/html'
import { parseAudio } from './audioLink'
import * as kinds from './cloudFolders'
import { documentRoute, type Route } from './documentKinds'
import { gameRoute, recordRoute } from './openRecord'
import { modeNameOf, modeNames, type Tool } from './toolCatalogue'

/** Games whose plays are listed with the documents. */
const gameThink = ['energylian', 'spacetime', 'wjg-energyjiegou', 'wjg-kedou', 'wjg-xinzhi']
const isThought = ({ income }: Article) => gameThink.includes(income)

/** A record as the cloud documents list it. */
export interface ListedDocument extends Article {
  type: string
  /** The folder shown, and its kind. */
  pid?: Id
  dirType: string
  /** How long ago it was made, and the day. */
  convertDate: string
  formatDate: string
  /** The name of the tool it was made with. */
  mode?: string
  favorite?: boolean
  /** The kind of folder it came from, and the user's own folder it lies in. */
  sourceDirType?: string
  dirName?: string
  allowFileMoveOtherDir?: boolean
  icon: string
}

export interface ListedFolder {
  id: Id
  title: string
  allowFileMoveOtherDir?: boolean
}

interface Surroundings {
  curDirId?: Id
  members?: { uid: Id; nick: string }[]
  favorites?: { id: Id }[]
  modes?: Tool[]
  allDirectorys?: ListedFolder[]
}

const isSame = (one: Id | undefined, other: Id | undefined) => String(one) === String(other)

/** The text after the colon of the keyword with that sign. */
const tagged = (keywords: string, sign: string) =>
  keywords
    .split(',')
    .find((word) => word.includes(sign))
    ?.split(':')[1]

/** The name of the tool behind a record; a game play names its game. */
export function getConvertMode(modes: Tool[], record: Pick<Article, 'audio' | 'income'>): string {
  const { income } = record
  if (!income) return modeNameOf(record, modeNames(modes))
  const game = modes.find((tool) => Object.values(tool).some((field) => field.includes(income)))
  return game?.title ?? ''
}

function authorOf(record: Article, dirType: string, members?: Surroundings['members']) {
  if (dirType === kinds.SHARE_OTHER_FOLDER) return record.descript === '更新' ? '' : record.descript
  return record.author || (members?.find(({ uid }) => isSame(uid, record.uid))?.nick ?? '')
}

/** Adds to a record what the list shows of it. */
export function handleFileData(
  record: Article,
  dirType: string,
  { curDirId, members, favorites, modes, allDirectorys }: Surroundings,
): ListedDocument {
  const keywords = record.keywords ?? ''
  const sourceDirType = tagged(keywords, kinds.SOURCE_DIR_TYPE)
  const folderId = tagged(keywords, kinds.FOLDER_SIGN)
  const folder = allDirectorys?.find(({ id }) => isSame(id, folderId ?? curDirId))
  const title = decodeHtmlEntities(record.title)
  return Object.assign(record, {
    type: kinds.FILE,
    pid: curDirId,
    dirType,
    author: authorOf(record, dirType, members),
    convertDate: formatTimeAgo(record.dateAdd),
    formatDate: record.dateAdd.slice(0, 10).replaceAll('-', '/'),
    title: dirType === kinds.SHARE_MY_FOLDER ? `${title}【分享】` : title,
    mode: modes && getConvertMode(modes, record),
    favorite: favorites?.some(({ id }) => isSame(id, record.id)),
    sourceDirType,
    dirName: folderId && folder?.title,
    allowFileMoveOtherDir: folder?.allowFileMoveOtherDir,
    // The first kind in the table's order, not the folder's own before the source's.
    icon:
      kinds.folderType.find(({ label }) => label === sourceDirType || label === dirType)?.icon ??
      '',
  })
}

const documentMarks = ['二级', '三级', '更新', '置顶']

/** Steps of somebody's larger document, which are listed there. */
function isPart({ descript, audio }: Article) {
  const { kind, parentId } = parseAudio(audio)
  const isNowhere = !Number(parentId) || Number(parentId) === globalData.thinkCateId_tamrix
  return descript === '二级' && (kind === 'project' || kind === 'zuhe') && isNowhere
}

/** What of the records found for a folder is shown in it. */
export function filterDataList<T extends Article>(dirType: string, records: T[]): T[] {
  const filters: Record<string, (record: T) => boolean> = {
    [kinds.MY_FOLDER]: (record) =>
      isThought(record) || (documentMarks.includes(record.descript) && !isPart(record)),
    [kinds.SHARE_MY_FOLDER]: ({ audio }) => parseAudio(audio).kind === 'tuopu',
    [kinds.GAME_FOLDER]: (record) => !isThought(record),
  }
  return records.filter(filters[dirType] ?? (() => true))
}

async function routeOf(record: ListedDocument): Promise<Route | undefined> {
  const { dirType } = record
  if (dirType === kinds.GAME_FOLDER || isThought(record)) return gameRoute(record)
  if (dirType === kinds.MY_FOLDER || dirType.includes(kinds.SHARE_FOLDER))
    return recordRoute(record, { from: ownTenant === educationEdition ? 'edu' : 'study' })
  return documentRoute({ ...parseAudio(record.audio), id: record.id, kind: 'album' })
}

/** The address that opens a listed record, of a picture its own; undefined when nothing opens it. */
export async function getDocumentUrl(record: ListedDocument): Promise<string | undefined> {
  if (record.dirType === kinds.PICTURE_FOLDER) return parseAudio(record.audio).stored || undefined
  const route = await routeOf(record).catch(() => undefined)
  return route && buildAddress(route.path, route.query)
}
