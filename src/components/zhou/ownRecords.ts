/*
 * Reads what the user's own series is built from: sections, assembly lines, tools, files and
 * newest records. The reads run side by side, and each answer goes through `learned`, which tells
 * a refusal from an answer that nothing is stored. Callers pass in what they knew before, so that
 * a refused list keeps its old entries. Assembly lines are the one exception in timing, since
 * their ids are found in the stored sections.
 */
import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleDetail,
  cmsArticlesV3,
  jsonListV2,
  type Article,
  type ArticleQuery,
  type Id,
  type JsonRecord,
  type Page,
} from '@/backend/operations'
import { LINE_KEY, type SectionList } from '@/records/assemblyLineTools'
import { getMyFavoriteList } from '@/records/favourites'
import { marks } from '@/records/marks'
import { changesSaved } from '@/records/rewrite'
import { twoWayKeywords } from '@/records/twoWay'
import { ownTenant, projectEdition } from '@/settings/settings'
import { parseStored } from '@/text/storedText'
import { favouriteItems, lineSection, recordItems, type AxisItem, type OwnRecords } from './menu'

interface User {
  token: string
  /**
   * `recordItems` compares this with the owner of a list's first record, as strings.
   */
  uid: string
}

/** What an answer says; after a refusal what was known, for it says nothing about what is stored. */
const learned = <T, V>(answer: ApiResponse<T>, known: V | undefined, read: (data: T) => V) =>
  isOk(answer) ? read(answer.data) : isNone(answer) ? undefined : known

const renamed = (content: string) => content.replace('亲近七彩能量', '七彩能量养生')
/**
 * Only the first row of the page counts; its text is renamed before it is parsed.
 */
const valueOf = <T>({ result }: Page<JsonRecord>) =>
  parseStored<{ data?: T }>(renamed(result[0]?.content ?? ''))

/**
 * A query may override the order, page and sign type set before it, but not the token or uid,
 * which come last.
 */
const list = ({ token, uid }: User, query: ArticleQuery) =>
  answered(cmsArticlesV3({ orderBy: 'newer', page: 1, signType: 0, ...query, token, uid }))

/** The newest records. */
async function readRecents(user: User, known?: AxisItem[]) {
  const answer = await list(user, { descript: marks.normal, pageSize: 10 })
  return learned(answer, known, ({ result }) => recordItems(result, user.uid, '📄')) ?? []
}

async function readFiles(user: User, known?: AxisItem[]): Promise<AxisItem[]> {
  const [favourites, answer] = await Promise.all([
    ownTenant === projectEdition ? getMyFavoriteList(user.token) : [],
    list(user, { numberExt2: 1, pageSize: 1000 }),
  ])
  // After a refusal this is the whole former list, favourites included. They have just been read
  // anew, so the filter below drops the old ones; otherwise each would appear twice.
  const starred = learned(answer, known, ({ result }) => recordItems(result, user.uid, '⭐')) ?? []
  return [...favouriteItems(favourites), ...starred.filter(({ favourite }) => !favourite)]
}

/** The newest documents and those at hand, with what a page that has just closed still writes about its own. */
export async function readDocuments(user: User, known: OwnRecords) {
  await changesSaved()
  const [recents, files] = await Promise.all([
    readRecents(user, known.recents),
    readFiles(user, known.files),
  ])
  return { recents, files }
}

async function readLine(user: User, id: Id): Promise<AxisItem[]> {
  // Neither request needs the other's answer, so both start at once.
  const [line, bound] = await Promise.all([
    answered(cmsArticleDetail(id, user.token)),
    list(user, { keywordsLike: twoWayKeywords(id), pageSize: 1000 }),
  ])
  // Its owner may have thrown it away.
  if (!isOk(line) || line.data.info.signType) return []
  const { info, extJson } = line.data
  // No earlier list is kept here: if the bound records are refused, the section still appears,
  // without them.
  const records: Article[] = learned(bound, [], ({ result }) => result) ?? []
  return [lineSection({ id, title: info.title, extJson }, records)]
}

/** Reads all at once; only assembly lines wait for the list that names them. */
export async function readOwnRecords(user: User, known: OwnRecords = {}): Promise<OwnRecords> {
  const { token } = user
  const stored = (type: string) => answered(jsonListV2({ token, type }))
  // An answer without a readable value gives `{}`, which `buildTree` takes as the user's own
  // arrangement; undefined leaves the menu's first series as it is.
  const sectionsRead = stored('myFluent').then((answer) =>
    learned(answer, known.sections, (data): SectionList => valueOf<string[]>(data) ?? {}),
  )
  // With the key `${LINE_KEY}42`, `readLine` gets the id '42'. A line that can't be shown yields
  // an empty list, which `flat` removes without disturbing the order of the others.
  const linesRead = sectionsRead.then(async (sections) => {
    const keys = (sections?.data ?? []).filter((key) => key.startsWith(LINE_KEY))
    return (await Promise.all(keys.map((key) => readLine(user, key.slice(LINE_KEY.length))))).flat()
  })
  const [sections, lines, tools, order, documents] = await Promise.all([
    sectionsRead,
    linesRead,
    stored('myTools'),
    stored('myFiles'),
    readDocuments(user, known),
  ])
  // For tools, undefined and `[]` differ: the first leaves the menu's examples in place, the
  // second replaces them with an empty section.
  return {
    ...documents,
    sections,
    lines,
    tools: learned(tools, known.tools, (data) => valueOf<AxisItem[]>(data)?.data ?? []),
    order: learned(order, known.order, (data) => valueOf<Id[]>(data)?.data ?? []),
  }
}
