/*
 * Checks that jobs and points stay in step when the server dies, a phone repeats itself, a maker
 * fails or a work is deleted. `fill` gives user 1 fifty points and a price list, a test orders
 * through the functions of `jobs.ts`, and `stateOf` reads back what was spent and how the jobs
 * ended. For sudden ends, `killedAnywhere` records one order as a row of database copies, and each
 * copy is then opened and carried on as a restarted server would.
 */
import { copyFileSync, existsSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, test } from 'vitest'
import { localTime, openDatabase, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { readWanted } from '../shop/basket.ts'
import { changePurse } from '../shop/money.ts'
import { createOrder } from '../shop/orders.ts'
import { refundOrder } from '../shop/refundOrder.ts'
import {
  acceptFree,
  acceptJob,
  acceptReserved,
  deleteJob,
  resumeJobs,
  returnUnclaimed,
  takeJob,
  type Job,
} from './jobs.ts'
import type { Makers } from './maker.ts'
import { runJobs } from './run.ts'

const PRICE = 4
const POINTS = 50
const goodsId = 7

/** Somebody with points, and a price list on which every kind costs the same. */
function fill(db: Db) {
  const now = localTime()
  db.prepare("INSERT INTO user (id, nick, dateAdd) VALUES (1, '画画的人', ?)").run(now)
  db.prepare("INSERT INTO goods (id, name, score, dateAdd) VALUES (?, '一份', ?, ?)").run(
    goodsId,
    PRICE,
    now,
  )
  // The lines are all alike, so it doesn't matter which of them `goodsOf` picks for a kind.
  const prices = Array.from({ length: 12 }, () => `一份，${PRICE}，${goodsId}`).join('\n')
  db.prepare('INSERT INTO page (key, content) VALUES (37, ?)').run(prices)
  changePurse(db, 1, { kind: 'grant', score: POINTS })
}

const making: Makers = {
  picture: async ({ report }) => {
    report(50)
    return { made: { pictures: [] } }
  },
  film: async ({ settle }) => {
    // Five units are reserved for 5 * 4 = 20 points; settling on two returns 12, so the film costs
    // 8.
    settle(2)
    return { made: {} }
  },
}
const failing: Makers = {
  picture: () => Promise.reject(new Refusal(500, '画不出来')),
  async film({ settle }) {
    // Settling comes before the failure, so that `failJob` has to return the rest of an order that
    // is partly paid back already.
    settle(2)
    throw new Refusal(500, '拍不出来')
  },
}

const ask = () => ({ wish: { prompt: '猫' } })

/** What a phone does until it has its answer: it may do all of it again. */
async function orderPicture(db: Db, makers: Makers) {
  const lines = readWanted(db, [{ goodsId, number: 1 }])
  // The page key is the same at each call, which ties a repeated tap to the order it made before.
  const order = createOrder(db, 1, lines, { autoDeliver: true, pageKey: 'tap-1' })
  acceptJob(db, 1, 'picture', order.id, ask)
  await runJobs({ db, dataDir: '' }, makers)
}

async function orderFilm(db: Db, makers: Makers) {
  acceptReserved(db, 1, 'film', 'tap-2', ask(), 5)
  await runJobs({ db, dataDir: '' }, makers)
}

/**
 * Deleted jobs are counted too, as the query doesn't look at `isDeleted`.
 */
function stateOf(db: Db) {
  const points = db.prepare('SELECT score FROM purse WHERE uid = 1').pluck().get()
  const jobs = db.prepare('SELECT * FROM job').all() as Job[]
  return { spent: POINTS - Number(points), states: jobs.map(({ state }) => state) }
}

/** The database as a sudden end would leave it before each of the statements that `run` makes. */
async function killedAnywhere(run: (db: Db) => Promise<void>): Promise<string[]> {
  const dir = mkdtempSync(join(tmpdir(), 'jobs-'))
  const file = join(dir, 'live.db')
  const first = openDatabase(file)
  fill(first)
  first.close()
  const copies: string[] = []
  const copy = () => {
    const name = join(dir, `${copies.length}.db`)
    copyFileSync(file, name)
    // In write-ahead mode, committed rows may lie only in this second file; a copy without it
    // would lose them.
    if (existsSync(`${file}-wal`)) copyFileSync(`${file}-wal`, `${name}-wal`)
    copies.push(name)
  }
  // BEGIN and COMMIT count as writes too, so there is also a copy from just before a commit, which
  // must look as if the transaction had never begun.
  const isWrite = (text: unknown) => !/^\s*(SELECT|PRAGMA)/i.test(String(text))
  const db = new Database(file, { verbose: (text) => isWrite(text) && copy() })
  await run(db)
  // The loop of statements ends before the last one has taken effect, so the finished state needs
  // a copy of its own.
  copy()
  db.close()
  return copies
}

const stories = [
  { name: 'a picture', order: orderPicture, price: PRICE },
  { name: 'a film whose price shows while it is made', order: orderFilm, price: 2 * PRICE },
]

test.each(stories)(
  'wherever the server is killed over $name, there is one work and one charge, or none of both',
  async ({ order, price }) => {
    const copies = await killedAnywhere((db) => order(db, making))
    // With few or no copies the loops below would pass without having tested anything.
    expect(copies.length).toBeGreaterThan(8)
    for (const file of copies) {
      // The phone never comes back.
      const alone = openDatabase(file)
      // Eleven minutes is just past the ten after which a paid order without a job is given back.
      const later = Date.now() + 11 * 60_000
      resumeJobs(alone)
      await runJobs({ db: alone, dataDir: '' }, making)
      returnUnclaimed(alone, later)
      // The second call must find nothing more to return.
      returnUnclaimed(alone, later)
      const { spent, states } = stateOf(alone)
      // Dying before the job was stored leaves no job and nothing spent, once the unclaimed order
      // is paid back.
      expect([spent, states]).toEqual(states.length ? [price, ['done']] : [0, []])
      alone.close()
    }
    for (const file of await killedAnywhere((db) => order(db, making))) {
      // The phone asks again, and once more.
      const db = openDatabase(file)
      resumeJobs(db)
      await order(db, making)
      await order(db, making)
      returnUnclaimed(db, Date.now() + 11 * 60_000)
      expect(stateOf(db)).toEqual({ spent: price, states: ['done'] })
      db.close()
    }
  },
)

test.each(stories)(
  '$name that fails costs nothing, wherever the server is killed',
  async (story) => {
    for (const file of await killedAnywhere((db) => story.order(db, failing))) {
      const db = openDatabase(file)
      resumeJobs(db)
      await story.order(db, failing)
      // An order that was paid back isn't the one that is asked for again.
      const { spent, states } = stateOf(db)
      // A repeat can add a second failed job, so the set folds equal states into one. Without a
      // job the list would be just [0], and the test would fail.
      expect([spent, ...new Set(states)]).toEqual([0, 'failed'])
      db.close()
    }
  },
)

test('an order that can’t be carried out is refused once and for all, and its points are back', () => {
  const db = openDatabase(':memory:')
  fill(db)
  const lines = readWanted(db, [{ goodsId, number: 1 }])
  const { id } = createOrder(db, 1, lines, { autoDeliver: true })
  const refuse = () => {
    throw new Refusal(400, '请输入描述词')
  }
  expect(acceptJob(db, 1, 'picture', id, refuse)).toMatchObject({ state: 'failed' })
  // This time the wish could be read, but the order already has its failed job and gets that one
  // back.
  expect(acceptJob(db, 1, 'picture', id, ask)).toMatchObject({ reason: '请输入描述词' })
  expect(stateOf(db).spent).toBe(0)
})

test('a job that ends the server each time is given up after three tries', () => {
  const db = openDatabase(':memory:')
  fill(db)
  acceptReserved(db, 1, 'film', 'tap', ask(), 1)
  for (let start = 0; start < 3; start += 1) {
    expect(stateOf(db).states).toEqual(['waiting'])
    // Stands in for `takeJob` followed by a crash. Tries 1 and 2 go back to waiting; at 3,
    // `resumeJobs` fails the job.
    db.prepare("UPDATE job SET state = 'working', tries = tries + 1").run()
    resumeJobs(db)
  }
  expect(stateOf(db).states).toEqual(['failed'])
})

test('nobody waits for all that somebody else has ordered', () => {
  const db = openDatabase(':memory:')
  fill(db)
  db.prepare("INSERT INTO user (id, dateAdd) VALUES (2, '')").run()
  for (let song = 0; song < 5; song += 1) acceptFree(db, 1, 'song', `tap-${song}`, ask())
  const begun = [takeJob(db)!, takeJob(db)!, takeJob(db)!]
  acceptFree(db, 2, 'song', 'tap', ask())
  db.prepare("UPDATE job SET state = 'done' WHERE id = ?").run(begun[0]!.id)
  // User 1 still has two songs being made, which take turns 1 and 2, so the waiting ones have
  // turns 3 and 4. User 2's song has turn 1 and goes first, although its id is the highest.
  expect(takeJob(db)).toMatchObject({ uid: 2 })
})

test('works that are thrown away while they are made don’t make room for ever more at once', async () => {
  const db = openDatabase(':memory:')
  fill(db)
  const finish: (() => void)[] = []
  const slow: Makers = {
    song: () => new Promise((done) => finish.push(() => done({ made: {} }))),
  }
  const lines: Promise<void>[] = []
  for (let song = 0; song < 6; song += 1) {
    // This one is deleted before anything takes it, so it must never reach the maker.
    deleteJob(db, acceptFree(db, 1, 'song', `old-${song}`, ask()))
    const job = acceptFree(db, 1, 'song', `tap-${song}`, ask())
    lines.push(runJobs({ db, dataDir: '' }, slow))
    if (song < 3) deleteJob(db, job)
  }
  // `deleteJob` has marked the first three as failed, so the count of working rows in `takeJob` no
  // longer sees them. Their makers still run, and must keep the other three songs waiting.
  expect(finish).toHaveLength(3)
  while (finish.length) {
    finish.shift()!()
    // Gives the queue time to start the next song, which adds its own entry to `finish`.
    await new Promise(setImmediate)
  }
  await Promise.all(lines)
  // The three songs deleted while being made stay failed, since `finishJob` changes only a job
  // that is still working.
  expect(stateOf(db).states.filter((state) => state === 'done')).toHaveLength(3)
})

test('points that the shop gave back by hand don’t return twice', async () => {
  const db = openDatabase(':memory:')
  fill(db)
  const making = orderPicture(db, {
    async picture({ job }) {
      // The refund happens while the job is being made, so `failJob` finds `dateRefund` set and
      // leaves the order alone. Four points returned twice would show as -4 spent.
      refundOrder(db, job.orderId!)
      throw new Refusal(500, '画不出来')
    },
  })
  await expect(making).resolves.toBeUndefined()
  expect(stateOf(db)).toEqual({ spent: 0, states: ['failed'] })
})
