import { randomBytes } from 'node:crypto'
import { homeGroup } from '../../src/settings/deployment.ts'
import { needOwner } from '../articles/articles.ts'
import { articleKeyOf, enterAsGuest } from '../articles/guests.ts'
import { checkListed } from '../articles/moderation.ts'
import { needOurs } from '../articles/ownPictures.ts'
import { keepPace } from '../bounds/attempts.ts'
import { listRows, pageOf, readRows } from '../bounds/paging.ts'
import { insertRow, localTime, sql, updateRow, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Call, type Operations } from '../operation.ts'
import {
  isMember,
  needMember,
  publicColumns,
  publicUser,
  type PublicRow,
} from '../people/access.ts'
import { needPlace, type Organisation, type OrganisationRight } from '../people/roles.ts'

/** What marks an organisation as a company; personal ones and the public home have no remark. */
const COMPANY = 'organize'

export function addMember(db: Db, organizeId: number, uid: number, isAdmin = false): void {
  sql(
    db,
    'INSERT OR IGNORE INTO member (organizeId, uid, isAdmin, dateAdd) VALUES (?, ?, ?, ?)',
  ).run(organizeId, uid, isAdmin ? 1 : 0, localTime())
}

/** The administration lists them all, and each name is given once: nobody takes thousands. */
const FOUNDING = { atOnce: 50, every: 600_000 }

export function createOrganisation(db: Db, uid: number, name: string, remark = ''): number {
  return db.transaction(() => {
    const row = { name, remark, adminUid: uid, dateAdd: localTime() }
    const id = insertRow(db, 'organisation', row)
    addMember(db, id, uid, true)
    return id
  })()
}

function needName(call: Call): string {
  const name = call.form.text('name')
  if (!name.trim()) throw new Refusal(400, '请输入名称')
  // By this name phones find where a person's own documents are filed, also those of who comes later.
  if (/^\d{7,}$/.test(name) && name !== String(call.user?.id)) {
    throw new Refusal(41000, '该名称已被使用')
  }
  checkListed(call.db, name)
  return name
}

const HUNDRED_YEARS = 52_560_000
const WEEK = 7 * 24 * 60

/**
 * Whoever is removed, or may no longer invite, has seen the invitations under way: they would let in whom they
 * like, or themselves under another account. Lasting keys let nobody in.
 */
function endInvitations(db: Db, organizeId: number): void {
  const end = `UPDATE joinKey SET expires = min(expires, ?) WHERE organizeId = ? AND minutes <= ${WEEK}`
  sql(db, end).run(Date.now() - 1, organizeId)
}

/** Notes who is no member any more: links from before open nothing to them. */
function noteGone(db: Db, organizeId: number, uid: number, isLeaver: 0 | 1): void {
  const note = `INSERT OR REPLACE INTO removedMember (organizeId, uid, time, isLeaver)
    VALUES (?, ?, ?, ?)`
  sql(db, note).run(organizeId, uid, Date.now(), isLeaver)
}

/** Takes somebody out of one organisation, or out of all. */
function leave(db: Db, uid: number, organizeId = 0): void {
  const left = sql<{ organizeId: number; isAdmin: 0 | 1 }>(
    db,
    'DELETE FROM member WHERE uid = ? AND ? IN (organizeId, 0) RETURNING organizeId, isAdmin',
  ).all(uid, organizeId)
  for (const one of left) {
    noteGone(db, one.organizeId, uid, 1)
    if (one.isAdmin) endInvitations(db, one.organizeId)
  }
}

/** Before an account goes: what it created passes to another member, or goes when there is none. */
export function leaveAllOrganisations(db: Db, uid: number): void {
  // The home group is the site's own: it is inherited by nobody and stays without members too.
  sql(db, 'UPDATE organisation SET adminUid = NULL WHERE adminUid = ? AND id = ?').run(
    uid,
    homeGroup.id,
  )
  const created = sql<{ id: number }>(db, 'SELECT id FROM organisation WHERE adminUid = ?').all(uid)
  for (const { id } of created) {
    const heir = sql<{ uid: number }>(
      db,
      `SELECT uid FROM member WHERE organizeId = ? AND uid <> ?
         ORDER BY isAdmin DESC, dateAdd, uid LIMIT 1`,
    ).get(id, uid)
    if (heir) {
      sql(db, 'UPDATE organisation SET adminUid = ? WHERE id = ?').run(heir.uid, id)
      sql(db, 'UPDATE member SET isAdmin = 1 WHERE organizeId = ? AND uid = ?').run(id, heir.uid)
    } else {
      sql(db, 'DELETE FROM organisation WHERE id = ?').run(id)
    }
  }
  leave(db, uid)
}

/**
 * The key that lets others join. A key answers only for the minutes it was made for, so an
 * invitation of ten minutes never hands out one that lasts for years.
 */
function joinKeyOf(call: Call): string {
  const { db, form } = call
  const { id: organizeId } = needPlace(call, 'read')
  const minutes = Math.min(Math.max(Math.trunc(form.number('minutes', 480)), 1), HUNDRED_YEARS)
  const now = Date.now()
  // Not the code of a missing right: the app takes that one for "no longer a member".
  const needInviter = () => needPlace(call, 'invite', { code: 20000 })
  if (minutes <= WEEK) needInviter()
  if (!form.flag('renew')) {
    // Nine tenths of the time are enough, or every start of the app would make a new key.
    const current = sql<{ joinKey: string }>(
      db,
      `SELECT joinKey FROM joinKey WHERE organizeId = ? AND minutes = ? AND expires >= ?
         ORDER BY expires DESC LIMIT 1`,
    ).get(organizeId, minutes, now + minutes * 54_000)
    if (current) return current.joinKey
  }
  needInviter()
  const joinKey = randomBytes(12).toString('hex')
  sql(db, 'DELETE FROM joinKey WHERE organizeId = ? AND expires < ?').run(
    organizeId,
    now - 30 * 24 * 3_600_000,
  )
  insertRow(db, 'joinKey', { joinKey, organizeId, minutes, expires: now + minutes * 60_000 })
  return joinKey
}

function join(call: Call) {
  const { db, form } = call
  const { id } = call.needUser()
  const joinKey = form.text('joinKey').trim()
  const key = sql<{ organizeId: number; minutes: number; expires: number }>(
    db,
    'SELECT organizeId, minutes, expires FROM joinKey WHERE joinKey = ?',
  ).get(joinKey)
  // Lasting keys stood in links to documents. What somebody had found by them they still open. Nor does any
  // other key make a member of who only opened a link: colleagues see each other's numbers.
  const isInvitation =
    key && (joinKey === homeGroup.joinKey || (key.minutes <= WEEK && !form.flag('asGuest')))
  if (!isInvitation) {
    if (!enterAsGuest(db, id, joinKey) && !key) throw new Refusal(700, '邀请码不正确')
    return ok({})
  }
  if (!isMember(db, id, key.organizeId)) {
    const removed = sql<number>(
      db,
      'SELECT time FROM removedMember WHERE organizeId = ? AND uid = ? AND NOT isLeaver',
    )
    const made = key.expires - key.minutes * 60_000
    if (made <= (removed.pluck().get(key.organizeId, id) ?? -Infinity)) {
      // Not the code of an expired key: links with this one may lead to what everybody can read.
      throw new Refusal(10000, '您已被移出该组织，请向管理员要新的邀请码')
    }
    if (key.expires < Date.now()) throw new Refusal(30000, '邀请码已过期')
    addMember(db, key.organizeId, id)
  }
  return ok({ organizeId: key.organizeId })
}

interface MemberRow extends PublicRow {
  mobile: string | null
  isMemberAdmin: number
  memberNick: string
  joined: string
}

interface Notice {
  id: number
  organizeId: number
  uid: number
  title: string
  content: string
  dateAdd: string
}

function readNotice(call: Call, right: OrganisationRight): Notice {
  call.needUser()
  const notice = sql<Notice>(call.db, 'SELECT * FROM organiseNotice WHERE id = ?').get(
    call.form.number('id'),
  )
  if (!notice) throw new Refusal(700, '公告不存在')
  needPlace(call, right, { id: notice.organizeId })
  return notice
}

export const organisationOperations: Operations = {
  '/organizeInfo/myOrganizeInfo'(call) {
    const { id } = call.needUser()
    // 0 asks for those the user created, 1 for those joined, no type for all.
    const filter = ['adminUid = ?', 'adminUid <> ?'][call.form.number('type', -1)]
    return listRows<Organisation & { isAdmin: number }>(
      call,
      {
        columns: 'organisation.*, member.isAdmin',
        from: `organisation JOIN member ON member.organizeId = organisation.id
          WHERE member.uid = ?${filter ? ` AND ${filter}` : ''}`,
        values: filter ? [id, id] : [id],
        order: 'organisation.id',
      },
      (row) => ({ ...row, isAdmin: row.isAdmin === 1 }),
    )
  },
  '/organizeInfo/create'(call) {
    const { id } = call.needUser()
    const name = needName(call)
    // The personal organisation bears the user's id; two devices that start at once share one.
    const own = sql<{ id: number }>(
      call.db,
      'SELECT id FROM organisation WHERE adminUid = ? AND name = ? ORDER BY id LIMIT 1',
    ).get(id, name)
    if (own && name === String(id)) return ok({ id: own.id })
    keepPace(call.db, `organisation:${id}`, FOUNDING)
    return ok({ id: createOrganisation(call.db, id, name, call.form.text('remark')) })
  },
  '/organizeInfo/createV2'(call) {
    const { id } = call.needUser()
    const name = needName(call)
    const taken = sql<{ id: number; adminUid: number; dateAdd: string }>(
      call.db,
      'SELECT id, adminUid, dateAdd FROM organisation WHERE name = ?',
    ).get(name)
    // Whoever never heard that it was founded sends it again.
    const justNow = localTime(new Date(Date.now() - 600_000))
    if (taken?.adminUid === id && taken.dateAdd > justNow) return ok({ id: taken.id })
    if (taken) throw new Refusal(41000, '该名称已被使用')
    keepPace(call.db, `organisation:${id}`, FOUNDING)
    return ok({ id: createOrganisation(call.db, id, name, call.form.text('remark')) })
  },
  '/organizeInfo/modify'(call) {
    const { id, name, remark, pic } = needPlace(call, 'change')
    const { db, form } = call
    if (form.text('name', name) !== name) needName(call)
    // Whoever joined a circle has shown its members no number.
    if (form.text('remark', remark) === COMPANY && remark !== COMPANY) {
      throw new Refusal(50000, '只有公司才能显示成员的手机号码')
    }
    needOurs([form.text('pic')], [pic])
    updateRow(db, 'organisation', id, form.texts(['name', 'remark', 'pic']))
    return ok()
  },
  '/organizeInfo/deleteOrganize'(call) {
    const { id } = needPlace(call, 'dissolve')
    if (id === homeGroup.id) throw new Refusal(10000, '公共家园不能解散')
    sql(call.db, 'DELETE FROM organisation WHERE id = ?').run(id)
    return ok()
  },
  '/organizeInfo/organizeDetail'(call) {
    return ok({ organizeInfo: needPlace(call, 'read') })
  },

  /** With `newsId` the key of that document alone. */
  '/organizeInfo/joinKey'(call) {
    const newsId = call.form.number('newsId')
    if (!newsId) return ok(joinKeyOf(call))
    const { id } = call.needUser()
    return ok(articleKeyOf(call.db, id, needOwner(call.db, newsId)))
  },
  '/organizeInfo/join': join,
  '/organizeInfo/joinNoApply': join,

  '/organizeInfo/members'(call) {
    const organisation = needPlace(call, 'read')
    // Colleagues see each other's numbers; the public home group shows them to nobody.
    const showsMobile = organisation.remark === COMPANY
    return listRows<MemberRow>(
      call,
      {
        columns: `${publicColumns}, mobile, member.isAdmin AS isMemberAdmin, member.nick AS memberNick,
          member.dateAdd AS joined`,
        from: 'member JOIN user ON user.id = member.uid WHERE organizeId = ?',
        values: [organisation.id],
        order: 'member.dateAdd, member.uid',
      },
      (row) => ({
        uid: row.id,
        isAdmin: row.isMemberAdmin === 1,
        nick: row.memberNick,
        dateAdd: row.joined,
        userInfo: {
          ...publicUser(row),
          uid: row.id,
          mobile: showsMobile ? (row.mobile ?? '') : '',
        },
      }),
    )
  },
  '/organizeInfo/grantAdmin'(call) {
    const organisation = needPlace(call, 'appoint')
    const uid = call.form.number('uid')
    needMember(call.db, uid, organisation.id)
    if (uid === organisation.adminUid) throw new Refusal(10000, '创建者始终是管理员')
    const isAdmin = call.form.flag('isAdmin') ? 1 : 0
    const { changes } = sql(
      call.db,
      'UPDATE member SET isAdmin = ? WHERE organizeId = ? AND uid = ? AND isAdmin <> ?',
    ).run(isAdmin, organisation.id, uid, isAdmin)
    if (changes && !isAdmin) endInvitations(call.db, organisation.id)
    return ok()
  },
  '/organizeInfo/kick'(call) {
    const organisation = needPlace(call, 'removeMember')
    const uid = call.form.number('uid')
    needMember(call.db, uid, organisation.id)
    if (uid === organisation.adminUid) throw new Refusal(10000, '不能移除创建者')
    const colleague = sql<number>(
      call.db,
      'SELECT isAdmin FROM member WHERE organizeId = ? AND uid = ?',
    )
    if (colleague.pluck().get(organisation.id, uid)) needPlace(call, 'appoint')
    call.db.transaction(() => {
      sql(call.db, 'DELETE FROM member WHERE organizeId = ? AND uid = ?').run(organisation.id, uid)
      noteGone(call.db, organisation.id, uid, 0)
      endInvitations(call.db, organisation.id)
    })()
    return ok()
  },
  '/organizeInfo/kickSelf'(call) {
    const { id } = call.needUser()
    const organisation = needPlace(call, 'leave')
    leave(call.db, id, organisation.id)
    return ok()
  },
  '/organizeInfo/nick'(call) {
    const { id } = call.needUser()
    const { id: organizeId } = needPlace(call, 'read')
    checkListed(call.db, call.form.text('nick'))
    sql(call.db, 'UPDATE member SET nick = ? WHERE organizeId = ? AND uid = ?').run(
      call.form.text('nick'),
      organizeId,
      id,
    )
    return ok()
  },

  '/organizeNotice/list'(call) {
    const { id: organizeId } = needPlace(call, 'read')
    const { limit, offset } = pageOf(call.form)
    const notices = sql(
      call.db,
      'SELECT * FROM organiseNotice WHERE organizeId = ? ORDER BY id LIMIT ? OFFSET ?',
    )
    const dataList = readRows(notices, organizeId, limit, offset)
    return dataList.length ? ok({ dataList }) : nothing()
  },
  '/organizeNotice/detail': (call) => ok(readNotice(call, 'read')),
  '/organizeNotice/save'(call) {
    const { db, form } = call
    const sent = form.texts(['title', 'content'])
    if (form.number('id')) {
      const { id } = readNotice(call, 'writeNotice')
      updateRow(db, 'organiseNotice', id, sent)
      return ok({ id })
    }
    const { id: uid } = call.needUser()
    const { id: organizeId } = needPlace(call, 'writeNotice')
    const row = { organizeId, uid, ...sent, dateAdd: localTime() }
    return ok({ id: insertRow(db, 'organiseNotice', row) })
  },
  '/organizeNotice/del'(call) {
    const { id } = readNotice(call, 'writeNotice')
    sql(call.db, 'DELETE FROM organiseNotice WHERE id = ?').run(id)
    return ok()
  },
}
