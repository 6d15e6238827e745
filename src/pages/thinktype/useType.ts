import { ref, shallowRef } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { cmsArticlesV3, cmsCategoryDetail, cmsPage, type Category } from '@/backend/operations'
import { readPageText } from '@/backend/pageText'
import { tenantCategories } from '@/backend/tenants'
import { usePageTitle } from '@/platform/pages'
import { store } from '@/session/store'
import { replacedIcon } from '@/settings/tools'
import { typeCatalogue, type TypeCatalogue } from './typeCatalogue'

const ADMINS_PAGE = 13
const CERTIFICATES = 107904

async function isListedAdmin() {
  const ids = store.token ? await readPageText(ADMINS_PAGE).catch(() => '') : ''
  return ids.split(/[,，\s]+/).includes(store.uid)
}

/** Coaches have a record of their certificates, under their own id. */
async function isCoachOf({ name }: Category) {
  if (!name.endsWith('教练') || !store.token) return false
  const answer = await answered(
    cmsArticlesV3({
      keywords: store.uid,
      categoryId: CERTIFICATES,
      orderBy: 'newer',
      page: 1,
      pageSize: 1,
    }),
  )
  return isOk(answer) && !!answer.data.result[0]?.descript.includes(name)
}

/** One kind of thinking, with what the back end lists under it. */
export function useType() {
  const type = shallowRef<Category>()
  const namePage = usePageTitle()
  const catalogue = shallowRef<TypeCatalogue>()
  const state = ref<'loading' | 'ready' | 'failed'>('loading')

  /** A plain one shows everybody the same. */
  async function load(id: string, { isTour = false, isPlain = false } = {}): Promise<void> {
    state.value = 'loading'
    const detail = await answered(cmsCategoryDetail(id))
    if (!isOk(detail)) return void (state.value = 'failed')
    const { info } = detail.data
    type.value = info
    namePage(info.name)
    const [isAdmin, isCoach, hasMap, categories] = await Promise.all([
      !isPlain && isListedAdmin(),
      isPlain || isCoachOf(info),
      !isPlain && answered(cmsPage(id)).then(isOk),
      answered(tenantCategories(info.type)),
    ])
    state.value = isOk(categories) ? 'ready' : 'failed'
    if (!isOk(categories)) return
    const { from, to } = replacedIcon
    const list = categories.data.map((category) =>
      isPlain && from && category.icon === from ? { ...category, icon: to } : category,
    )
    catalogue.value = typeCatalogue(info, list, { isAdmin, isCoach }, { isTour, hasMap })
  }

  return { type, catalogue, state, load }
}
