import type { Article } from '@/backend/operations'
import type { ListSettings } from '@/components/record-list/listSettings'
import { parseAudio } from '@/records/audioLink'
import * as kinds from '@/records/cloudFolders'
import { filterDataList } from '@/records/documentList'
import { tagOf, type Folder } from '@/records/folderTree'
import { openRecord } from '@/records/openRecord'
import type { RecordQueries, RecordRow } from '@/records/useRecordList'
import { globalData } from '@/settings/globalData'

const isJoined = ({ title }: Article) => title.includes(kinds.JOINED)

const present = { signType: 0, orderBy: 'newer' } as const
const { pictureCID } = globalData.fileDirectory
const { gameRecords, monopolyRecords, energyChainRecords } = globalData.gameCID

/** What the folder of each kind shows; folders below it and those of the person go by their tag. */
const queries: Readonly<Record<string, RecordQueries>> = {
  [kinds.MY_FOLDER]: {
    normal: present,
    sift: (records) =>
      filterDataList(kinds.MY_FOLDER, records).filter((record) => !isJoined(record)),
  },
  [kinds.GAME_FOLDER]: {
    normal: { ...present, categoryId: gameRecords },
    sift: (records) => filterDataList(kinds.GAME_FOLDER, records),
  },
  [kinds.ALBUM_FOLDER]: {
    normal: { ...present, categoryId: globalData.quancate, keywordsLike: '专辑' },
  },
  // What the person shares stands beside what others share with them.
  [kinds.SHARE_FOLDER]: {
    pinned: { ...present, isDraft: false },
    normal: { ...present, titleLike: kinds.JOINED },
    mixesPinned: true,
    pageSize: 800,
    sift: (records) =>
      records.filter(
        (record) => isJoined(record) || filterDataList(kinds.SHARE_MY_FOLDER, [record]).length,
      ),
  },
  [kinds.PICTURE_FOLDER]: { normal: { ...present, categoryId: pictureCID } },
}

/** The kind of folder that a record belongs into, wherever it lies now. */
export function kindOfRecord(record: Pick<Article, 'audio' | 'categoryId' | 'title'>): string {
  const { categoryId, audio, title } = record
  if (categoryId === pictureCID) return kinds.PICTURE_FOLDER
  if ([gameRecords, monopolyRecords, energyChainRecords].includes(categoryId))
    return kinds.GAME_FOLDER
  if (parseAudio(audio).kind === 'album') return kinds.ALBUM_FOLDER
  return title.includes(kinds.JOINED) ? kinds.SHARE_FOLDER : kinds.MY_FOLDER
}

export function queriesOf(folder: Folder): RecordQueries {
  const tag = tagOf(folder)
  if (!tag) return queries[folder.dirType]!
  return {
    normal: { ...present, keywordsLike: tag },
    // The tag is also found inside longer ones.
    sift: (records) => records.filter(({ keywords }) => keywords.split(',').includes(tag)),
  }
}

/** Among what is shared, the person's own documents say so. */
export const endingIn =
  ({ dirType }: Folder) =>
  (record: Article) =>
    dirType === kinds.SHARE_FOLDER && !isJoined(record) ? '【分享】' : ''

/** Whose document a person takes part in. */
export const authorOf = (record: Article) => (isJoined(record) ? record.author : undefined)

const hints: Readonly<Record<string, string>> = {
  [kinds.ALBUM_FOLDER]: '点“新建”建一本专辑，再到文档里点“添加到专辑”',
  [kinds.SHARE_FOLDER]: '你公开的步骤图，和你参与的别人的文档，都会来到这里',
  [kinds.PICTURE_FOLDER]: '在表格的菜单里点“保存图片”，图片就会来到这里',
}
/** How an empty folder is filled. */
export const hintOf = ({ dirType }: Folder) =>
  hints[dirType] ?? '点“新建”写一份，或在别处文件的菜单里点“移动”'

/** Albums stand beside each other, and what is shared belongs to its folder alone. */
export const holdsFolders = ({ dirType }: Folder) =>
  ![kinds.ALBUM_FOLDER, kinds.SHARE_FOLDER, kinds.RECYCLE_FOLDER].includes(dirType)

export function menuOf({ dirType }: Folder, move: (row: RecordRow) => void): ListSettings['menu'] {
  const toFolder = { text: '移动', run: move }
  if (dirType === kinds.ALBUM_FOLDER) return ['rename', 'delete']
  if (dirType === kinds.PICTURE_FOLDER) return ['rename', toFolder, 'delete']
  return ['rename', toFolder, 'delete', 'star']
}

/** A picture leads to the document that it was taken of. */
export const openEntry = (record: Article) =>
  kindOfRecord(record) === kinds.PICTURE_FOLDER
    ? kinds.openUrl(parseAudio(record.audio).stored)
    : openRecord(record)
