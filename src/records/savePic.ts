import { isOk, showRefusal } from '@/backend/answers'
import { cmsArticleCreateV2, cmsArticlesV3 } from '@/backend/operations'
import { uploadMedia } from '@/backend/upload'
import { $showModal, hideLoading, showLoading } from '@/platform/dialogs'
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

/** Puts a drawn picture of a sheet into the user's picture folder. True when it is stored. */
export async function savePic(picture: File, { thinkTitle, thinkId, audio }: PictureOf) {
  showLoading('图片保存中...')
  const categoryId = globalData.fileDirectory.pictureCID
  const { token } = store
  try {
    const options = { maxSide: 750, quality: 0.9, type: 'image/jpeg' } as const
    const file = await uploadMedia(await compressPicture(picture, options))
    if (!isOk(file)) throw new Error(file.msg)
    const found = await cmsArticlesV3({ token, keywordsLike: thinkId, categoryId, pageSize: 100 })
    const former = isOk(found)
      ? found.data.result.find(({ keywords }) => withoutPlace(keywords) === thinkId)
      : undefined
    const answer = await cmsArticleCreateV2({
      token,
      id: former?.id,
      categoryId,
      title: thinkTitle,
      content: ' ',
      keywords: former?.keywords ?? thinkId,
      audio: `${audio}||${currentPath()}`,
      video: file.data.url,
    })
    hideLoading()
    if (!isOk(answer)) showRefusal(answer)
    return isOk(answer)
  } catch (error) {
    hideLoading()
    const content = (error as Error).message || '网络不通，请稍后再试'
    await $showModal({ title: '保存失败', content, showCancel: false }).catch(() => {})
    return false
  }
}
