/*
 * Serves the points and the account balance of the signed-in user. The check-in and the vouchers
 * both credit through `changePurse`, while the two logs page through `purseLog`, newest first.
 * Both logs read the same rows: the points log takes those whose score isn't 0, the cash log those
 * whose cents aren't.
 */
import { countGuess } from '../bounds/attempts.ts'
import { listRows } from '../bounds/paging.ts'
import { localTime, sql } from '../db.ts'
import { nothing, ok, refuse, Refusal, type Operations } from '../operation.ts'
import { balances, changePurse, kinds, type Kind } from '../shop/money.ts'

/** What the daily check-in gives: a few answers of the AI. */
const SIGN_SCORE = 5

/**
 * Both check-in operations must build the same key, as one writes under it and the other looks for
 * it. It changes once the first ten characters of `localTime` do.
 */
const signOfToday = () => `sign:${localTime().slice(0, 10)}`

/**
 * `cents` and `score` carry a sign: below 0 means going out, which both logs turn into `behavior`
 * 1.
 */
interface LogRow {
  kind: Kind
  remark: string
  cents: number
  score: number
  scoreLeft: number
  dateAdd: string
}

/** Points and the account balance. */
export const pointsOperations: Operations = {
  '/user/amount': ({ db, needUser }) => ok(balances(db, needUser().id)),

  '/score/sign'({ db, needUser }) {
    const entry = { kind: 'sign', score: SIGN_SCORE, once: signOfToday() } as const
    // There is no look beforehand: a falsy answer is taken to mean that today's key is used up.
    if (!changePurse(db, needUser().id, entry)) return refuse(20001, '今天已经签到过了')
    return ok({ score: SIGN_SCORE })
  },

  '/score/today-signed'({ db, needUser }) {
    const done = sql(db, 'SELECT 1 FROM purseLog WHERE uid = ? AND once = ?').get(
      needUser().id,
      signOfToday(),
    )
    return done ? ok() : nothing('今天还没有签到')
  },

  '/score/exchange'({ db, form, needUser, address }) {
    const uid = needUser().id
    // Counted outside the transaction, because a refusal in there rolls everything back and would
    // take the count along.
    const wasRight = countGuess(db, address, `voucher:${uid}`)
    const score = db.transaction(() => {
      const number = form.text('number').trim()
      const voucher = sql<{ score: number; usedBy: number | null }>(
        db,
        'SELECT score, usedBy FROM voucher WHERE number = ?',
      ).get(number)
      if (!voucher) throw new Refusal(20002, '积分券券号不正确')
      // Their own try may have been heard although its answer got lost.
      if (voucher.usedBy === uid) throw new Refusal(20003, '这张积分券你已经兑换过，积分已到账')
      if (voucher.usedBy !== null) throw new Refusal(20003, '积分券已被使用')
      // Marking the voucher and crediting its score stand or fall together, so none is used up
      // without its points or credited twice.
      sql(db, 'UPDATE voucher SET usedBy = ? WHERE number = ?').run(uid, number)
      changePurse(db, uid, { kind: 'voucher', score: voucher.score, remark: number })
      return voucher.score
    })()
    wasRight()
    return ok({ score })
  },

  '/score/logs': (call) =>
    listRows<LogRow>(
      call,
      {
        from: 'purseLog WHERE uid = ? AND score <> 0',
        values: [call.needUser().id],
        order: 'id DESC',
        mayBeEmpty: true,
      },
      ({ kind, remark, score, scoreLeft, dateAdd }) => ({
        typeStr: kinds[kind].text,
        behavior: score < 0 ? 1 : 0,
        behaviorStr: score < 0 ? '支出' : '收入',
        remark,
        score,
        scoreLeft,
        dateAdd,
      }),
    ),

  '/user/cashLog/v2'(call) {
    const { form, needUser } = call
    const types = form.text('types').split(',').filter(Boolean).map(Number)
    // Without `types` every kind is wanted; types that match no kind leave an empty list, and so
    // no rows.
    const wanted = (Object.keys(kinds) as Kind[]).filter(
      (kind) => !types.length || types.includes(kinds[kind].type),
    )
    // Only these three fixed operators reach the SQL text: `behavior` 1 gives "<" (spent), 0 gives
    // ">" (received), and a form without it gives "<>" (both).
    const side = form.has('behavior') ? (form.number('behavior') ? '<' : '>') : '<>'
    return listRows<LogRow>(
      call,
      {
        from: `purseLog WHERE uid = ? AND cents ${side} 0
          AND kind IN (SELECT value FROM json_each(?))`,
        values: [needUser().id, JSON.stringify(wanted)],
        order: 'id DESC',
        mayBeEmpty: true,
      },
      ({ kind, remark, cents, dateAdd }) => ({
        typeStr: kinds[kind].text,
        behavior: cents < 0 ? 1 : 0,
        amount: Math.abs(cents) / 100,
        remark,
        dateAdd,
      }),
    )
  },

  /** Money leaves only through the website in WeChat, which this back end doesn't have. */
  '/user/withDraw/list'({ needUser }) {
    // Called for its check alone, so that guests are refused here too.
    needUser()
    return ok([])
  },
}
