import { onBeforeUnmount, shallowRef } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { cmsArticleDetail, cmsArticlesV3, type Article, type ExtJson } from '@/backend/operations'
import { updateUserExt } from '@/backend/userData'
import { previewPictures } from '@/platform/dialogs'
import { openTarget } from '@/platform/pages'
import { store } from '@/session/store'
import { categoryIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { adTarget, pickAd, type ShownAd } from './advertisement'

const TIME = 5000

interface HomeSettings {
  xuList?: unknown[]
  fuhuaList?: unknown[]
  delList?: unknown[]
  modeList?: unknown[]
  adList1?: ShownAd[]
}

const settingsOf = (ext?: ExtJson) => ext?.homedingzhi as HomeSettings | undefined

/** Remembers an advertisement's first showing. */
function remember(ad: Article) {
  return updateUserExt((ext) => {
    delete ext.individual // moved to records of their own
    delete ext.enterprise
    const known = settingsOf(ext) ?? { xuList: [], delList: [] }
    const adList1 = known.adList1 ?? []
    if (!adList1.some(({ id }) => id === ad.id))
      adList1.push({ id: ad.id, stamp: Date.now(), days: ad.tags })
    ext.homedingzhi = { modeList: [], fuhuaList: [], ...known, adList1 }
  })
}

/** At most one advertisement at a start, for five seconds. */
export function useAdvertisement() {
  const randAd = shallowRef<Article>()
  let timer: ReturnType<typeof setTimeout> | undefined
  const close = () => (randAd.value = undefined)
  onBeforeUnmount(() => clearTimeout(timer))
  // Asked for at once: its picture is the largest of the page.
  const query = { categoryId: categoryIds.notices, page: 1, pageSize: 100, keywordsLike: 'home' }
  const listed = answered(cmsArticlesV3(query))

  return {
    randAd,

    /** `ext` is undefined when the user's settings couldn't be read: then nothing is written. */
    async start(ext: ExtJson | undefined) {
      const answer = await listed
      if (!isOk(answer)) return
      const shown = settingsOf(ext)?.adList1 ?? []
      const ad = pickAd(answer.data.result, shown, Date.now(), Math.random)
      if (!ad) return
      randAd.value = ad
      timer = setTimeout(close, TIME)
      if (ext && !shown.some(({ id }) => id === ad.id)) await remember(ad)
    },

    open() {
      const ad = randAd.value
      if (!ad) return
      close()
      void cmsArticleDetail(ad.id, store.token).catch(() => {}) // counts as a view
      const target = adTarget(ad.income, globalData.h5Domain)
      if ('picture' in target) previewPictures([target.picture])
      else openTarget(target.address)
    },
  }
}
