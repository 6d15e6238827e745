import { toast } from '@/platform/dialogs'
import { openTarget } from '@/platform/pages'

// Kinds of folders in the cloud documents; records name them in their keywords.
export const MY_FOLDER = 'MY'
export const GAME_FOLDER = 'GAME'
export const ALBUM_FOLDER = 'ALBUM'
export const SHARE_FOLDER = 'SHARE'
export const SHARE_MY_FOLDER = 'SHARE_MY'
export const SHARE_OTHER_FOLDER = 'SHARE_OTHER'
export const PICTURE_FOLDER = 'PICTURE'
export const RECYCLE_FOLDER = 'RECYCLE'
export const CUSTOM_FOLDER = 'CUSTOM'

/** Keyword prefixes: the folder a document lies in, a folder of the user's, where a document came from. */
export const FOLDER_SIGN = 'FolderId'
export const CUSTOM_FOLDER_SIGN = 'CUSTOM_FOLDER'
export const SOURCE_DIR_TYPE = 'SourceDirType'

const isPlace = (word: string) =>
  word === CUSTOM_FOLDER_SIGN ||
  [FOLDER_SIGN, SOURCE_DIR_TYPE].some((sign) => word.startsWith(`${sign}:`))

/** Keywords as they were before the document was filed into a folder. */
export const withoutPlace = (keywords = '') =>
  keywords
    .split(',')
    .filter((word) => !isPlace(word))
    .join(',')

/** What a tree entry is, and what a document in it is. */
export const FOLDER = 'FOLDER'
export const FILE = 'FILE'
export const THINK_CATEGROY = 'THINK'
export const GAME_CATEGROY = 'GAME'
export const ALBUM_CATEGROY = 'ALBUM'
export const FOLDER_CATEGROY = 'FOLDER'

const icon = (name: string) => `/static/images/document/cd_${name}.png`

/** The kinds in the order they are shown. */
export const folderType = [
  { label: MY_FOLDER, icon: icon('think') },
  { label: GAME_FOLDER, icon: icon('game') },
  { label: ALBUM_FOLDER, icon: icon('album') },
  { label: SHARE_FOLDER, icon: icon('share') },
  { label: SHARE_MY_FOLDER, icon: icon('share') },
  { label: SHARE_OTHER_FOLDER, icon: icon('share') },
  { label: PICTURE_FOLDER, icon: icon('think') },
  { label: RECYCLE_FOLDER, icon: icon('recycle') },
  { label: CUSTOM_FOLDER, icon: '/static/image/rj.png' },
]

/** Sorts in place, newest first; entries without a time go last. */
export function fileSort(list: { dateAdd?: string }[]) {
  const time = ({ dateAdd = '' }: { dateAdd?: string }) => dateAdd
  list.sort((a, b) => Number(time(a) < time(b)) - Number(time(a) > time(b)))
}

export function openUrl(route: string) {
  if (!route || !openTarget(route)) toast('链接无效')
}
