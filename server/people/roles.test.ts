/*
 * Calls the operations as people of different roles and compares who gets in with lists written
 * out by hand. The first test finds the administration's operations by their refusal of a login
 * token, then tries each with three administration tokens. The second builds an organisation for
 * each case and place and notes who gets code 0. A new administration operation is thus closed to
 * bases here until `forBases` names it.
 */
import { expect, test } from 'vitest'
import { coachBases } from '../../src/settings/deployment.ts'
import { operations } from '../api/index.ts'
import { localTime } from '../db.ts'
import { testServer } from '../testing.ts'

/** What coach bases may do in the administration. Everything else there is for administrators. */
const forBases = [
  '/user/yuyueJoin/list',
  '/user/yuyueJoin/info',
  '/user/yuyueJoin/servered',
  '/user/yuyueJoin/cancel',
  '/user/yuyueJoin/del',
  '/user/makerCertificate/add',
  '/user/makerCertificate/list',
  '/user/makerCertificate/del',
]

test('every operation of the administration, for each role', async () => {
  const { db, person, manage, xtokenOf } = testServer()
  const [boss, base, former] = [person('站长', true), person('基地'), person()]
  const appoint = db.prepare('INSERT INTO staff (uid, roleId, dateAdd) VALUES (?, ?, ?)')
  for (const { uid } of [base, former]) appoint.run(uid, coachBases.roleId, localTime())
  // Tokens are made while `former` still has its staff row, since someone without a role gets an
  // empty one. Deleting the row afterwards shows that rights are looked up at each call, not kept
  // in the token.
  const xtokens = [await xtokenOf(boss), await xtokenOf(base), await xtokenOf(former)]
  db.prepare('DELETE FROM staff WHERE uid = ?').run(former.uid)
  expect(await xtokenOf(person())).toBe('')

  const letIn: Record<string, boolean[]> = {}
  for (const path of Object.keys(operations)) {
    // `boss.token` is a login token, which `needRight` doesn't accept even from an administrator.
    // Operations that answer otherwise aren't part of the administration and are passed over.
    const stranger = await manage(`/kestweb${path}`, boss.token)
    if (stranger.msg !== '请先登录管理后台') continue
    const answers = await Promise.all(xtokens.map((xtoken) => manage(`/kestweb${path}`, xtoken)))
    // Any other answer counts as let in, even a complaint about missing fields.
    letIn[path] = answers.map(({ msg }) => msg !== '没有管理权限')
  }
  const expected = Object.keys(letIn).map((path) => [path, [true, forBases.includes(path), false]])
  expect(letIn).toEqual(Object.fromEntries(expected))
  // `expected` is built from the paths found, so a misspelt or removed path in `forBases` would
  // otherwise go unnoticed.
  expect(Object.keys(letIn)).toEqual(expect.arrayContaining(forBases))
})

test('every operation of an organisation, for each place in it', async () => {
  const { db, call, person, organisation } = testServer()
  // `letIn` names places in the order the loop below tries them, with single spaces; '' means
  // nobody.
  const cases: [operation: string, letIn: string, fields?: Record<string, string | number>][] = [
    ['organizeInfo/organizeDetail', 'creator organiser member'],
    ['organizeInfo/members', 'creator organiser member'],
    ['organizeInfo/nick', 'creator organiser member', { nick: '小名' }],
    ['organizeInfo/joinKey', 'creator organiser', { renew: 'true' }],
    ['organizeInfo/kick', 'creator organiser', { uid: 'colleague' }],
    ['organizeInfo/kick', 'creator', { uid: 'secondOrganiser' }],
    ['organizeInfo/kick', '', { uid: 'creator' }],
    ['organizeInfo/grantAdmin', 'creator', { uid: 'colleague', isAdmin: 'true' }],
    ['organizeInfo/modify', 'creator', { name: '新名字' }],
    ['organizeInfo/kickSelf', 'organiser member'],
    ['organizeInfo/deleteOrganize', 'creator'],
    ['organizeNotice/save', 'creator organiser', { title: '1', content: '{}' }],
    ['organizeNotice/detail', 'creator organiser member', { id: 'notice' }],
    ['organizeNotice/del', 'creator organiser', { id: 'notice' }],
  ]
  for (const [operation, letIn, fields = {}] of cases) {
    const found: string[] = []
    for (const place of ['creator', 'organiser', 'member', 'stranger']) {
      // New people and a new organisation for each try, because operations such as `kick` and
      // `deleteOrganize` change what the next one would find.
      const people = { creator: person(), organiser: person(), secondOrganiser: person() }
      const others = { member: person(), colleague: person(), stranger: person() }
      const all: Record<string, { uid: number; token: string }> = { ...people, ...others }
      const members = Object.entries(all).filter(([name]) => name !== 'stranger')
      const organizeId = organisation(...members.map(([, { uid }]) => uid))
      const organisers = [people.organiser.uid, people.secondOrganiser.uid]
      db.prepare('UPDATE member SET isAdmin = 1 WHERE uid IN (?, ?)').run(organisers)
      const notice = db
        .prepare('INSERT INTO organiseNotice (organizeId, uid, dateAdd) VALUES (?, ?, ?)')
        .run(organizeId, people.creator.uid, localTime()).lastInsertRowid
      // Names become numbers here: `{ uid: 'colleague' }` turns into that person's uid, and `{ id:
      // 'notice' }` into the id of the row just inserted.
      const sent = Object.fromEntries(
        Object.entries(fields).map(([name, value]) => {
          if (value === 'notice') return [name, Number(notice)]
          return [name, name === 'uid' ? all[value]!.uid : value]
        }),
      )
      const { token } = all[place]!
      const { code } = await call(`/kestweb/${operation}`, { token, organizeId, ...sent })
      if (code === 0) found.push(place)
    }
    // Operation and fields stand on both sides only so that a failure shows which case it was.
    expect([operation, fields, found.join(' ')]).toEqual([operation, fields, letIn])
  }
})
