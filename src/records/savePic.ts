import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import { cmsArticlesV3 } from '@/backend/operations'
import { uploadMedia } from '@/backend/upload'
import { confirmed, hideLoading, showLoading } from '@/platform/dialogs'
import { compressPicture } from '@/platform/media'
import { currentPath } from '@/platform/pages'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { withoutPlace } from './cloudFolders'
import { newRecord } from './newRecord'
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
  const { token, uid } = store
  // Big enough to read the cells of a wide sheet.
  const options = { maxSide: 5000, quality: 0.9, type: 'image/jpeg' } as const
  const file = await answered(uploadMedia(await compressPicture(picture, options)))
  if (!isOk(file)) return failed(file)
  const query = { token, uid, keywordsLike: thinkId, categoryId, pageSize: 100 }
  const found = await answered(cmsArticlesV3(query))
  if (!isOk(found) && !isNone(found)) return failed(found)
  const former = isOk(found)
    ? found.data.result.find(({ keywords }) => withoutPlace(keywords) === thinkId)
    : undefined
  const shown = {
    title: thinkTitle,
    audio: `${audio}||${currentPath()}`,
    video: file.data.url,
  }
  // A picture says what its sheet says: nobody else finds it before its owner shares it.
  const answer = former
    ? await rewrite(former.id, shown)
    : await newRecord('author', { ...shown, categoryId, keywords: thinkId })
  if (!isOk(answer)) return failed(answer)
  hideLoading()
  return true
}
