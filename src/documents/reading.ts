import { answered, isOk, isUndecided, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { libraryContent, merchantArticle, tenantArticle, tenantArticles } from '@/backend/tenants'
import { toast, whileLoading } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import {
  educationEdition,
  healthTenant,
  libraryTenant,
  modeTenant,
  ownTenant,
  studyEdition,
  studyReadings,
} from '@/settings/settings'
import { merchants } from '@/settings/deployment'
import { drawOne } from '@/text/draw'
import { escapeHtml } from '@/text/html'

export interface Reading {
  title: string
  /** Foreign HTML. */
  content: string
}

/** Not for random reading. */
const left = new Set([99956, 99957, 99958, 99959])
const schoolOnly = new Set([96057, 99388, 115898])

interface Shelf {
  readonly tenant: string
  readonly categoryId: number
  readonly dateAddEnd?: string
}
const body: Shelf = { tenant: healthTenant, categoryId: 114278 }
const sentences: Shelf = { tenant: libraryTenant, categoryId: 115898 }
/** Ways of thinking whose readings come from a shelf of their own. */
const shelves: Readonly<Record<string, Shelf>> = {
  114255: body,
  114256: body,
  127696: sentences,
  127703: sentences,
  113016: sentences,
}

/** An article of the library; undefined when it can't be read. */
export async function readLibrary(
  id: Id,
  title?: string,
  tenant = libraryTenant,
): Promise<Reading | undefined> {
  const answer = await answered(tenantArticle(tenant, id))
  if (!isOk(answer)) return undefined
  const { info } = answer.data
  return { title: title || info.title, content: libraryContent(info) }
}

/** One part of a longer article; what stands before the first mark introduces them. */
async function randomPart(random: () => number): Promise<Reading | undefined> {
  const id = drawOne(studyReadings, random)
  const reading = id ? await readLibrary(id) : undefined
  const part = reading && drawOne(reading.content.split('***').slice(1), random)
  return part ? { title: '', content: part } : reading
}

let last: Id = 0

/** Any article that fits a way of thinking, drawn by chance, but never the same twice in a row. */
export async function randomReading(
  modeId: Id = '',
  random = Math.random,
): Promise<Reading | undefined> {
  if (ownTenant === studyEdition) return randomPart(random)
  const { tenant, ...query } = shelves[modeId] ?? {
    tenant: libraryTenant,
    categoryId: globalData.kaiweiCate,
    dateAddEnd: '2024-07-08',
  }
  const answer = await answered(tenantArticles(tenant, { ...query, page: 1, pageSize: 10000 }))
  if (!isOk(answer)) return undefined
  const articles = answer.data.result.filter(
    ({ categoryId }) =>
      !left.has(categoryId) && (ownTenant !== educationEdition || schoolOnly.has(categoryId)),
  )
  const others = articles.filter(({ id }) => id !== last)
  const article = drawOne(others.length ? others : articles, random)
  if (!article) return undefined
  last = article.id
  return readLibrary(article.id, article.title, tenant)
}

/** A help article as HTML, its title first; "" when there is none to read, and then the person knows why. */
export async function readHelp(id: Id = 0, merchant: Id = merchants[modeTenant]): Promise<string> {
  const answer = Number(id)
    ? await whileLoading(answered(merchantArticle(merchant, id)))
    : undefined
  if (!isOk(answer)) {
    if (answer && isUndecided(answer)) showRefusal(answer)
    else toast('这里还没有说明')
    return ''
  }
  const { title, content } = answer.data.info
  return `<strong>${escapeHtml(title)}</strong><br /><br />${content}`
}
