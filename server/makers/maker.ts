import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { JobKind } from '../../src/settings/creation.ts'
import { sql, type Server } from '../db.ts'
import { Refusal } from '../operation.ts'
import { storeFile } from '../services/files.ts'
import { paidUnits, reportJob, settleJob, type Job } from './jobs.ts'

/** What a maker has at hand. A `Refusal` that it throws is told to the person. */
export interface Making<Wish = unknown> {
  job: Job
  wish: Wish
  /** Percent */
  report(progress: number): void
  /** Keeps a file among those of the job's owner; gives its address. */
  keep(bytes: Uint8Array<ArrayBuffer>, name: string): Promise<string>
  /** A file that the job's owner has uploaded or got here. */
  read(address: string): Promise<Buffer>
  /** How many units are paid, of kinds whose price shows while they are made. */
  paid?: number
  /** So many units were needed: the price of the others goes back. Refuses when more were needed than are paid. */
  settle(units: number): void
}

/** What came of a job; the addresses of its films go to the articles that stand for them. */
export interface Made {
  made: object
  videos?: string[]
}

/** Makes one kind of work. Begun again after a stop, it does the same once more. */
export type Maker = (making: Making<never>) => Promise<Made>
export type Makers = Partial<Record<JobKind, Maker>>

const fileName = /\/files\/([a-z0-9]{11}\.\w{2,5})$/

/** The name of an uploaded file, if it is this user's. */
export function ownFile({ db }: Server, uid: number, address: string): string | undefined {
  const name = fileName.exec(address)?.[1]
  const own = sql(db, 'SELECT 1 FROM storedFile WHERE name = ? AND uid = ?')
  return name && own.get(name, uid) ? name : undefined
}

export async function readOwnFile(server: Server, uid: number, address: string) {
  const name = ownFile(server, uid, address)
  if (!name) throw new Refusal(700, '找不到上传的文件')
  return readFile(join(server.dataDir, 'files', name))
}

export function makingOf(server: Server, job: Job): Making {
  const { db } = server
  return {
    job,
    wish: JSON.parse(job.wish) as unknown,
    report: (progress) => void reportJob(db, job.id, Math.min(99, Math.round(progress))),
    keep: async (bytes, name) => (await storeFile(server, job.uid, { name, pieces: [bytes] })).url,
    read: (address) => readOwnFile(server, job.uid, address),
    paid: paidUnits(db, job),
    settle: (units) => settleJob(db, job, units),
  }
}

/** Speeches are listened to once: a new one takes the place of those before it. */
export async function dropSpeeches({ db, dataDir }: Server, { uid, id }: Job): Promise<void> {
  const former = sql<Job>(
    db,
    "DELETE FROM job WHERE uid = ? AND kind = 'speech' AND state IN ('done', 'failed') AND id < ? RETURNING *",
  ).all(uid, id)
  for (const { made } of former) {
    const name = fileName.exec((JSON.parse(made) as { url?: string }).url ?? '')?.[1]
    if (!name) continue
    sql(db, 'DELETE FROM storedFile WHERE name = ?').run(name)
    await rm(join(dataDir, 'files', name), { force: true })
  }
}
