import { answered, dataOf, rowsOf, unusable, type ApiResponse } from '@/backend/answers'
import {
  goodsCategory,
  goodsCategoryV2,
  goodsDetail,
  goodsv2,
  jsonListV2,
  orderList,
  type Goods,
  type GoodsCategory,
  type Id,
} from '@/backend/operations'
import { updateJsonRecord } from '@/backend/userData'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { confirmed } from '@/platform/dialogs'
import { openPage } from '@/platform/pages'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { validityOf, type PaidYears, type Validity } from '@/shop/core/validity'
import { readCatalogue, type CatalogueNode } from './catalogue'

// The library's books are goods of the shop: one item, sold by the year, opens all of them.

const SHELF = 'myBookshelf'
const NO_AUTHOR = 'Pelorin'

export interface BookCard {
  id: number
  name: string
  author: string
  tag: string[]
  imgUrl: string
  synopsis: string
}

export interface BookRecord {
  id: number
  name: string
  author: string
  click: number
  imgUrl: string
  list: CatalogueNode[]
  synopsis: string
}

/** A book somebody has begun or put on the shelf. */
export interface ShelfEntry {
  id: number
  name: string
  author: string
  imgUrl: string
  /** 0 before the first chapter was opened. */
  readProgressChapterId: number
  isCollect: boolean
}

export const getQualityBookGoodsID = () => globalData.qualityBook.goodsID

/** What was read, kept for the day when nobody answers: then as the phone knows it. */
async function readOrKnown<T>(key: string, asked: Promise<T>): Promise<T> {
  const value = await asked.catch((error: unknown) => {
    const known = getTempStorageData<T>(key)
    if (!known) throw error
    return known
  })
  saveTempStorageData(key, value, { stays: true })
  return value
}

const bookCategories = (all: GoodsCategory[]) =>
  all.filter(({ pid }) => pid === globalData.qualityBook.classifyID)

export const getCategory = async () =>
  bookCategories(await readOrKnown('book-categories', dataOf(goodsCategory(), [])))

export const bookCard = (goods: Goods): BookCard => ({
  id: goods.id,
  name: goods.name,
  author: goods.subName || NO_AUTHOR,
  tag: goods.tags ? goods.tags.split(',') : [],
  imgUrl: goods.pic,
  synopsis: goods.characteristic || goods.name,
})

export const getCategoryGoods = async (categoryId: Id) =>
  (await readOrKnown(`books-${categoryId}`, rowsOf(goodsv2({ categoryId })))).map(bookCard)

export async function searchBookGoods(token: string, nameLike: string) {
  const categoryId = bookCategories(await dataOf(goodsCategoryV2(), []))
    .map(({ id }) => id)
    .join()
  return (await rowsOf(goodsv2({ categoryId, nameLike, type: 1, token }))).map(bookCard)
}

const catalogKey = (id: Id) => `book-${id}`

/** A book as the phone saw it last. */
export const knownBook = (id: Id) => getTempStorageData<BookRecord>(catalogKey(id))

/** A book with its catalogue, which the phone keeps from then on. */
export async function getGoodsCatalog(id: Id): Promise<BookRecord> {
  const { basicInfo, content } = await dataOf(goodsDetail(id, store.token))
  const list = readCatalogue(content)
  if (!list) throw unusable('它还没有内容。')
  const { name, author, imgUrl } = bookCard(basicInfo)
  const { views: click, characteristic: synopsis } = basicInfo
  const book = { id: basicInfo.id, name, author, click, imgUrl, list, synopsis }
  saveTempStorageData(catalogKey(id), book, { stays: true })
  return book
}

export interface Purchase {
  isBuy: boolean
  validity: Validity | null
}

const purchaseOf = (years: PaidYears[]): Purchase => ({
  isBuy: years.length > 0,
  validity: validityOf(years),
})

async function readYears(token: string, goodsId: Id): Promise<PaidYears[]> {
  const asked = orderList({ token, goodsId, statusBatch: '1,2,3,4' })
  const { orderList: orders, goodsMap } = await dataOf(asked, { orderList: [], goodsMap: {} })
  return orders.map(({ id, datePay }) => {
    // An order may hold other goods beside the years.
    const lines = goodsMap[id]?.filter((line) => line.goodsId === Number(goodsId)) ?? []
    return { datePay, goodsNumber: lines.reduce((sum, { number }) => sum + number, 0) }
  })
}

/** Whether reading is bought, and for how long; without an answer, as far as the phone knows. */
export async function getPurchaseStatus(
  token: string,
  goodsId: Id = getQualityBookGoodsID(),
): Promise<Purchase> {
  if (!token) return purchaseOf([])
  return purchaseOf(await readOrKnown(`bought-${goodsId}`, readYears(token, goodsId)))
}

/** Whether somebody may open every chapter today. */
export const mayRead = ({ isBuy, validity }: Purchase) => isBuy && (validity?.daysLeft ?? 0) >= 0

export async function gotoBuyQualityBook(): Promise<void> {
  const isWanted = await confirmed({
    title: '提示',
    content: '请购买后使用',
    confirmText: '去购买',
  })
  if (isWanted) openPage('/pages/goods/detail2', { id: getQualityBookGoodsID() })
}

/** Books that the person has begun, on the shelf or not. */
const readEntries = async (token: string): Promise<ShelfEntry[]> =>
  token
    ? (await rowsOf(jsonListV2<ShelfEntry>({ token, type: SHELF }))).map(({ jsonData }) => jsonData)
    : []

export const getMyBookshelf = async (token: string) =>
  (await readOrKnown('bookshelf', readEntries(token))).filter(({ isCollect }) => isCollect === true)

export const shelfEntryOf = async (token: string, bookId: Id) =>
  (await readEntries(token)).find(({ id }) => id === Number(bookId))

/** Changes what the shelf says about a book; a book that isn't there yet comes in with it. */
export function changeShelf(
  { id, name, author, imgUrl }: BookRecord,
  change: Partial<Pick<ShelfEntry, 'isCollect' | 'readProgressChapterId'>>,
): Promise<ApiResponse> {
  const added = { id, name, author, imgUrl, readProgressChapterId: 0, isCollect: false }
  return answered(
    updateJsonRecord<ShelfEntry>(SHELF, (entry) => ({ ...(entry ?? added), ...change }), id),
  )
}

export const gotoBookinfo = ({ id }: { id: Id }) => openPage('/pages/quality/bookinfo', { id })
export const gotoCatalogs = (id = 0) => openPage('/pages/quality/catalogs', { id })
export const gotoMyBookshelf = () => openPage('/pages/quality/bookshelf')
export const gotoQualityPage = () => openPage('/pages/quality/index')
export const gotoMyNoteList = () => openPage('/pages/quality/notelist')
export const searchBook = (title: string) => openPage('/pages/quality/search', { title })
export const gotoReaderPage = (bkid: Id, id: Id) => openPage('/pages/quality/reader', { bkid, id })
