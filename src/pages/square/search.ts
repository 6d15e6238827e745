/*
 * Finds works, a user's own records, or shops with their goods, depending on where the search was
 * opened from. searchSquare picks the search by from and current, and each search turns its
 * answers into rows that know how to open themselves. Works and own records share records, which
 * filters and throws; the shop search joins two answers and looks up the sellers. The functions
 * show no messages about failures themselves but throw a Refusal for the caller to handle.
 */
import { answered, isNone, isOk, isUndecided, Refusal, type ApiResponse } from '@/backend/answers'
import {
  cmsArticlesV3,
  goodsv2,
  shopSubdetail,
  subShopList,
  type Article,
  type Goods,
  type Page,
  type Shop,
} from '@/backend/operations'
import { openPage, openTarget, type Query } from '@/platform/pages'
import { isOpenable, openRecord } from '@/records/openRecord'
import { isFindable } from '@/records/recordActions'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { articlePage } from '@/social/articlePage'
import { formatTimeAgo } from '@/text/dates'
import { formatTitle } from '@/text/html'

export interface Found {
  key: string
  title: string
  note: string
  views?: number
  /** The shop that sells it. */
  shop?: { name: string; open: () => void }
  open: () => unknown
}

/** The shop tab finds shops and goods in place of works. */
const SHOP_TAB = '3'
const GOODS = 418004
const MOST = 1000

/**
 * Follows the same cases as searchSquare, so a new value of from has to be added in both. An
 * unknown origin or tab gives an empty text.
 */
export function placeholderOf({ from, current }: Query): string {
  if (from === 'my') return '搜索我的思考'
  if (from === 'largedata') return '搜索人群'
  if (from !== 'gc') return ''
  return { 1: '搜索故事', [SHOP_TAB]: '搜索商城和产品' }[current ?? ''] ?? ''
}

/**
 * An answer of none is an empty list, any other failure is thrown. The optional mayOpen narrows
 * the rows further; left out, it lets everything through that isFindable accepts.
 */
function records(
  answer: ApiResponse<Page<Article>>,
  open: (article: Article) => unknown,
  mayOpen: (article: Article) => boolean = () => true,
) {
  if (isNone(answer)) return []
  if (!isOk(answer)) throw new Refusal(answer)
  const found = answer.data.result.filter((one) => isFindable(one) && mayOpen(one))
  return found.map((article) => ({
    key: String(article.id),
    title: formatTitle(article.title),
    note: formatTimeAgo(article.dateAdd, 'list'),
    open: () => open(article),
  }))
}

async function searchWorks(titleLike: string, tagsLike?: string): Promise<Found[]> {
  const answer = await answered(
    cmsArticlesV3({
      categoryId: globalData.opencate,
      orderBy: 'newer',
      keywordsLike: '我的作品',
      page: 1,
      pageSize: MOST,
      titleLike: titleLike || undefined,
      tagsLike: tagsLike || undefined,
    }),
  )
  // The views are looked up by id, not by position, because records may leave out rows. The keys
  // are made strings to match those of the rows. A failed answer gives an empty map here and is
  // dealt with by records below.
  const views = new Map(
    isOk(answer) ? answer.data.result.map((work) => [String(work.id), work.views]) : [],
  )
  return records(answer, (article) => {
    const { path, query } = articlePage(article)
    openPage(path, query)
  }).map((found) => ({ ...found, views: views.get(found.key) }))
}

const searchOwn = async (titleLike: string, categoryId?: string): Promise<Found[]> => {
  const { token, uid } = store
  // Without a token there is nothing of one's own to ask for, so the result is empty and not an
  // error.
  if (!token) return []
  const query = { categoryId, orderBy: 'newer', page: 1, pageSize: MOST } as const
  const answer = await answered(cmsArticlesV3({ ...query, uid, token, titleLike }))
  return records(answer, openRecord, isOpenable)
}

const openShop = (uid: number) => openPage('pages/my/homepage', { uid, from: 'shop' })

/**
 * The default covers goods whose seller wasn't found; 0 then becomes undefined, so no uid of 0 is
 * passed on.
 */
function openGoods({ id, purchaseNotes }: Goods, uid = 0) {
  // Some goods are sold on a page of their own.
  const { h5Domain } = globalData
  // An empty h5Domain has to be ruled out first, since includes('') is true of any text. With the
  // domain cut away, notes made of the domain and /pages/a?id=1 leave /pages/a?id=1 as the target.
  if (h5Domain && purchaseNotes?.includes(h5Domain))
    return openTarget(purchaseNotes.replace(h5Domain, ''))
  return openPage('pages/goods/detail2', { id, uid: uid || undefined })
}

async function searchShop(nameLike: string): Promise<Found[]> {
  const [shops, goods] = await Promise.all([
    answered(subShopList({ nameLike })),
    answered(goodsv2({ nameLike, categoryId: GOODS })),
  ])
  // Throws only when both questions are undecided. If just one is, what the other found is still
  // shown.
  if (isUndecided(shops) && isUndecided(goods)) throw new Refusal(goods)
  // The prefixes shop and goods keep the keys apart, as a shop and an item may have the same id.
  const found: Found[] = (isOk(shops) ? shops.data : []).map((shop) => ({
    key: `shop${shop.id}`,
    title: shop.name,
    note: shop.dateAdd,
    views: shop.numberOrder,
    open: () => openShop(shop.bossUid),
  }))
  if (!isOk(goods)) return found
  const sellers = new Map<number, Shop>()
  // Each shop is asked for once, however many of its goods were found: five items from two shops
  // make two requests, sent together. An item without a shopId asks for nothing.
  await Promise.all(
    [...new Set(goods.data.result.map(({ shopId }) => shopId))].map(async (id) => {
      const answer = id ? await answered(shopSubdetail(id)) : undefined
      if (isOk(answer)) sellers.set(id, answer.data.info)
    }),
  )
  // Goods follow the shops. One whose seller didn't answer is still listed, just without a shop to
  // open.
  for (const item of goods.data.result) {
    const seller = sellers.get(item.shopId)
    found.push({
      key: `goods${item.id}`,
      title: item.name,
      note: '',
      views: item.views,
      shop: seller && { name: seller.name, open: () => openShop(seller.bossUid) },
      open: () => openGoods(item, seller?.bossUid),
    })
  }
  return found
}

/** What a text, a tag or both find where the page was opened for; throws when nobody answers. */
export function searchSquare(
  text: string,
  { from, current, tags, cateId }: Query,
): Promise<Found[]> {
  if (from === 'my') return searchOwn(text)
  if (from === 'largedata') return searchOwn(text, cateId)
  if (from !== 'gc') return Promise.resolve([])
  // Tags only reach the search for works; the shop tab looks at the text alone.
  return current === SHOP_TAB ? searchShop(text) : searchWorks(text, tags)
}
