import { commonCategories } from '@/settings/catalogue'
import { COMMON_BASE_URL, ownTenant } from '@/settings/settings'
import { orGone } from '../answers'
import { apiGet, apiPost, cmsMerchant, commonTenant, request } from '../request'
import type { ExtJson, Id, Page, Paging } from './records'

export interface Category {
  id: number
  pid: number
  name: string
  /** Of a way of thinking: its kind. Of a category above such ones: the tenant they belong to. */
  type: string
  key?: string
  remark?: string
  pic?: string
  icon?: string
  link?: string
  linkUrl?: string
  keywords?: string
  descript?: string
  paixu?: number
}

export interface CategoryDetail {
  info: Category
  extJson?: ExtJson
}

/** What an article's author writes, and everybody reads, in the same form. */
interface ArticleFields {
  title: string
  /** In lists only when asked for with `hasContent`. */
  content?: string
  /** Marker that lists filter by, such as "更新" or "置顶". */
  descript: string
  keywords: string
  tags: string
  /** Of a document: its kind, mode, parent category and a fourth field, joined by commas. */
  audio: string
  video: string
  pic: string
  author: string
  address: string
  income: string
  isDraft: boolean
  status2: number
  paixu: number
  signType: number
  numberExt1: number
  numberExt2: number
  organizeEditable: boolean
}

/** Any record a person makes or reads: a document, a game play, an album, a post, a lesson. */
export interface Article extends ArticleFields {
  id: number
  /** Counts the writes, where the back end does. */
  revision?: number
  uid: number
  categoryId: number
  organizeId: number
  dateAdd: string
  dateUpdate: string
  /** 1 for what the site recommends. */
  isRecommend?: number
  views: number
  usefulNumber: number
  commentNumber: number
}

/** What is answered to a write. */
export type WrittenArticle = Pick<Article, 'id'> &
  Partial<Pick<Article, 'revision' | 'title' | 'categoryId' | 'dateAdd' | 'dateUpdate'>>

export interface ArticleDetail {
  info: Article & { content: string }
  extJson?: ExtJson
  pics?: { pic: string }[]
  /** What sells a course. */
  goodsList?: { id: number }[]
}

export interface ArticleQuery extends Paging {
  token?: string
  uid?: Id
  categoryId?: Id
  orderBy?: 'newer' | 'older' | 'updateDateDesc' | 'addedUp' | 'addedDown'
  /** Text anywhere in the article. */
  k?: string
  keywords?: string
  keywordsLike?: string
  tagsLike?: string
  title?: string
  titleLike?: string
  descript?: string
  dateAddBegin?: string
  dateAddEnd?: string
  hasContent?: boolean
  showPics?: boolean
  isDraft?: boolean
  organizeId?: Id
  organizeEditable?: boolean
  address?: string
  numberExt1?: number
  numberExt2?: number
  income?: string
  video?: string
  audio?: string
  signType?: number
  status2?: number
  /** Only what the site recommends. */
  isRecommend?: boolean
}

/** With `id`, only the fields sent change; without it, a new article is made. */
export interface ArticleForm extends Partial<ArticleFields> {
  token: string
  id?: Id
  /** Of a new article: sent again under this name, it is the same one. */
  once?: string
  /** What the change grew from: 30000, with the whole detail, when there is something newer. */
  revision?: number
  /** The document that it is published with: 50000 when somebody else than its author has put it there. */
  publishedWith?: Id
  categoryId?: Id
  organizeId?: Id
  pics?: string
  videoId?: string
  /** The whole extension record, as JSON. */
  postJsonString?: string
}

export const cmsCategories = () => apiGet<Category[]>('/cms/category/list')

export function cmsCategoryDetail(id: Id) {
  const path = '/cms/category/info'
  return commonCategories.has(Number.parseInt(String(id), 10))
    ? commonTenant<CategoryDetail>(path, { id }, 'get')
    : apiGet<CategoryDetail>(path, { id })
}

export const cmsArticlesV3 = (form: ArticleQuery) =>
  cmsMerchant<Page<Article> & { pics?: { newsId: number; pic: string }[] }>(
    '/cms/news/list/v2',
    form,
  )
/** 10000 or 50000: this token may not read it. */
export const cmsArticleDetail = (id: Id, token = '') =>
  cmsMerchant<ArticleDetail>('/cms/news/detail/v2', { id, token }, 'get')
/** 50000: the user is no member of the organisation. */
export const cmsArticleCreateV2 = (form: ArticleForm) =>
  cmsMerchant<WrittenArticle>('/cms/news/put', form)
export const cmsArticleDeleteV2 = (token: string, id: Id) =>
  orGone(cmsMerchant('/cms/news/del', { token, id }))

/** Pictures of the house, for works that have none. */
export const galleryPictures = (form: {
  categoryId: Id
  page: number
  pageSize: number
  token: string
}) => apiPost<Page<{ urlFull: string }>>('/dfs/gallery', form)

export interface Likes {
  isUseful?: boolean
  usefulNumber?: number
}

/** Gives a like, or takes it back; some back ends answer how it now stands. */
export const cmsArticleUseless = (form: { token: string; id: Id; isUseful: true }) =>
  apiPost<Likes | null>('/cms/news/useful', form)
export const cmsArticleFavPut = (token: string, newsId: Id) =>
  apiPost('/cms/news/fav/add', { token, newsId })
export const cmsArticleFavList = (form: Paging & { token: string }) =>
  apiPost<Page<{ newsId: number }>>('/cms/news/fav/list', form)
export const cmsArticleFavDeleteByNewsId = (token: string, newsId: Id) =>
  apiPost('/cms/news/fav/delete', { token, newsId })

export interface PageContent {
  info: { title: string; type: string; content: string }
  extJson?: ExtJson
}

const ownPage = (key: number) =>
  [15, 45, 103].includes(key) ||
  key > 1000 ||
  [
    [41, 43],
    [47, 54],
    [58, 64],
    [67, 74],
    [76, 88],
  ].some(([first, last]) => key >= first! && key <= last!)

/** A page of texts or settings that the back end keeps under a number. */
export function cmsPage(key: Id, tenant: string = ownTenant) {
  const path = '/cms/page/info/v2'
  if (!ownPage(Number.parseInt(String(key), 10)) && tenant !== ownTenant)
    return request<PageContent>(`/${tenant}${path}`, false, 'get', { key })
  return request<PageContent>(`${COMMON_BASE_URL}${ownTenant}${path}`, false, 'get', { key })
}
