/*
 * Calls the certificate endpoints, and the application and article endpoints they depend on, as
 * applicant, coach base and administrator. A certificate comes together from three parts: `apply`
 * yields an entry id, `base` yields the article that lists what may be issued, and
 * `makerCertificate/add` joins them with the fields in `certificate`. Every test builds this scene
 * with `setUp` and then plays several people against each other. Unlike refusals often share the
 * code 10000, so some checks compare the message instead.
 */
import { expect, test } from 'vitest'
import { AesTools } from '../../src/text/scramble.ts'
import { coachBases } from '../../src/settings/deployment.ts'
import { testServer } from '../testing.ts'

/**
 * The public search may show no more of this than its first four and last three characters; the
 * holder's own list shows it whole.
 */
const idcard = '11010519491231002X'

async function setUp() {
  const server = testServer()
  const { db, call, manage, person, xtokenOf } = server
  db.prepare('INSERT INTO category (id, name, isOfficial) VALUES (?, ?, 1)').run(
    coachBases.categoryId,
    '教练基地',
  )
  const [boss, coach] = [person('站长', true), person('学员')]
  const admin = await xtokenOf(boss)
  // `keywords` carries the base's uid, by which the management list finds the article again, and
  // `descript` carries the kinds of certificate the base may issue.
  const article = (uid: number, descript: string) =>
    manage<{ id: number }>('/user/apiExtNews/save', admin, {
      categoryId: coachBases.categoryId,
      title: '晨光教练基地',
      keywords: uid,
      uid,
      descript,
    })
  // The article is saved with the administrator's token but belongs to the base through `uid`;
  // issuing compares that owner with whoever calls.
  const base = async (kinds: string) => {
    const one = person('基地')
    const role = {
      uid: one.uid,
      isSuperAdmin: false,
      roleIds: coachBases.roleId,
      username: one.uid,
    }
    await manage('/user/admin/save', admin, role)
    await manage('/user/admin/save', admin, role)
    const prize = (await article(one.uid, kinds)).data.id
    return { ...one, prize, xtoken: await xtokenOf(one) }
  }
  const item = await call<{ id: number }>('/7/yuyue/publish', { token: boss.token, title: '健步' })
  // `remark` is the uid of the base that the application is addressed to. The returned id is what
  // the tests later send as `entryId`.
  const apply = async (remark: number, extJson: Record<string, string> = { 身份证号: idcard }) => {
    const fields = { yuyueId: item.data.id, remark, extJsonStr: JSON.stringify(extJson) }
    const made = await call<{ id: number }>('/7/yuyue/join', { token: coach.token, ...fields })
    return made.data.id
  }
  // Holds neither `prize` nor `certNo`: a test has to add both before it can issue. The name is
  // the kind 健步教练 with 证书 behind it, as the server builds it from the article.
  const certificate = { certName: '健步教练证书', name: '林小满', idcard, cover: 12 }
  return { ...server, boss, coach, admin, base, apply, certificate }
}

test('an application gets one certificate, however often it is accepted', async () => {
  const { db, call, manage, coach, base, apply, certificate } = await setUp()
  // The full-width comma separates two kinds, so this base may issue 健步教练证书 although its list
  // begins with something else.
  const { uid, prize, xtoken } = await base('vuva，健步教练')
  const other = await base('健步教练')
  const entryId = await apply(uid)
  const form = { ...certificate, prize, certNo: 'BCG1', entryId }
  const issue = (fields: object, by = xtoken) =>
    manage<{ id: number }>('/user/makerCertificate/add', by, { ...form, ...fields })

  // Both bases list the same kind, so this and the next refusal can come only from who owns the
  // article. The third uses the right owner and fails on the kind.
  expect((await issue({}, other.xtoken)).code).not.toBe(0)
  expect((await issue({ prize: other.prize })).msg).toBe('没有颁发这种证书的权限')
  expect((await issue({ certName: '心理教练证书' })).msg).toBe('没有颁发这种证书的权限')
  // The second call brings another number, yet the entry's certificate is found before any number
  // is looked at. BCG2 is therefore never stored, as the count of 1 and the holder's list confirm.
  const [one, again] = [await issue({}), await issue({ certNo: 'BCG2' })]
  expect(again.data.id).toBe(one.data.id)
  // Accepting twice succeeds twice, so a repeated call does no harm; cancelling after that is
  // refused.
  expect((await manage('/user/yuyueJoin/servered', xtoken, { id: entryId })).code).toBe(0)
  expect((await manage('/user/yuyueJoin/servered', xtoken, { id: entryId })).code).toBe(0)
  expect((await manage('/user/yuyueJoin/cancel', xtoken, { id: entryId })).code).toBe(10000)
  expect(db.prepare('SELECT count(*) FROM certificate').pluck().get()).toBe(1)

  const own = await call('/7/makerCertificate/my', { token: coach.token })
  expect(own.data).toMatchObject([{ certNo: 'BCG1', uid: coach.uid, idcard }])
  const search = (fields: { certNo: string; name: string }) =>
    call('/7/makerCertificate/search', fields)
  // The number exists, but with a wrong name the answer is the same 700 as for nothing found.
  expect((await search({ certNo: 'BCG1', name: '别人' })).code).toBe(700)
  expect((await search({ certNo: 'BCG1', name: '林小满' })).data).toMatchObject({
    idcard: '1101************02X',
  })

  const list = (by: string) =>
    manage('/user/makerCertificate/list', by, { certName: certificate.certName })
  expect((await list(xtoken)).code).toBe(0)
  expect((await list(other.xtoken)).code).toBe(700)
  const remove = (by: string) => manage('/user/makerCertificate/del', by, { id: one.data.id })
  // The order matters: the other base tries while the certificate still exists, so its 700 shows
  // that it cannot reach the row, not that the row was already gone.
  expect([(await remove(other.xtoken)).code, (await remove(xtoken)).code]).toEqual([700, 0])
})

test('no base keeps another from accepting by typing its next number', async () => {
  const { manage, boss, coach, base, apply, certificate } = await setUp()
  const [one, other] = [await base('健步教练'), await base('健步教练')]
  const entryId = await apply(one.uid)
  const issue = ({ xtoken, prize }: typeof one, fields: object) =>
    manage('/user/makerCertificate/add', xtoken, { ...certificate, prize, certNo: 'B1', ...fields })
  // No application stands behind this one, and it takes the number B1 first. The next call asks
  // for B1 with an `entryId` and gets a number with a suffix; the last asks without one and is
  // refused.
  expect((await issue(other, { uid: coach.uid })).code).toBe(0)
  expect((await issue(one, { entryId })).code).toBe(0)
  expect((await issue(one, { uid: boss.uid })).msg).toBe('证书编号已存在')
})

test('a base sees what was sent to it, and never who applies to be a base', async () => {
  const { db, call, manage, coach, admin, base, apply } = await setUp()
  const { uid, xtoken } = await base('健步教练')
  const id = await apply(uid)
  // Addressed to another uid, so that the list below has something to leave out: one row of the
  // two.
  await apply(uid + 1)
  db.prepare("INSERT INTO entryItem (id, createTime) VALUES (?, '')").run(coachBases.itemId)
  const fields = { token: coach.token, yuyueId: coachBases.itemId, remark: uid }
  const application = (await call<{ id: number }>('/7/yuyue/join', fields)).data.id

  const { data } = await manage('/user/yuyueJoin/list', xtoken)
  expect(data).toMatchObject({ totalRow: 1, result: [{ id }] })
  // The step stands in the comparison next to the code, so a failure tells which of the four let
  // the base in.
  for (const step of ['info', 'servered', 'cancel', 'del']) {
    const answer = await manage(`/user/yuyueJoin/${step}`, xtoken, { id: application })
    expect([step, answer.code]).toEqual([step, 700])
  }
  // Succeeds only because the refused `cancel` and `del` above left the application as it was.
  expect((await manage('/user/yuyueJoin/servered', admin, { id: application })).code).toBe(0)
})

test('no base accepts its own application or certifies itself', async () => {
  const { call, manage, admin, base, apply, certificate } = await setUp()
  const { uid, token, prize, xtoken } = await base('健步教练')
  const id = await apply(uid)
  // `setUp` keeps the id of the published item to itself, so it is read back from the learner's
  // application; the base then applies to the same item, addressed to itself.
  const { yuyueId } = (
    await manage<{ info: { yuyueId: number } }>('/user/yuyueJoin/info', xtoken, { id })
  ).data.info
  const own = (await call<{ id: number }>('/7/yuyue/join', { token, yuyueId, remark: uid })).data.id
  expect((await manage('/user/yuyueJoin/servered', xtoken, { id: own })).code).toBe(700)
  const form = { ...certificate, prize, certNo: 'BCG1' }
  const issue = (more: object) => manage('/user/makerCertificate/add', xtoken, { ...form, ...more })
  // Two ways to the same end: through its own application, which is already refused when the entry
  // is looked up (700), and by typing its own uid, which the check on the holder refuses (10000).
  expect([(await issue({ entryId: own })).code, (await issue({ uid })).code]).toEqual([700, 10000])
  expect((await manage('/user/yuyueJoin/servered', admin, { id: own })).code).toBe(0)
})

test('what the site vouches for is written by its administration only', async () => {
  const { call, manage, admin, base, coach } = await setUp()
  const { prize, token, uid } = await base('健步教练')
  const put = (fields: object) => call<{ id: number }>('/7/cms/news/put', { token, ...fields })
  // Issuing trusts `descript`, so a base that could edit its article would grant itself new kinds.
  // The calls below try the other ways: a new article in the category, moving one there, and
  // deleting the existing one.
  expect((await put({ id: prize, descript: 'vuva，心理教练' })).code).toBe(50000)
  expect((await put({ categoryId: coachBases.categoryId, keywords: uid })).code).toBe(50000)
  const { id } = (await put({ title: '别处' })).data
  expect((await put({ id, categoryId: coachBases.categoryId })).code).toBe(50000)
  expect((await call('/7/cms/news/del', { token, id: prize })).code).toBe(50000)
  const list = { categoryId: coachBases.categoryId, keywords: uid }
  expect((await manage('/user/apiExtNews/list', admin, list)).data).toMatchObject({
    result: [{ id: prize, uid }],
  })
  // The learner has no base article, so the filter by `keywords` finds nothing; without this check
  // a list that ignored the filter would pass.
  expect(
    (await manage('/user/apiExtNews/list', admin, { ...list, keywords: coach.uid })).code,
  ).toBe(700)
})

test('an addressed reviewer reads the cases of an application, and nothing else', async () => {
  const { call, base, coach, apply, organisation } = await setUp()
  const { uid, token } = await base('健步教练')
  const organizeId = organisation(coach.uid)
  const write = async () => {
    const fields = { token: coach.token, title: '案例', organizeId }
    return (await call<{ id: number }>('/7/cms/news/put', fields)).data.id
  }
  // All three are written alike by the same person. Only the links in the application tell them
  // apart, so the third must stay closed to the base.
  const [shown, chart, other] = [await write(), await write(), await write()]
  const links = [
    `/pages/think/project?id=${shown}&cateId=1&pid=2`,
    `/pages/tuopu/index?title="一"&id=${AesTools.encrypt(chart, 'Aes64')}`,
  ]
  await apply(uid, { 案例: links.join() })
  const read = async (id: number) => (await call('/7/cms/news/detail/v2', { token, id })).code
  expect([await read(shown), await read(chart), await read(other)]).toEqual([0, 0, 10000])
})
