import { toast } from '@/platform/dialogs'
import { openTarget } from '@/platform/pages'

// Kinds of folders in the cloud documents; records name them in their keywords.
export const MY_FOLDER = 'MY'
export const GAME_FOLDER = 'GAME'
export const ALBUM_FOLDER = 'ALBUM'
export const SHARE_FOLDER = 'SHARE'
export const SHARE_MY_FOLDER = 'SHARE_MY'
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

/** Other keywords for a document that stays in its folder. */
export const inSamePlace = (keywords = '', next: string) =>
  [next, ...keywords.split(',').filter(isPlace)].join(',')

/** Ends the titles of copies by which a person finds what others share with them. */
export const JOINED = '【参与】'

/** What an entry of the tree is. */
export const FOLDER = 'FOLDER'

/** Opens the page that an entry names. */
export function openUrl(route: string) {
  if (!route || !openTarget(route)) toast('链接无效')
}
