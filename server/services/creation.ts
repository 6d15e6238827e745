import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { userOfToken } from '../access.ts'
import type { Server } from '../app.ts'
import { acceptJob, acceptUnpaid, readJob } from '../jobs.ts'
import { makers } from '../makers/index.ts'
import { runJobs } from '../makers/run.ts'
import { checkWords } from '../moderation.ts'
import { Refusal } from '../operation.ts'
import { isPaidFirst, trades, type Fields, type Trade } from './trades.ts'
import { fieldsOf } from './utility.ts'

type Answering = (fields: Fields, uid: number, c: Context) => unknown

/** Orders of works, and what the app asks about them. Everybody sees and touches only their own. */
export function mountCreation(app: Hono, server: Server): void {
  const { db } = server
  const refused = (c: Context, { code, message }: Refusal) =>
    c.json({ code, message, result: { code, msg: message, message } })
  const tooBig = bodyLimit({
    maxSize: 1024 * 1024,
    onError: (c) => refused(c, new Refusal(413, '内容过大')),
  })

  /** One path for signed-in people; a refusal reads the same wherever a page looks for it. */
  function serve(path: string, answer: Answering, asText = false) {
    app.post(path, tooBig, async (c) => {
      try {
        const fields = await fieldsOf(c)
        const user = userOfToken(db, String(fields.token ?? ''))
        if (!user) throw new Refusal(2000, '请先登录')
        const result = answer(fields, user.id, c)
        return c.json({ code: 0, message: '', result: asText ? JSON.stringify(result) : result })
      } catch (error) {
        if (error instanceof Refusal) return refused(c, error)
        throw error
      }
    })
  }

  const begin =
    ({ kind, read, accepted }: Trade): Answering =>
    (fields, uid) => {
      const readChecked = (units: number) => {
        const ask = read(fields, units)
        checkWords(db, ask.name ?? '', JSON.stringify(ask.wish))
        return ask
      }
      const job = isPaidFirst(kind)
        ? acceptJob(db, uid, kind, Number(fields.order_id), readChecked)
        : acceptUnpaid(db, uid, kind, String(fields.pageKey ?? ''), readChecked(1))
      if (job.state === 'failed') throw new Refusal(400, job.reason)
      void runJobs(server, makers)
      return accepted(job)
    }

  for (const trade of trades) {
    serve(trade.add, begin(trade), trade.acceptedAsText)
    const { query, told, toldAsText } = trade
    if (!query || !told) continue
    const tell: Answering = ({ jobId, id }, uid) => {
      const job = readJob(db, uid, Number(jobId ?? id))
      if (!job) throw new Refusal(700, '作品不存在或已删除')
      return told(job)
    }
    serve(query, tell, toldAsText)
  }
}
