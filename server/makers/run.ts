import type { Server } from '../db.ts'
import { Refusal } from '../operation.ts'
import {
  AT_ONCE,
  failJob,
  finishJob,
  resumeJobs,
  returnUnclaimed,
  takeJob,
  type Job,
} from './jobs.ts'
import { dropSpeeches, makingOf, type Makers } from './maker.ts'

/** Those that run now. A work that is thrown away halfway still keeps its line until it is made. */
let lines = 0

/** Makes what waits, one job after the other, until nothing does. Several of these run side by side. */
export async function runJobs(server: Server, makers: Makers): Promise<void> {
  if (lines >= AT_ONCE) return
  lines += 1
  try {
    for (let job = takeJob(server.db); job; job = takeJob(server.db)) {
      await makeOne(server, makers, job)
    }
  } finally {
    lines -= 1
  }
}

async function makeOne(server: Server, makers: Makers, job: Job) {
  try {
    const make = makers[job.kind]
    if (!make) throw new Refusal(503, '暂时不能制作')
    const { made, videos = [] } = await make(makingOf(server, job) as never)
    finishJob(server.db, job, made, videos)
    if (job.kind === 'speech') await dropSpeeches(server, job)
  } catch (error) {
    const isTold = error instanceof Refusal
    if (!isTold) console.error(`job ${job.id} (${job.kind}):`, error)
    failJob(server.db, job.id, isTold ? error.message : '制作失败，请重试')
  }
}

/** Goes on with what the last run left, and looks now and then for what was paid and never asked for. */
export function startJobs(server: Server, makers: Makers): void {
  resumeJobs(server.db)
  for (let line = 0; line < AT_ONCE; line += 1) void runJobs(server, makers)
  const look = () => {
    returnUnclaimed(server.db)
    void runJobs(server, makers)
  }
  look()
  setInterval(look, 60_000).unref()
}
