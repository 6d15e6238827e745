/*
 * Runs one search for each kind and turns the answers into rows of one shape, so that a page can
 * list and open them alike. Callers pick a function from searches by kind, and each row carries a
 * closure that opens what was found. An answer of none becomes an empty list, while a refusal
 * leaves rowsOf as an exception, so callers must catch to tell nothing found from not answered.
 */
import { answered, isNone, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import { cmsArticlesV3, goodsv2, type Article, type Id, type Page } from '@/backend/operations'
import { tenantArticles } from '@/backend/tenants'
import { openPage } from '@/platform/pages'
import { parseAudio } from '@/records/audioLink'
import { launchTool } from '@/records/launchTool'
import { isOpenable, openRecord, openShelved } from '@/records/openRecord'
import { isFindable } from '@/records/recordActions'
import { loadTools, searchTools, toolGroups, toolsByMode, type Tool } from '@/records/toolCatalogue'
import { store } from '@/session/store'
import { categoryIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { libraryTenant } from '@/settings/settings'
import { shownTime } from '@/text/dates'
import { formatTitle } from '@/text/html'
import type { Kind } from './searchHistory'

export interface Found {
  key: Id
  title: string
  /** A word about where it belongs. */
  note: string
  isStarred?: boolean
  open: () => unknown
}

/** Narrows a search to what the page was opened for. */
export interface SearchScope {
  from?: string
  bookcat?: string
}

/** No search shows more: nobody reads on. */
export const MOST = 1000

/**
 * The refusal is shown here, before the throw, so whoever catches the error needn't report it
 * again. Returning an empty list instead would look like a search without results.
 */
function rowsOf<T>(answer: ApiResponse<Page<T>>): T[] {
  if (isOk(answer)) return answer.data.result
  if (isNone(answer)) return []
  showRefusal(answer)
  throw new Error('refused')
}

/**
 * An album search stays within one category and skips the check for isOpenable; any other search
 * covers all categories but keeps only records that can be opened.
 */
async function searchRecords(text: string, { from }: SearchScope): Promise<Found[]> {
  const isAlbum = from === 'album'
  const query = {
    categoryId: isAlbum ? globalData.quancate : undefined,
    orderBy: 'newer' as const,
    uid: store.uid,
    titleLike: text,
    token: store.token,
    page: 1,
    pageSize: MOST,
  }
  // The tools only serve the notes below the titles. If they can't be loaded, the records are
  // still listed, with their dates as notes; an album doesn't ask for them at all.
  const [answer, tools] = await Promise.all([
    answered(cmsArticlesV3(query)),
    isAlbum ? [] : loadTools().catch((): Tool[] => []),
  ])
  const byMode = toolsByMode(tools)
  return rowsOf(answer)
    .filter((record) => isFindable(record) && (isAlbum || isOpenable(record)))
    .map((record) => {
      // The mode is read out of the record's audio and looked up among the tools. A record whose
      // mode has no tool shows its date instead.
      const tool = byMode.get(parseAudio(record.audio).modeId)
      return {
        key: record.id,
        title: formatTitle(record.title),
        note: tool ? `所在工具：${tool.group}—${tool.title}` : shownTime(record.dateAdd),
        isStarred: record.numberExt2 === 1,
        open: () => openRecord(record),
      }
    })
}

async function findTools(text: string): Promise<Found[]> {
  const groups = searchTools(toolGroups(await loadTools()), text)
  // The groups are flattened into one list, and the place in it serves as key. Such a key is
  // unique within one result but may mean another tool in the next.
  return groups
    .flatMap(({ child }) => child)
    .map((tool, place) => ({
      key: place,
      title: tool.title,
      note: `所属圈子：${tool.group}`,
      open: () => launchTool(tool),
    }))
}

/** Lists of texts and courses stand among the texts. */
function openReading(entry: Article) {
  const { id, title, categoryId, keywords, audio } = entry
  const cateId = categoryIds.readingArticles
  // This must come before the look at audio: a list is launched by its category, whatever its
  // audio holds. In the test, the entry with keywords list and categoryId 4 is launched with
  // modeId 4.
  if (keywords === 'list')
    return launchTool({ title, type: 'list', subMain: libraryTenant, modeId: categoryId, cateId })
  return audio ? openShelved(entry) : openPage('pages/help/detail', { id, cateId })
}

/**
 * A bookcat in the scope narrows the search to that category; an empty or absent one falls back to
 * all readings.
 */
async function searchLibrary(text: string, { bookcat }: SearchScope): Promise<Found[]> {
  const answer = await answered(
    tenantArticles(libraryTenant, {
      categoryId: bookcat || categoryIds.readings,
      orderBy: 'newer',
      titleLike: text,
      page: 1,
      pageSize: MOST,
    }),
  )
  // Here keywords has two uses: the word list marks a list and is hidden from the note, while
  // other words are shown as the book the text belongs to.
  return rowsOf(answer).map((entry) => ({
    key: entry.id,
    title: formatTitle(entry.title),
    note: entry.keywords && entry.keywords !== 'list' ? `所属书目：${entry.keywords}` : '',
    open: () => openReading(entry),
  }))
}

/**
 * Goods come with plain names and dates, which are shown as they are. Unlike the other back end
 * searches, this one stops at 500 rows, below MOST.
 */
async function searchGoods(text: string): Promise<Found[]> {
  const categoryId = globalData.goodsCate
  const answer = await answered(goodsv2({ nameLike: text, categoryId, page: 1, pageSize: 500 }))
  return rowsOf(answer).map(({ id, name, dateAdd }) => ({
    key: id,
    title: name,
    note: dateAdd,
    open: () => openPage('pages/goods/detail2', { id }),
  }))
}

/**
 * The Record type makes the compiler ask for a search whenever a kind is added. The functions are
 * looked up here at each call, which lets the tests put a spy in their place.
 */
export const searches: Record<Kind, (text: string, scope: SearchScope) => Promise<Found[]>> = {
  我的思考: searchRecords,
  工具: findTools,
  素养: searchLibrary,
  商品: searchGoods,
}

/** These look among what belongs to a user. */
export const needsUser = (kind: Kind) => kind === '我的思考' || kind === '商品'
