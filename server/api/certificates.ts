/*
 * Issues, lists, checks and deletes certificates, all kept in one table. Issuing goes through
 * `needIssuer`, which settles who issues and for which article, and then through one transaction
 * that finds the application's certificate or inserts a new one. Listing and deleting share the
 * condition from `issued`, so a base reaches its own rows and no others. Rows leave through
 * `record`, which drops the issuer and the application; the holder's own list alone shows the
 * identity number unmasked.
 */
import { randomInt } from 'node:crypto'
import { coachBases } from '../../src/settings/deployment.ts'
import { maskIdCard } from '../../src/text/idCard.ts'
import { readArticle } from '../articles/articles.ts'
import { keepPace } from '../bounds/attempts.ts'
import { allOf, listRows, type Condition } from '../bounds/paging.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Call, type Operations } from '../operation.ts'
import { readUser } from '../people/access.ts'
import { hasRight, needRight } from '../people/roles.ts'
import { needEntry } from './entries.ts'

/**
 * `uid` is the holder and `issuer` the user who issued; `prize` is the id of the article it was
 * issued under. `entryId` is null when no application stood behind it.
 */
interface Certificate {
  id: number
  certName: string
  certNo: string
  name: string
  idcard: string
  uid: number
  issuer: number
  prize: number
  cover: number
  speciality: number
  type: string
  entryId: number | null
  dateAdd: string
}

/** How many certificates one address may look up. */
const CHECKS = { atOnce: 60, every: 1000 }

/** As callers read it; these four are the same on every certificate. */
const record = ({ issuer: _issuer, entryId: _entry, ...row }: Certificate) => ({
  ...row,
  stamp: 1,
  logo: 1,
  sex: 1,
  grade: 0,
})

/**
 * What makes issuing repeatable: `issue` asks here before it inserts, within the same transaction.
 */
const certificateOf = (db: Db, entryId: number) =>
  sql<Certificate>(db, 'SELECT * FROM certificate WHERE entryId = ?').get(entryId)

/** A base issues in its own name, and only the kinds that its article lists. */
function needIssuer(call: Call, certName: string) {
  const user = needRight(call, 'certificates')
  const article = readArticle(call.db, call.form.number('prize'))
  // Without the check on the category, an article from anywhere else could name its own kinds.
  if (!article || article.categoryId !== coachBases.categoryId) {
    throw new Refusal(10000, '发证机构不存在')
  }
  const mayAll = hasRight(call.db, user, 'bases')
  // Both commas separate: 'vuva，健步教练' gives vuva证书 and 健步教练证书. The comparison is exact, spaces
  // included.
  const kinds = article.descript.split(/[,，]/).map((kind) => `${kind}证书`)
  if (!mayAll && (article.uid !== user.id || !kinds.includes(certName))) {
    throw new Refusal(10000, '没有颁发这种证书的权限')
  }
  return { user, article }
}

function issue(call: Call) {
  const { db, form } = call
  const certName = form.text('certName')
  const { user, article } = needIssuer(call, certName)
  const texts = form.texts(['certNo', 'name', 'idcard', 'type'])
  if (!texts.certNo?.trim() || !texts.name?.trim()) throw new Refusal(400, '请填写完整')
  // Finding an earlier certificate, choosing a free number and inserting belong together; a
  // refusal thrown on the way rolls back.
  return db.transaction(() => {
    // An acceptance that was cut off comes again, and finds what it made.
    const entry = form.number('entryId') ? needEntry(call, form.number('entryId')) : undefined
    const made = entry && certificateOf(db, entry.id)
    if (made) return ok({ id: made.id })
    // Must come after the search for an existing certificate: a repeated acceptance may find the
    // application already past status 1, and would be refused here instead of getting its id.
    if (entry && entry.status !== 1) throw new Refusal(10000, '该申请已经处理过')
    // With an application the holder is whoever applied, whatever `uid` the form names.
    const uid = entry?.uid ?? form.number('uid')
    if (uid === user.id && !hasRight(db, user, 'bases')) {
      throw new Refusal(10000, '不能给自己颁发证书')
    }
    if (!readUser(db, uid)) throw new Refusal(400, '没有这个网站ID')
    let { certNo } = texts
    // Repeats until the number is free: a taken B1 may become B1-4821, and if that is taken too,
    // B1-4821-7310. The answer holds just the id, so callers see the final number when they read
    // the certificate.
    while (sql(db, 'SELECT 1 FROM certificate WHERE certNo = ?').get(certNo)) {
      if (!entry) throw new Refusal(10000, '证书编号已存在')
      // Another base may have typed the number that this application gets: it is accepted all the same.
      certNo = `${certNo}-${randomInt(1000, 10_000)}`
    }
    // `certNo` has to follow `...texts`, or the typed number would replace the one found free
    // above.
    const id = insertRow(db, 'certificate', {
      certName,
      ...texts,
      certNo,
      uid,
      issuer: user.id,
      prize: article.id,
      cover: form.number('cover'),
      speciality: form.number('speciality'),
      entryId: entry?.id ?? null,
      dateAdd: localTime(),
    })
    return ok({ id })
  })()
}

/** Administrators see all certificates, coach bases those they issued. */
function issued(call: Call): Condition[] {
  const user = needRight(call, 'certificates')
  return hasRight(call.db, user, 'bases') ? [] : [['issuer = ?', user.id]]
}

export const certificateOperations: Operations = {
  /** Whoever knows number and holder may check it; the identity number stays masked. */
  '/makerCertificate/search'(call) {
    const { db, form, address } = call
    // Comes before the query, so lookups that find nothing pass through it as well.
    keepPace(db, `certificate:${address}`, CHECKS)
    const found = sql<Certificate>(
      db,
      'SELECT * FROM certificate WHERE certNo = ? AND name = ?',
    ).get(form.text('certNo').trim(), form.text('name').trim())
    if (!found) return nothing('未查到相关证书')
    return ok({ ...record(found), idcard: maskIdCard(found.idcard) })
  },
  '/makerCertificate/my'(call) {
    const own = 'SELECT * FROM certificate WHERE uid = ? ORDER BY id DESC LIMIT 1000'
    const rows = sql<Certificate>(call.db, own).all(call.needUser().id)
    return rows.length ? ok(rows.map(record)) : nothing()
  },

  '/user/makerCertificate/add': issue,
  '/user/makerCertificate/list'(call) {
    const { where, values } = allOf([['certName = ?', call.form.text('certName')], ...issued(call)])
    return listRows<Certificate>(
      call,
      { from: `certificate WHERE ${where}`, values, order: 'id DESC' },
      (row) => ({ ...record(row), idcard: maskIdCard(row.idcard) }),
    )
  },
  '/user/makerCertificate/del'(call) {
    // The issuer is part of the DELETE itself: somebody else's certificate changes no row and gets
    // the same answer as one that doesn't exist.
    const { where, values } = allOf([['id = ?', call.form.number('id')], ...issued(call)])
    const { changes } = sql(call.db, `DELETE FROM certificate WHERE ${where}`).run(...values)
    return changes ? ok() : nothing('证书不存在')
  },
}
