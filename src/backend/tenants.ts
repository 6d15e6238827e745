import { http, type HttpOptions } from '@/platform/http'
import { API_BASE_URL, CMS_BASE_URL } from '@/settings/settings'
import { merchants, type Tenant } from '@/settings/deployment'
import { answerIn } from './answers'
import type {
  Article,
  ArticleDetail,
  ArticleQuery,
  Category,
  CategoryDetail,
  Id,
  Page,
} from './operations'

// Other tenants' records are public: they are read without a token, and always directly.
async function read<T>(address: string, method: 'GET' | 'POST', form: object) {
  const answer = await http(address, { method, form: form as HttpOptions['form'] })
  return answerIn<T>(answer)
}

/** Links and shared documents name tenants, too: none of them leads to another address. */
const placeOf = (tenant: Id) => encodeURIComponent(tenant)
/** A tenant's merchant number; a tenant that isn't listed stands for itself. */
const merchantOf = (tenant: string): Id => merchants[tenant as Tenant] ?? tenant

export const tenantCategory = (tenant: string, id: Id) =>
  read<CategoryDetail>(`${API_BASE_URL}/${placeOf(tenant)}/cms/category/info`, 'GET', { id })
export const tenantCategories = (tenant: string) =>
  read<Category[]>(`${API_BASE_URL}/${placeOf(tenant)}/cms/category/list`, 'GET', {})
export const tenantArticles = (tenant: string, query: Omit<ArticleQuery, 'token'>) =>
  read<Page<Article> & { pics?: { newsId: number; pic: string }[] }>(
    `${CMS_BASE_URL}${placeOf(merchantOf(tenant))}/cms/news/list/v2`,
    'POST',
    query,
  )
export const tenantArticle = (tenant: string, id: Id) =>
  read<ArticleDetail>(`${API_BASE_URL}/${placeOf(tenant)}/cms/news/detail/v2`, 'GET', { id })
/** The same from the content service, which knows a tenant by its merchant number. */
export const merchantArticle = (merchant: Id, id: Id) =>
  read<ArticleDetail>(`${CMS_BASE_URL}${placeOf(merchant)}/cms/news/detail/v2`, 'GET', { id })

/** Content of some library categories was typed as plain lines: they become paragraphs on the page. */
export function libraryContent({
  categoryId,
  content = '',
}: Pick<Article, 'categoryId' | 'content'>) {
  if (categoryId < 88749 || categoryId > 88759) return content
  return content
    .replaceAll('\r\n', '\n')
    .replaceAll('\n', '<br><br>')
    .replaceAll('<br><br><br><br>', '<br><br>')
}
