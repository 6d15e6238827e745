import { creationPrices, priceLines, type JobKind } from '../../src/settings/creation.ts'
import { readFeeLines } from '../../src/text/feeLines.ts'
import { localTime, sql, updateRow, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { pageText } from '../people/editors.ts'
import { readWanted } from '../shop/basket.ts'
import { readGoods } from '../shop/goods.ts'
import { balances } from '../shop/money.ts'
import { createOrder, linesOf, readOrder, type OrderLine } from '../shop/orders.ts'
import { refundOrder } from '../shop/refundOrder.ts'

export interface Job {
  id: number
  uid: number
  kind: JobKind
  orderId: number | null
  pageKey: string | null
  state: 'asleep' | 'waiting' | 'working' | 'done' | 'failed'
  progress: number
  name: string
  cmsId: string
  wish: string
  made: string
  reason: string
  tries: number
  dateAdd: string
}

/** What somebody asks for, read from their call. */
export interface Ask {
  name?: string
  cmsId?: string
  wish: object
}

/** So many jobs are made at the same time; the others wait. */
export const AT_ONCE = 3
const MOST_TRIES = 3
/** Whoever has paid and asks for nothing so long gets the points back. */
const UNCLAIMED = 10 * 60_000

/** The goods item that pays for this kind, as the price list says today. */
export function goodsOf(db: Db, kind: JobKind): number {
  const line = readFeeLines(pageText(db, creationPrices))[priceLines[kind] ?? -1]
  return Number(line?.id) || 0
}

export const readJob = (db: Db, uid: number, id: number) =>
  sql<Job>(db, 'SELECT * FROM job WHERE id = ? AND uid = ? AND isDeleted = 0').get(id, uid)

function addJob(db: Db, row: Partial<Job> & { uid: number }, ask: Ask): Job {
  return sql<Job>(
    db,
    `INSERT INTO job (uid, kind, orderId, pageKey, state, name, cmsId, wish, reason, dateAdd)
     VALUES (@uid, @kind, @orderId, @pageKey, @state, @name, @cmsId, @wish, @reason, @dateAdd)
     RETURNING *`,
  ).get({
    orderId: null,
    pageKey: null,
    state: 'waiting',
    reason: '',
    ...row,
    name: ask.name ?? '',
    cmsId: ask.cmsId ?? '',
    wish: JSON.stringify(ask.wish),
    dateAdd: localTime(),
  })!
}

/**
 * Takes a job that an order has paid for. Asked again, the order gets the same job. What can't be made
 * is refused here and now, and the points go back in the same transaction.
 */
export function acceptJob(
  db: Db,
  uid: number,
  kind: JobKind,
  orderId: number,
  read: (units: number) => Ask,
): Job {
  return db.transaction(() => {
    const order = readOrder(db, uid, orderId)
    const known = sql<Job>(db, 'SELECT * FROM job WHERE orderId = ?').get(orderId)
    if (known) return known
    const goodsId = goodsOf(db, kind)
    const units = linesOf(db, orderId).find((line) => line.goodsId === goodsId)?.number
    if (!units || order.status < 1 || order.dateRefund) {
      throw new Refusal(20013, '订单无效或已退款，请重新提交')
    }
    try {
      return addJob(db, { uid, kind, orderId }, read(units))
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      refundOrder(db, orderId, '没有开始制作，退回')
      return addJob(
        db,
        { uid, kind, orderId, state: 'failed', reason: error.message },
        { wish: {} },
      )
    }
  })()
}

/** Takes a job that is free. One page key, one job. */
export function acceptFree(db: Db, uid: number, kind: JobKind, pageKey: string, ask: Ask): Job {
  return db.transaction(() => {
    const known = sql<Job>(db, 'SELECT * FROM job WHERE uid = ? AND pageKey = ?').get(uid, pageKey)
    return known ?? addJob(db, { uid, kind, pageKey }, ask)
  })()
}

/**
 * Takes a job whose price shows only while it is made. So many units are paid at once, or as many as the points
 * suffice for: nobody spends them elsewhere meanwhile. What is left over comes back with `settleJob`.
 */
export function acceptReserved(
  db: Db,
  uid: number,
  kind: JobKind,
  pageKey: string,
  ask: Ask,
  most: number,
): Job {
  return db.transaction(() => {
    const job = acceptFree(db, uid, kind, pageKey, ask)
    if (job.orderId || job.state === 'failed') return job
    const goodsId = goodsOf(db, kind)
    const price = readGoods(db, goodsId)?.score
    const number = price ? Math.min(most, Math.floor(balances(db, uid).score / price)) : most
    if (!number) throw new Refusal(20000, '可用积分不足')
    const lines = readWanted(db, [{ goodsId, number }])
    const { id: orderId } = createOrder(db, uid, lines, { autoDeliver: true })
    updateRow(db, 'job', job.id, { orderId })
    return { ...job, orderId }
  })()
}

/** Begins with this the page key of what somebody has from the start; nobody can send such a one. */
const GIFT = 'gift-'

/** Works that somebody has from the start. They are made once their owner looks. */
export function giveWorks(
  db: Db,
  uid: number,
  works: { kind: JobKind; name: string; wish: object }[],
) {
  works.forEach(({ kind, ...ask }, at) =>
    addJob(db, { uid, kind, pageKey: `${GIFT}${at}`, state: 'asleep' }, ask),
  )
}

/** The owner looks: true when there is something to make. */
export const wakeJobs = (db: Db, uid: number) =>
  sql(db, "UPDATE job SET state = 'waiting' WHERE uid = ? AND state = 'asleep'").run(uid).changes >
  0

/** How many units are paid of a job whose price shows only while it is made. */
export function paidUnits(db: Db, { kind, orderId }: Job): number | undefined {
  const [line] = kind === 'film' && orderId ? linesOf(db, orderId) : []
  return line && line.number - line.returned
}

/** Gives back what a job that is being made didn't need of its price. */
export function settleJob(db: Db, job: Job, units: number): void {
  db.transaction(() => {
    const isMade = sql(db, "SELECT 1 FROM job WHERE id = ? AND state = 'working'")
    if (!isMade.get(job.id)) throw new Refusal(700, '作品已删除')
    const paid = paidUnits(db, job)
    if (paid === undefined || paid === units) return
    if (paid < units) throw new Refusal(20000, '可用积分不足')
    const [{ goodsId }] = linesOf(db, job.orderId!) as [OrderLine]
    refundOrder(db, job.orderId!, '按实际时长退回', { goodsId, number: paid - units })
  })()
}

/**
 * The next job that waits, now being made; undefined when there is none, or enough are under way. People take
 * turns: nobody waits for all that somebody else has ordered.
 */
export function takeJob(db: Db): Job | undefined {
  return sql<Job>(
    db,
    `UPDATE job SET state = 'working', tries = tries + 1
     WHERE id = (SELECT id FROM
         (SELECT id, state, row_number() OVER (PARTITION BY uid ORDER BY state = 'waiting', id) AS turn
          FROM job WHERE state IN ('waiting', 'working'))
       WHERE state = 'waiting' ORDER BY turn, id LIMIT 1)
       AND (SELECT count(*) FROM job WHERE state = 'working') < ${AT_ONCE}
     RETURNING *`,
  ).get()
}

export const reportJob = (db: Db, id: number, percent: number) =>
  sql(db, "UPDATE job SET progress = ? WHERE id = ? AND state = 'working' AND progress < ?").run(
    percent,
    id,
    percent,
  )

/** Puts the work into its owner's hands. The articles that stand for it learn where its films lie. */
export function finishJob(db: Db, { id, uid, cmsId }: Job, made: object, videos: string[]): void {
  db.transaction(() => {
    const { changes } = sql(
      db,
      "UPDATE job SET state = 'done', progress = 100, made = ? WHERE id = ? AND state = 'working'",
    ).run(JSON.stringify(made), id)
    if (!changes) return
    cmsId.split(',').forEach((article, at) => {
      const video = videos[at]
      const write = 'UPDATE article SET video = ? WHERE id = ? AND uid = ? AND isDraft = 1'
      if (video) sql(db, write).run(video, Number(article), uid)
    })
  })()
}

/** Ends a job without a work; what it cost goes back. */
export function failJob(db: Db, id: number, reason: string): void {
  db.transaction(() => {
    const job = sql<Job>(
      db,
      `UPDATE job SET state = 'failed', reason = ? WHERE id = ? AND state IN ('asleep', 'waiting', 'working')
       RETURNING *`,
    ).get(reason, id)
    // The shop's staff may have given the points back already.
    const isPaid = sql(db, 'SELECT 1 FROM shopOrder WHERE id = ? AND dateRefund IS NULL')
    if (job?.orderId && isPaid.get(job.orderId)) refundOrder(db, job.orderId, '没有做成，退回')
  })()
}

/** The service that makes this kind of work, where this server doesn't. */
export const outsideMaker = (kind: JobKind, env = process.env) =>
  env[`MAKER_${kind.toUpperCase()}_URL`]

/**
 * Throws a work away. One that isn't finished yet is never made, and costs nothing; but an outside maker that
 * has it already is paid for it.
 */
export function deleteJob(db: Db, { id, kind }: Job): void {
  db.transaction(() => {
    const isMade = sql(db, "SELECT 1 FROM job WHERE id = ? AND state = 'working'").get(id)
    if (!isMade || !outsideMaker(kind)) failJob(db, id, '已删除')
    updateRow(db, 'job', id, { isDeleted: 1 })
  })()
}

/** After a start: what the last run was making begins again. */
export function resumeJobs(db: Db): void {
  const stopped = sql<Job>(db, "SELECT * FROM job WHERE state = 'working'").all()
  for (const { id, tries } of stopped) {
    if (tries < MOST_TRIES) updateRow(db, 'job', id, { state: 'waiting' })
    else failJob(db, id, '制作中断，请重试')
  }
}

/** Gives back what was paid for a job that never came. */
export function returnUnclaimed(db: Db, now = Date.now()): void {
  const goods = (Object.keys(priceLines) as JobKind[]).map((kind) => goodsOf(db, kind))
  const orders = sql<number>(
    db,
    `SELECT DISTINCT shopOrder.id FROM orderLine JOIN shopOrder ON shopOrder.id = orderId
     WHERE goodsId IN (SELECT value FROM json_each(?)) AND status > 0 AND dateRefund IS NULL
       AND datePay <= ? AND NOT EXISTS (SELECT 1 FROM job WHERE job.orderId = shopOrder.id)`,
  ).pluck()
  const since = localTime(new Date(now - UNCLAIMED))
  for (const id of orders.all(JSON.stringify(goods.filter(Boolean)), since)) {
    refundOrder(db, id, '没有开始制作，退回')
  }
}
