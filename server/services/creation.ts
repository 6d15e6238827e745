/*
 * Mounts the routes that order works, ask after them, list them and remove them. serve gives each
 * route the size limit, the login check and one shape of reply, while the tables trades and
 * shelves supply the paths and the rules. An order runs through begin, which reads and checks the
 * wish, has a job accepted and starts the queue without waiting for it. Works named by id are
 * looked up through needJob, which ties them to their owner and kind.
 */
import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { checkWords } from '../articles/moderation.ts'
import { keepPace } from '../bounds/attempts.ts'
import type { Server } from '../db.ts'
import type { FilmWish } from '../makers/demo/making.ts'
import { mostMinutes } from '../makers/filmLength.ts'
import { makers } from '../makers/index.ts'
import {
  acceptFree,
  acceptJob,
  acceptReserved,
  readJob,
  wakeJobs,
  type Job,
} from '../makers/jobs.ts'
import { ownFile, readOwnFile } from '../makers/maker.ts'
import { runJobs } from '../makers/run.ts'
import { Refusal } from '../operation.ts'
import { userOfToken } from '../people/access.ts'
import { fieldsOf, type Fields } from './fields.ts'
import { listWorks, removeWork, shelves } from './shelves.ts'
import { text, trades, type Desk, type Trade } from './trades.ts'

type Answering = (fields: Fields, uid: number) => unknown

/** What is free, or begins before anything is paid, has a pace. */
const UNPAID = { atOnce: 20, every: 15_000 }

/** Orders of works, and what the app asks about them. Everybody sees and touches only their own. */
export function mountCreation(app: Hono, server: Server): void {
  const { db } = server
  // No status is passed, so the reply goes out as 200 even for code 413; a client has to read the
  // code in the body.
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
        const result = await answer(fields, user.id)
        // With asText the result is JSON inside a JSON string, and the client parses it a second
        // time.
        return c.json({ code: 0, message: '', result: asText ? JSON.stringify(result) : result })
      } catch (error) {
        if (error instanceof Refusal) return refused(c, error)
        throw error
      }
    })
  }

  function needJob(uid: number, id: unknown, kinds: readonly string[]): Job {
    const job = readJob(db, uid, Number(id))
    // An unknown id, another person's work and a work of the wrong kind get the same answer.
    if (!job || !kinds.includes(job.kind)) throw new Refusal(700, '作品不存在或已删除')
    return job
  }

  function deskOf(uid: number, units: number): Desk {
    return {
      units,
      find(id, ...kinds) {
        const job = needJob(uid, id, kinds)
        if (job.state !== 'done') throw new Refusal(400, '所选的作品还没有完成')
        return job
      },
      ownFile(address) {
        const name = ownFile(server, uid, address)
        if (!name) throw new Refusal(700, '找不到上传的文件')
        // Built from the name that was found, so the wish holds a path on this server and not the
        // address as it was sent.
        return `/files/${name}`
      },
    }
  }

  const begin =
    ({ kind, read, accepted }: Trade): Answering =>
    async (fields, uid) => {
      // A callback, because the units of a paid work are known only once acceptJob has its order.
      // The whole wish is checked as JSON, so a field added to it later is covered too.
      const readChecked = (units: number) => {
        const ask = read(fields, deskOf(uid, units))
        checkWords(db, ask.name ?? '', JSON.stringify(ask.wish))
        return ask
      }
      // Speeches to listen to are free; what a film costs shows once its speech is there.
      const hasNoOrder = kind === 'speech' || kind === 'film'
      // Comes before the fields are read, so failed calls use up the pace as well. Each kind has
      // its own count per person.
      if (hasNoOrder || kind === 'join') keepPace(db, `${kind}:${uid}`, UNPAID)
      const pageKey = text(fields, 'pageKey', 50)
      if (hasNoOrder && !pageKey) throw new Refusal(400, '参数pageKey不能为空')
      const accept = async () => {
        if (!hasNoOrder) return acceptJob(db, uid, kind, Number(fields.order_id), readChecked)
        const ask = readChecked(1)
        const key = `tap-${pageKey}`
        if (kind === 'speech') return acceptFree(db, uid, kind, key, ask)
        // Reserves for the longest that the film can become, which may mean reading the person's
        // own files first.
        const minutes = await mostMinutes(ask.wish as FilmWish, (file) =>
          readOwnFile(server, uid, file),
        )
        return acceptReserved(db, uid, kind, key, ask, minutes)
      }
      const job = await accept()
      // A job can come back already failed; its reason then becomes the refusal.
      if (job.state === 'failed') throw new Refusal(400, job.reason)
      // Not awaited: the reply goes out now, and the app asks later how the work is doing.
      void runJobs(server, makers)
      return accepted(job)
    }

  for (const trade of trades) {
    serve(trade.add, begin(trade), trade.acceptedAsText)
    const { kind, query, told, toldAsText } = trade
    const kinds = kind === 'song' ? ['song', 'join'] : [kind]
    if (query && told) {
      serve(query, ({ jobId, id }, uid) => told(needJob(uid, jobId ?? id, kinds)), toldAsText)
    }
  }

  for (const shelf of shelves) {
    serve(shelf.list, ({ page, pageSize }, uid) => {
      if (wakeJobs(db, uid)) void runJobs(server, makers)
      return listWorks(db, uid, shelf, Number(page), Number(pageSize))
    })
    serve(shelf.remove, ({ id, index }, uid) => {
      // No index means the whole work. An empty string is tested by itself because Number('') is
      // 0, which would name the first piece.
      const at = index === undefined || index === '' ? undefined : Number(index)
      removeWork(db, shelf, needJob(uid, id, shelf.kinds), at)
    })
  }

  const lists = new Map([
    ['video', '/lumaList'],
    ['music', '/sunoList'],
  ])
  serve('/getVideoDetail', ({ id, type }, uid) => {
    const list = lists.get(String(type)) ?? '/getMyVideoList'
    // The ! holds only while shelves has an entry for each of the three list paths used here.
    const shelf = shelves.find((one) => one.list === list)!
    return [shelf.record(needJob(uid, id, shelf.kinds))]
  })
}
