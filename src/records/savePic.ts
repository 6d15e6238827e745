import { answered, isOk, type ApiResponse } from '@/backend/answers'
import { uploadMedia } from '@/backend/upload'
import { confirmed, hideLoading, showLoading } from '@/platform/dialogs'
import { compressPicture } from '@/platform/media'
import { currentPath } from '@/platform/pages'
import { globalData } from '@/settings/globalData'
import { newRecord } from './newRecord'
import { ownRecord } from './ownRecord'
import { rewrite } from './rewrite'

export interface PictureOf {
  /** Title of the document. */
  thinkTitle: string
  /** Names the picture within the person's picture folder: a newer one takes its place. */
  thinkId: string
  audio: string
}

async function failed({ msg }: ApiResponse) {
  hideLoading()
  const content = msg || '操作失败，请稍后再试'
  await confirmed({ title: '保存失败', content, showCancel: false })
  return false
}

/** Puts a drawn picture of a sheet into the user's picture folder. True when it is stored. */
export async function savePic(picture: File, { thinkTitle, thinkId, audio }: PictureOf) {
  showLoading('图片保存中...')
  const categoryId = globalData.fileDirectory.pictureCID
  // Big enough to read the cells of a wide sheet.
  const options = { maxSide: 5000, quality: 0.9, type: 'image/jpeg' } as const
  const file = await answered(uploadMedia(await compressPicture(picture, options)))
  if (!isOk(file)) return failed(file)
  const former = await ownRecord(thinkId, { categoryId })
  if (!isOk(former)) return failed(former)
  const shown = {
    title: thinkTitle,
    audio: `${audio}||${currentPath()}`,
    video: file.data.url,
  }
  // A picture says what its sheet says: nobody else finds it before its owner shares it.
  const answer = former.data
    ? await rewrite(former.data.id, shown)
    : await newRecord('author', { ...shown, categoryId, keywords: thinkId })
  if (!isOk(answer)) return failed(answer)
  hideLoading()
  return true
}
