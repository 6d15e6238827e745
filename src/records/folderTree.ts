import { getNowTime } from '@/text/dates'
import { uuid } from '@/text/ids'
import { findNode } from '@/text/tree'
import {
  ALBUM_FOLDER,
  CUSTOM_FOLDER,
  CUSTOM_FOLDER_SIGN,
  FOLDER,
  FOLDER_SIGN,
  GAME_FOLDER,
  MY_FOLDER,
  PICTURE_FOLDER,
  RECYCLE_FOLDER,
  SHARE_FOLDER,
  SOURCE_DIR_TYPE,
  withoutPlace,
} from './cloudFolders'

// The folders of a person's documents, and only the folders, are one stored tree. Documents name the
// folder they lie in among their keywords. Every change gives a new tree, or undefined when there is
// nothing to do.

export interface Folder {
  id: string | 0
  pid: string | number
  /** Where it was before it was moved last: a folder thrown away goes back there. */
  sourcePid: string | number
  title: string
  type: typeof FOLDER
  /** Below the top always that of the folder above. */
  dirType: string
  index: number
  enable: boolean
  editable: boolean
  allowExpand: boolean
  allowCreationChildren: boolean
  author: string
  dateUpdate: string
  /** What lies in it may also go into folders that the person made. */
  allowFileMoveOtherDir?: boolean
  children: Folder[]
}

type FolderId = Folder['pid']

const folder = (
  fields: Pick<Folder, 'id' | 'pid' | 'title' | 'dirType'> & Partial<Folder>,
): Folder => ({
  sourcePid: fields.pid,
  type: FOLDER,
  index: 1,
  enable: true,
  editable: true,
  allowExpand: true,
  allowCreationChildren: true,
  author: '',
  dateUpdate: '',
  children: [],
  ...fields,
})

const builtIn = [
  [MY_FOLDER, '思考', true],
  [GAME_FOLDER, '游戏', true],
  [ALBUM_FOLDER, '专辑', false],
  [SHARE_FOLDER, '共享', true],
  [PICTURE_FOLDER, '图片', false],
  [RECYCLE_FOLDER, '回收站', false],
] as const

type Stored = Partial<Omit<Folder, 'children'>> & { children?: Stored[] }

function whole({ children = [], ...fields }: Stored, pid: FolderId, kind = CUSTOM_FOLDER): Folder {
  const { id = '', title = '', dirType = kind } = fields
  const below = children.map((child) => whole(child, id, id === 0 ? CUSTOM_FOLDER : dirType))
  return folder({ ...fields, id, pid, title, dirType, children: below })
}

/** A tree as it was stored, with the folders that everybody has; without one, these alone. */
export function readTree(stored: Stored = {}): Folder {
  const tree = whole({ title: '我的文档', editable: false, ...stored, id: 0 }, -1)
  const added = builtIn
    .map(([dirType, title, allowFileMoveOtherDir], index) => {
      const known = { editable: false, allowFileMoveOtherDir }
      return { id: dirType, pid: 0, title, dirType, index, ...known }
    })
    .filter(({ dirType }) => !tree.children.some((known) => known.dirType === dirType))
  return { ...tree, children: [...added.map(folder), ...tree.children] }
}

export const findFolder = (tree: Folder, id: FolderId) => findNode([tree], id) ?? undefined

export const binOf = (tree: Folder) =>
  tree.children.find(({ dirType }) => dirType === RECYCLE_FOLDER)!

/** The folders from the top one down to this one; the tree itself isn't among them. */
export function pathTo(tree: Folder, id: FolderId): Folder[] {
  for (const child of tree.children) {
    if (child.id === id) return [child]
    const rest = pathTo(child, id)
    if (rest.length) return [child, ...rest]
  }
  return []
}

/** A folder that isn't under the root of its kind: one of the person's own, or below another. */
export const isOwn = ({ pid, dirType }: Pick<Folder, 'pid' | 'dirType'>) =>
  pid !== 0 || dirType === CUSTOM_FOLDER

/** Whether a folder was thrown away, by itself or with one above it. The bin itself stands. */
export const isThrownAway = ({ pid, dirType }: Pick<Folder, 'pid' | 'dirType'>) =>
  pid !== 0 && dirType === RECYCLE_FOLDER

/** The same tree with one folder changed, or taken out. */
function edit(tree: Folder, id: FolderId, change: (node: Folder) => Folder | undefined): Folder {
  const children = tree.children.flatMap((node) =>
    node.id === id ? (change(node) ?? []) : edit(node, id, change),
  )
  const isSame = children.every((node, at) => node === tree.children[at])
  return isSame && children.length === tree.children.length ? tree : { ...tree, children }
}

/** A folder at the top comes last there, any other one first. */
const put = (tree: Folder, parent: FolderId, node: Folder): Folder =>
  parent === 0
    ? { ...tree, children: [...tree.children, node] }
    : edit(tree, parent, (above) => ({ ...above, children: [node, ...above.children] }))

export interface NewFolder {
  title: string
  author: string
  /** The folder it is made in; 0 for the top. */
  parent: FolderId
}

export const newFolderId = (now = Date.now()) => `${now}_${uuid()}`

export function addFolder(
  tree: Folder,
  id: string,
  { title, author, parent }: NewFolder,
  now = new Date(),
): Folder | undefined {
  const above = findFolder(tree, parent)
  if (!above || isThrownAway(above) || findFolder(tree, id)) return undefined
  const index = parent === 0 ? Math.max(0, ...tree.children.map((one) => one.index)) + 1 : 1
  const { dirType } = above
  const made = { id, pid: parent, title, dirType, index, author, dateUpdate: getNowTime(now) }
  return put(tree, parent, folder(made))
}

export function renameFolder(
  tree: Folder,
  id: FolderId,
  title: string,
  now = new Date(),
): Folder | undefined {
  const changed = edit(tree, id, (node) => ({ ...node, title, dateUpdate: getNowTime(now) }))
  return changed === tree ? undefined : changed
}

const withKind = (node: Folder, dirType: string): Folder => ({
  ...node,
  dirType,
  children: node.children.map((child) => withKind(child, dirType)),
})

/** Moves a folder with all that is in it. Throwing it away is a move into the recycle bin. */
export function moveFolder(
  tree: Folder,
  id: FolderId,
  to: FolderId,
  now = new Date(),
): Folder | undefined {
  const node = findFolder(tree, id)
  const above = findFolder(tree, to)
  if (!node?.editable || !above || isThrownAway(above)) return undefined
  if (node.pid === to || findFolder(node, to)) return undefined
  const moved = { ...node, pid: to, sourcePid: node.pid, dateUpdate: getNowTime(now) }
  return put(
    edit(tree, id, () => undefined),
    to,
    withKind(moved, above.dirType),
  )
}

/** Back to where it was; to the top when that lies in the recycle bin too. */
export function restoreFolder(tree: Folder, id: FolderId, now = new Date()): Folder | undefined {
  const node = findFolder(tree, id)
  const former = node && findFolder(tree, node.sourcePid)
  if (!former) return undefined
  return moveFolder(tree, id, former.dirType === RECYCLE_FOLDER ? 0 : former.id, now)
}

/** Takes thrown-away folders out for good; the documents that lay in them stay where their kind is shown. */
export const clearBin = (tree: Folder, gone: readonly Folder[]): Folder =>
  edit(tree, binOf(tree).id, (bin) => ({
    ...bin,
    children: bin.children.filter(({ id }) => !gone.some((one) => one.id === id)),
  }))

/** What is to be moved: a document of some kind, or a folder. */
export interface Movable {
  dirType: string
  /** Of a folder. */
  id?: FolderId
  pid?: FolderId
}

/** Whether a folder may take this in. */
export function mayTake(tree: Folder, target: Folder, { dirType, id, pid }: Movable): boolean {
  if (target.dirType === RECYCLE_FOLDER || target.id === 0) return false
  if (
    id !== undefined &&
    (target.id === pid || pathTo(tree, target.id).some((one) => one.id === id))
  )
    return false
  const home = tree.children.find((one) => one.dirType === dirType)
  return (
    target.dirType === dirType ||
    (target.dirType === CUSTOM_FOLDER && !!home?.allowFileMoveOtherDir)
  )
}

/** The folders that may take this in, each with those below it. */
export const placesFor = (tree: Folder, moved: Movable, within = tree): Folder[] =>
  within.children.flatMap((node) => {
    const children = placesFor(tree, moved, node)
    return mayTake(tree, node, moved) ? { ...node, children } : children
  })

const folderTag = ({ id }: Pick<Folder, 'id'>) => `${FOLDER_SIGN}:${id}`

/** The word by which the documents of a folder are found; undefined for those that show a whole kind. */
export const tagOf = (of: Folder) => (isOwn(of) ? folderTag(of) : undefined)

/** The keywords of a document of some kind once it lies in a folder. */
export function placeInto(keywords: string, target: Folder, dirType: string): string {
  const words = withoutPlace(keywords).split(',').filter(Boolean)
  if (isOwn(target)) words.push(folderTag(target))
  if (target.dirType === CUSTOM_FOLDER)
    words.push(CUSTOM_FOLDER_SIGN, `${SOURCE_DIR_TYPE}:${dirType}`)
  return words.join()
}

/** The folder that a document was put into, if it still stands. */
export function folderOf(tree: Folder, keywords = ''): Folder | undefined {
  const tag = keywords.split(/,|\|\|\|/).find((word) => word.startsWith(`${FOLDER_SIGN}:`))
  const found = tag && findFolder(tree, tag.slice(FOLDER_SIGN.length + 1))
  return found && found.dirType !== RECYCLE_FOLDER ? found : undefined
}
