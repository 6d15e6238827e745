import type { Article, ArticleQuery, Id } from '@/backend/operations'
import { serviceDays } from '@/records/months'
import { parseStored } from '@/text/storedText'

// What is known of a person, and how their days are found again.

const choice = (text: string) => ({ value: text, text })
export const sexes = ['男', '女'].map(choice)
/** In a search. */
export const anySex = choice('不限')
export const stages = [
  '婴儿期（0-18个月）',
  '幼儿期（19个月-3岁）',
  '学前期（4-8岁）',
  '学龄期（7-12岁）',
  '青年期（13-18岁）',
  '成年早期（19-30岁）',
  '成年中期（31-60岁）',
  '老年期（60岁- ）',
]
const defaultLabels =
  '学前儿童，小学生，中学生，大学生，职员，企业家，创业者，老师，家庭主妇，高管，失业无业，银发族'

export interface CrowdLabel {
  selected: boolean
  name: string
}
/** The groups that somebody sorts people by; the usual ones until they change them. */
export const readCrowdLabels = (stored: unknown): string[] =>
  Array.isArray(stored)
    ? (stored as Partial<CrowdLabel>[]).flatMap(({ name }) => name ?? [])
    : defaultLabels.split('，')
export const writeCrowdLabels = (names: string[]): CrowdLabel[] =>
  names.map((name) => ({ selected: false, name }))

export interface Traits {
  sex: string
  stage: string
}

/** Stands behind the keywords of the mode. */
export const traitsText = ({ sex, stage }: Traits) => `${sex}|${stage}`
export const personKeywords = (modeKeywords: string, traits: Traits) =>
  `${modeKeywords}||${traitsText(traits)}`
export function readTraits(keywords: string): Traits {
  const cut = keywords.indexOf('||')
  const [sex = '', stage = ''] = cut < 0 ? [] : keywords.slice(cut + 2).split('|')
  return { sex, stage }
}

const itemsOf = (text: string) => text.split(/[,，]/).filter(Boolean)
const itemsText = (items: string[]) => items.map((item) => `${item}，`).join('')

/** Puts a group into a text of groups, in place of the one chosen before; typed ones stay. */
export function chooseGroup(text: string, chosen: string, before = ''): string {
  const others = itemsOf(text).filter((item) => item !== before)
  return itemsText(others.includes(chosen) ? others : [...others, chosen])
}

/** In a search a group takes the place of the whole text, unless it is among the typed ones. */
export function searchGroup(text: string, chosen: string, before = ''): string {
  const next = chooseGroup(text, chosen, before)
  return itemsOf(text).includes(chosen) ? next : itemsText([chosen])
}

/** The first record of each day; the back end finds ids inside longer ones, too. */
export function daysOf(personId: Id, records: Pick<Article, 'id' | 'title' | 'keywords'>[]) {
  const days = new Map<string, number>()
  for (const { id, title, keywords } of records) {
    const day = /^\d{4}-\d\d-\d\d/.exec(title)?.[0]
    if (day && keywords.startsWith(`${personId}|`) && !days.has(day)) days.set(day, id)
  }
  return days
}

/** What a search over the days of all people asks for. */
export interface Filter {
  name: string
  sex: string
  stage: string
  from: string
  to: string
  group: string
}

const filterOrder = ['name', 'sex', 'stage', 'from', 'to', 'group'] as const
export const emptyFilter = (): Filter => readFilter('')
export function readFilter(income: string): Filter {
  const fields = income.split('|')
  return Object.fromEntries(
    filterOrder.map((name, at) => [name, fields[at] ?? '']),
  ) as unknown as Filter
}
export const writeFilter = (filter: Filter) =>
  filterOrder.map((name) => filter[name].replaceAll('|', '｜')).join('|')

export function filterQuery({ name, sex, stage, from, to, group }: Filter): ArticleQuery {
  const known = sex === anySex.value ? '' : sex
  return {
    ...(name && { income: name }),
    ...((known || stage) && { keywordsLike: traitsText({ sex: known, stage }) }),
    ...(group && { tagsLike: group.replace(/[,，]$/, '') }),
    ...serviceDays({ first: from, last: to }),
  }
}

/** The texts that the last search found; what can't be read counts as none. */
export function readFound(content: string): string[] {
  const found = parseStored<unknown>(content)
  return Array.isArray(found) ? found.filter((text) => typeof text === 'string') : []
}
