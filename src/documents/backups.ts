import { answered, isOk } from '@/backend/answers'
import { localDate, localTime } from '@/text/dates'
import { parseStored } from '@/text/storedText'
import type { Notes } from './deviceGate'

// Earlier states of a document: snapshots that it takes while somebody writes, and slots that are
// filled before another device's version comes in.

const SNAPSHOT_PAUSE = 600_000
const LISTED = 172_800_000

/** True when the last snapshot is long enough ago. */
export const isSnapshotDue = (last: number, now: number) =>
  Math.floor((now - last) / 1000) * 1000 > SNAPSHOT_PAUSE

/** Snapshots are named by the document and their time; the newest is the last. */
export const snapshotKey = (documentId: string, now: number) => `${documentId}-${now}`

const timeOf = (key: string) => Number(key.split('-')[1])

const listed = (stamps: unknown, now: number) =>
  (typeof stamps === 'string' ? stamps.split(',') : []).filter((key) => now - timeOf(key) < LISTED)

/** The list of snapshots with another one, and without those that are too old. */
export const addSnapshot = (stamps: unknown, key: string, now: number) =>
  [...listed(stamps, now), key].join()

export interface Snapshot {
  readonly id: string
  readonly time: string
}

/** The snapshots that can be brought back, the newest first. */
export const snapshots = (stamps: unknown, now: number): Snapshot[] =>
  listed(stamps, now)
    .reverse()
    .map((id) => ({ id, time: formatTimestamp(timeOf(id), now) }))

/** 今天 14:03, or with the date for older ones. */
export function formatTimestamp(stamp: number, now: number): string {
  const today = new Date(now)
  const then = new Date(stamp)
  const daysBack = [0, 1, 2].findIndex((days) => {
    const day = new Date(today.getFullYear(), today.getMonth(), today.getDate() - days)
    return localDate(day) === localDate(then)
  })
  const day = ['今天', '昨天', '前天'][daysBack] ?? localDate(then).slice(2)
  return `${day} ${localTime(then).slice(11, 16)}`
}

export const stampToDate = (stamp: number) => localTime(new Date(stamp)).slice(0, 16)

export interface Slot {
  readonly data: unknown
  readonly stamp: number
}

const SLOTS = [1, 2, 3] as const

/** The automatic backups by slot; a slot that is empty or holds something else gives nothing. */
export const readSlots = (notes: Notes, documentId: string): Promise<(Slot | undefined)[]> =>
  Promise.all(
    SLOTS.map(async (slot) => {
      const answer = await answered(notes.get(`${documentId}${slot}`))
      const stored = isOk(answer) ? parseStored<Partial<Slot>>(answer.data) : undefined
      return Array.isArray(stored?.data) ? (stored as Slot) : undefined
    }),
  )

/** Puts a state into an empty slot, or else in the place of the oldest. */
export async function autoBackup(notes: Notes, documentId: string, data: unknown, now: number) {
  const ages = (await readSlots(notes, documentId)).map((slot) => slot?.stamp ?? 0)
  const slot = SLOTS[ages.indexOf(Math.min(...ages))]
  const content = JSON.stringify({ deviceId: 'phone', data, stamp: now })
  return answered(notes.set(`${documentId}${slot}`, content))
}
