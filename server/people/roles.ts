import { coachBases, type AdminRight } from '../../src/settings/deployment.ts'
import { sql, type Db } from '../db.ts'
import { Refusal, type Call, type User } from '../operation.ts'
import { userOfToken } from './access.ts'

/** Of the whole site, and inside one organisation. */
type SiteRole = 'administrator' | 'base'
type Place = 'creator' | 'organiser' | 'member'

/** What the administration lets people do. A coach base sees only what it issued or was asked for. */
const siteRights: Record<AdminRight, readonly SiteRole[]> = {
  applications: ['administrator', 'base'],
  articles: ['administrator'],
  bases: ['administrator'],
  certificates: ['administrator', 'base'],
  orders: ['administrator'],
  organisations: ['administrator'],
  payments: ['administrator'],
  people: ['administrator'],
}

const everyMember = ['creator', 'organiser', 'member'] as const

/** What people may do in an organisation that they belong to. */
const organisationRights = {
  read: everyMember,
  leave: ['organiser', 'member'],
  invite: ['creator', 'organiser'],
  removeMember: ['creator', 'organiser'],
  writeNotice: ['creator', 'organiser'],
  appoint: ['creator'],
  change: ['creator'],
  dissolve: ['creator'],
} satisfies Record<string, readonly Place[]>

export type OrganisationRight = keyof typeof organisationRights

function siteRole(db: Db, user: User): SiteRole | undefined {
  if (user.isAdmin) return 'administrator'
  const roleId = sql<number>(db, 'SELECT roleId FROM staff WHERE uid = ?').pluck().get(user.id)
  return roleId === coachBases.roleId ? 'base' : undefined
}

/** What somebody may do in the administration; nothing for most people. */
export function rightsOf(db: Db, user: User): AdminRight[] {
  const role = siteRole(db, user)
  const all = Object.keys(siteRights) as AdminRight[]
  return role ? all.filter((right) => siteRights[right].includes(role)) : []
}

export const hasRight = (db: Db, user: User, right: AdminRight) =>
  rightsOf(db, user).includes(right)

/** Who calls the administration with the header "X-Token"; refuses whose role lacks the right by now. */
export function needRight({ db, adminToken }: Call, right: AdminRight): User {
  const user = userOfToken(db, adminToken, 'admin')
  if (!user) throw new Refusal(2000, '请先登录管理后台')
  if (!hasRight(db, user, right)) throw new Refusal(10000, '没有管理权限')
  return user
}

export interface Organisation {
  id: number
  name: string
  remark: string
  pic: string
  adminUid: number | null
  dateAdd: string
}

function readOrganisation(db: Db, id: number): Organisation {
  const found = sql<Organisation>(db, 'SELECT * FROM organisation WHERE id = ?').get(id)
  if (!found) throw new Refusal(700, '组织不存在')
  return found
}

const refusals: Partial<Record<OrganisationRight, string>> = {
  leave: '创建者不能退出，可以解散该组织',
  invite: '您没有邀请权限！',
  appoint: '只有创建者可以这样做',
  change: '只有创建者可以这样做',
  dissolve: '只有创建者可以这样做',
}

function placeIn({ id, adminUid }: Organisation, uid: number, db: Db): Place | undefined {
  const isAdmin = sql<number>(db, 'SELECT isAdmin FROM member WHERE organizeId = ? AND uid = ?')
    .pluck()
    .get(id, uid)
  if (isAdmin === undefined) return undefined
  if (uid === adminUid) return 'creator'
  return isAdmin ? 'organiser' : 'member'
}

/**
 * The organisation that the call names, if the user may do this in it. Else a refusal: 50000 for who
 * doesn't belong to it, `code` for who does.
 */
export function needPlace(
  call: Call,
  right: OrganisationRight,
  { id = call.form.number('organizeId'), code = 10000 } = {},
): Organisation {
  const user = call.needUser()
  const organisation = readOrganisation(call.db, id)
  const place = placeIn(organisation, user.id, call.db)
  if (!place) throw new Refusal(50000, '您不是该组织的成员')
  const allowed: readonly Place[] = organisationRights[right]
  if (!allowed.includes(place)) throw new Refusal(code, refusals[right] ?? '需要管理员权限')
  return organisation
}
