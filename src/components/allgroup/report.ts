import type { ListedOrganisation, UserPayment } from '@/backend/admin'
import { serviceTime } from '@/text/dates'

// What the payments of all users add up to: by month, and by the tag of the company that they paid for.

export type Company = ListedOrganisation
export type Payment = UserPayment

export interface Tag {
  id: string
  label: string
  color: string
}

const NO_TAG: Tag = { id: 'no_tag', label: '无标签', color: '#999999' }
const recharge: Tag = { id: 'point_recharge', label: '积分充值', color: '#6f6f6f' }

/** In use while the page of tags can't be read. */
export const builtInTags: Tag[] = [
  { id: 'enterprise_group', label: '企业部', color: '#55aaff' },
  { id: 'marketing_group', label: '市场部', color: '#ff557f' },
  { id: 'education_group', label: '教育部', color: '#55ff7f' },
  { id: 'community_group', label: '社区部', color: '#aaaaff' },
  { id: 'dulo_group', label: 'Dulo部', color: '#ffaa7f' },
  recharge,
]

export const categories = {
  all: '全部',
  subscription: '订阅',
  recharge: '充值',
  unknown: '其他',
} as const
export type Category = keyof typeof categories

interface Action {
  type?: number | string
  organizeId?: number | string
  name?: string
}

function actionOf({ nextAction }: Payment): Action {
  try {
    return (JSON.parse(nextAction) as Action | null) ?? {}
  } catch {
    return {}
  }
}

const forCompany = new Set([171, 17])
const forOwnCompany = new Set([161, 16])

export function categoryOf(payment: Payment): Exclude<Category, 'all'> {
  const { type } = actionOf(payment)
  if (type === undefined || type === '') return 'unknown'
  if (Number(type) === 0) return 'recharge'
  return forCompany.has(Number(type)) || forOwnCompany.has(Number(type))
    ? 'subscription'
    : 'unknown'
}

/** The company that a payment was for; of several of the payer's own, the one that it names. */
export function companyOf(payment: Payment, companies: readonly Company[]): Company | undefined {
  const { type, organizeId, name } = actionOf(payment)
  if (forCompany.has(Number(type))) return companies.find(({ id }) => id === Number(organizeId))
  if (!forOwnCompany.has(Number(type))) return undefined
  const own = companies.filter(({ adminUid }) => adminUid === payment.uid)
  if (own.length < 2) return own[0]
  const wanted = name?.toLowerCase()
  return wanted ? (own.find((one) => one.name.toLowerCase().includes(wanted)) ?? own[0]) : undefined
}

const sum = (payments: readonly Payment[]) =>
  payments.reduce((cents, { money }) => cents + Math.round((money || 0) * 100), 0) / 100

const DAY = 24 * 3600_000

/** Money is counted by the back end's days, so that all who look read the same sums. */
export const businessDay = (now?: Date) => serviceTime(now).slice(0, 10)

export function totalsOf(payments: readonly Payment[], now: Date) {
  const since = (start: string) => sum(payments.filter(({ dateAdd }) => dateAdd.startsWith(start)))
  const today = businessDay(now)
  return {
    all: sum(payments),
    month: since(today.slice(0, 7)),
    today: since(today),
    yesterday: since(businessDay(new Date(now.getTime() - DAY))),
  }
}

/** The last months up to today, oldest first; 0 takes all that have payments, 24 at most. */
export function monthsOf(payments: readonly Payment[], count: number, now: Date) {
  const [thisYear = 0, thisMonth = 0] = businessDay(now).split('-').map(Number)
  const months = count
    ? Array.from({ length: count }, (_, at) =>
        new Date(Date.UTC(thisYear, thisMonth - count + at, 1)).toISOString().slice(0, 7),
      )
    : [...new Set(payments.flatMap(({ dateAdd }) => dateAdd.slice(0, 7) || []))].sort().slice(-24)
  return months.map((month) => {
    const [year, number] = month.split('-')
    const own = payments.filter(({ dateAdd }) => dateAdd.startsWith(month))
    const monthLabel = `${year}年${Number(number)}月`
    return { month, monthLabel, total: sum(own), count: own.length }
  })
}

/** Whose payments these are by tag, the largest sum first. `tagIds` names the tag of each company. */
export function tagsOf(
  payments: readonly Payment[],
  companies: readonly Company[],
  tags: readonly Tag[],
  tagIds: ReadonlyMap<number, string>,
) {
  const groups = new Map<string, Payment[]>()
  for (const payment of payments) {
    const company = companyOf(payment, companies)
    const id =
      categoryOf(payment) === 'recharge'
        ? recharge.id
        : (company && tagIds.get(company.id)) || NO_TAG.id
    groups.set(id, [...(groups.get(id) ?? []), payment])
  }
  const all = sum(payments)
  return [...groups]
    .map(([id, own]) => {
      const known = tags.find((tag) => tag.id === id) ?? (id === recharge.id ? recharge : NO_TAG)
      const totalMoney = sum(own)
      const percentage = all ? ((totalMoney / all) * 100).toFixed(2) : '0'
      return { ...known, id, totalMoney, count: own.length, payments: own, percentage }
    })
    .sort((one, other) => other.totalMoney - one.totalMoney)
}
export type TagStatistic = ReturnType<typeof tagsOf>[number]

/** One tag in words: its sums, and its ten largest payments. */
export function tagReport({ label, totalMoney, count, percentage, payments }: TagStatistic) {
  const largest = [...payments].sort((one, other) => other.money - one.money).slice(0, 10)
  return [
    `标签: ${label}`,
    `支付金额: ${totalMoney.toFixed(2)}元`,
    `支付笔数: ${count}笔`,
    `占比: ${percentage}%`,
    '',
    '支付记录详情 (前10条):',
    '',
    ...largest.map(
      ({ dateAdd, nick, money }, at) =>
        `${at + 1}. ${dateAdd.split(' ')[0] || '未知日期'} ${nick || '未知用户'} ${(money || 0).toFixed(2)}元`,
    ),
    ...(count > 10 ? ['', `... 还有 ${count - 10} 条记录`] : []),
  ].join('\n')
}
