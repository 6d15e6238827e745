import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import { cmsArticleCreateV2, cmsArticlesV3 } from '@/backend/operations'
import { uploadMedia } from '@/backend/upload'
import { confirmed, hideLoading, showLoading } from '@/platform/dialogs'
import { compressPicture } from '@/platform/media'
import { currentPath } from '@/platform/pages'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { withoutPlace } from './cloudFolders'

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
  const options = { maxSide: 750, quality: 0.9, type: 'image/jpeg' } as const
  const file = await answered(uploadMedia(await compressPicture(picture, options)))
  if (!isOk(file)) return failed(file)
  const query = { token, uid, keywordsLike: thinkId, categoryId, pageSize: 100 }
  const found = await answered(cmsArticlesV3(query))
  if (!isOk(found) && !isNone(found)) return failed(found)
  const former = isOk(found)
    ? found.data.result.find(({ keywords }) => withoutPlace(keywords) === thinkId)
    : undefined
  const answer = await answered(
    cmsArticleCreateV2({
      token,
      // A picture says what its sheet says: nobody else finds it before its owner shares it.
      ...(former ? { id: former.id } : { isDraft: true }),
      categoryId,
      title: thinkTitle,
      content: ' ',
      keywords: former?.keywords ?? thinkId,
      audio: `${audio}||${currentPath()}`,
      video: file.data.url,
    }),
  )
  if (!isOk(answer)) return failed(answer)
  hideLoading()
  return true
}
