import { answered, isNone, isOk, Refusal, type ApiResponse } from '@/backend/answers'
import type { Id, JsonRecord, Page } from '@/backend/operations'
import { daysBefore, localDate, localTime, shownTime } from '@/text/dates'
import { parseStored } from '@/text/storedText'
import type { Notes } from './deviceGate'

// Earlier states of a document: snapshots that it takes while somebody writes, and slots that are
// filled before another device's version comes in.

const SNAPSHOT_PAUSE = 600_000
const DAY = 86_400_000
const LISTED = 2 * DAY

/** True when the last snapshot is long enough ago. */
export const isSnapshotDue = (last: number, now: number) =>
  Math.floor((now - last) / 1000) * 1000 > SNAPSHOT_PAUSE

/** Snapshots are named by the document and their time; the newest is the last. */
export const snapshotKey = (documentId: string, now: number) => `${documentId}-${now}`

/** Some documents keep one for each day, as the first save of that day left them. */
export const dayKey = (documentId: string, now: number, daysBack = 0) =>
  `${documentId}-${daysBefore(new Date(now), daysBack).replaceAll('-', '')}`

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
  const then = new Date(stamp)
  const daysBack = [0, 1, 2].findIndex(
    (days) => daysBefore(new Date(now), days) === localDate(then),
  )
  const day = ['今天', '昨天', '前天'][daysBack] ?? localDate(then).slice(2)
  return `${day} ${localTime(then).slice(11, 16)}`
}

export const stampToDate = (stamp: number) => localTime(new Date(stamp)).slice(0, 16)

export interface Slot {
  readonly data: unknown
  readonly stamp: number
}

const SLOTS = [1, 2, 3] as const

/** The states under some keys; a key that is empty or holds something else gives nothing. */
const readStates = (notes: Notes, keys: readonly string[]): Promise<(Slot | undefined)[]> =>
  Promise.all(
    keys.map(async (key) => {
      const answer = await answered(notes.get(key))
      const stored = isOk(answer) ? parseStored<Partial<Slot>>(answer.data) : undefined
      return Array.isArray(stored?.data) ? (stored as Slot) : undefined
    }),
  )
const readSlots = (notes: Notes, documentId: string) =>
  readStates(
    notes,
    SLOTS.map((slot) => `${documentId}${slot}`),
  )

/** Puts a state into an empty slot, or else in the place of the oldest. */
export async function autoBackup(notes: Notes, documentId: string, data: unknown, now: number) {
  const ages = (await readSlots(notes, documentId)).map((slot) => slot?.stamp ?? 0)
  const slot = SLOTS[ages.indexOf(Math.min(...ages))]
  const content = JSON.stringify({ deviceId: 'phone', data, stamp: now })
  return answered(notes.set(`${documentId}${slot}`, content))
}

/** The user's JSON store, as far as it belongs to the document. */
export interface BackupRecords {
  /** The newest first. */
  list(): Promise<ApiResponse<Page<JsonRecord<{ data?: unknown } | null>>>>
  /** Changes the record with this id, or makes one. */
  put(record: { id?: Id; type: Id; content: string }): Promise<ApiResponse>
}

/** Favourites and other records of the document lie in the same place. */
async function manualBackups(records: BackupRecords) {
  const answer = await answered(records.list())
  const isBackup = ({ type, jsonData }: JsonRecord<{ data?: unknown } | null>) =>
    SLOTS.some((slot) => slot === Number(type)) && Array.isArray(jsonData?.data)
  return { answer, backups: isOk(answer) ? answer.data.result.filter(isBackup) : [] }
}

/** Keeps a state until the third backup after it. */
export async function manualBackup(records: BackupRecords, data: unknown): Promise<ApiResponse> {
  const { answer, backups } = await manualBackups(records)
  if (!isOk(answer) && !isNone(answer)) return answer
  const oldest = backups[SLOTS.length - 1]
  const place = oldest ? { id: oldest.id, type: oldest.type } : { type: backups.length + 1 }
  return answered(records.put({ ...place, content: JSON.stringify({ data }) }))
}

export interface Backup {
  readonly name: string
  readonly data: unknown
}

/**
 * All backups that can be brought back: the person's own, those made before another phone's state came
 * in and, of documents that keep one a day, those of the last days. Throws when there seems to be none
 * because nobody answered.
 */
export async function listBackups(
  records: BackupRecords,
  notes: Notes,
  documentId: string,
  now: number,
  isDaily = false,
): Promise<Backup[]> {
  // Further east, a friend's phone may already have written tomorrow's.
  const days = isDaily ? [-1, 0, 1, 2].map((back) => dayKey(documentId, now, back)) : []
  const [{ answer, backups }, slots, ofDays] = await Promise.all([
    manualBackups(records),
    readSlots(notes, documentId),
    readStates(notes, days),
  ])
  const all = [
    ...backups.map(({ dateUpdate, jsonData }) => ({
      name: `手动备份——${shownTime(dateUpdate)}`,
      data: jsonData?.data,
    })),
    ...slots
      .filter((slot) => slot !== undefined)
      .map(({ stamp, data }) => ({
        name: `${isDaily ? '同步' : '自动'}备份——${stampToDate(stamp)}`,
        data,
      })),
    ...ofDays.flatMap((state, at) =>
      state ? { name: `自动备份${days[at]!.split('-')[1]}`, data: state.data } : [],
    ),
  ]
  if (!all.length && !isOk(answer) && !isNone(answer)) throw new Refusal(answer)
  return all
}
