import { answered, dataOf, isOk, rowsOf } from '@/backend/answers'
import { cmsArticlesV3, cmsCategoryDetail, cmsPage, type Category } from '@/backend/operations'
import { tenantCategories } from '@/backend/tenants'
import { useAnswer } from '@/backend/useAnswer'
import { usePageTitle } from '@/platform/pages'
import { isNamedOn } from '@/session/isNamedOn'
import { store } from '@/session/store'
import { replacedIcon } from '@/settings/tools'
import { typeCatalogue } from './typeCatalogue'

const ADMINS_PAGE = 13
const CERTIFICATES = 107904

/** Coaches have a record of their certificates, under their own id. */
async function isCoachOf({ name }: Category) {
  if (!name.endsWith('教练') || !store.token) return false
  const [newest] = await rowsOf(
    cmsArticlesV3({
      keywords: store.uid,
      categoryId: CERTIFICATES,
      orderBy: 'newer',
      page: 1,
      pageSize: 1,
    }),
  )
  return !!newest?.descript.includes(name)
}

/**
 * One kind of thinking, with what the back end lists under it. A plain one shows everybody the same; some
 * come from a study tour.
 */
export function useType(wanted: () => { id: string; isTour?: boolean; isPlain?: boolean }) {
  const namePage = usePageTitle()
  return useAnswer(async () => {
    const { id, isTour, isPlain } = wanted()
    const { info: type } = await dataOf(cmsCategoryDetail(id))
    namePage(type.name)
    const [isAdmin, isCoach, hasMap, categories] = await Promise.all([
      !isPlain && isNamedOn(ADMINS_PAGE),
      isPlain || isCoachOf(type),
      !isPlain && answered(cmsPage(id)).then(isOk),
      dataOf(tenantCategories(type.type)),
    ])
    const { from, to } = replacedIcon
    const list = categories.map((category) =>
      isPlain && from && category.icon === from ? { ...category, icon: to } : category,
    )
    return { type, catalogue: typeCatalogue(type, list, { isAdmin, isCoach }, { isTour, hasMap }) }
  })
}
