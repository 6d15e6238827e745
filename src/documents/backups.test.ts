/*
 * Checks when snapshots are due and how long they stay listed, then how automatic and manual
 * backups share out their three places. The stores are kept in memory and answer like the backend,
 * with code 700 when there is nothing, and times are counted from one fixed moment, so names with
 * dates can be compared literally.
 */
import { describe, expect, it } from 'vitest'
import type { ApiResponse } from '@/backend/answers'
import type { JsonRecord } from '@/backend/operations'
import {
  addSnapshot,
  autoBackup,
  dayKey,
  isSnapshotDue,
  listBackups,
  manualBackup,
  snapshots,
  type BackupRecords,
} from './backups'

const ok = <T>(data: T): ApiResponse<T> => ({ code: 0, msg: 'success', data })
const none = { code: 700, msg: '暂无数据', data: undefined as never }
const HOUR = 3600_000
/**
 * Months count from 0, so this is 10 May, in local time like the names that are checked.
 */
const now = new Date(2024, 4, 10, 14, 3).getTime()

describe('snapshots', () => {
  it('are taken when more than ten minutes have passed', () => {
    // The pause is measured in whole seconds: 600,999 ms count as 600,000, which isn't more than
    // the limit.
    expect([600_000, 600_999, 601_000].map((time) => isSnapshotDue(0, time))).toEqual([
      false,
      false,
      true,
    ])
  })

  it('are listed for two days, the newest first, by the day they were taken', () => {
    const hours = [50, 47, 20, 0]
    const stamps = hours.reduce((list, ago) => {
      const at = now - ago * HOUR
      return addSnapshot(list, `57-${at}`, at)
    }, '')
    // The leading comma gives an empty key whose time is NaN; it fails the age comparison and
    // drops out. The snapshot of 50 hours ago is past the 48 that are listed.
    expect(snapshots(`,${stamps}`, now).map(({ time }) => time)).toEqual([
      '今天 14:03',
      '昨天 18:03',
      '前天 15:03',
    ])
    expect(addSnapshot(stamps, `57-${now + 40 * HOUR}`, now + 40 * HOUR).split(',')).toHaveLength(2)
    expect(snapshots(undefined, now)).toEqual([])
  })
})

describe('backups', () => {
  function places() {
    const texts = new Map<string, string>()
    const list: JsonRecord<{ data?: unknown } | null>[] = []
    const notes = {
      get: async (key: string) => (texts.has(key) ? ok(texts.get(key)!) : none),
      set: async (key: string, text: string) => ok(void texts.set(key, text)),
    }
    let time = 0
    const records: BackupRecords = {
      list: async () => (list.length ? ok({ result: [...list], totalRow: 0, totalPage: 1 }) : none),
      async put({ id, type, content }) {
        const old = list.findIndex((one) => one.id === id)
        // A changed record leaves its old position and comes back at the front, because
        // manualBackup relies on the newest being first to find the oldest as the third.
        if (old >= 0) list.splice(old, 1)
        const record = { id: id ?? list.length + 1, type, jsonData: JSON.parse(content) }
        list.unshift({ ...record, dateUpdate: `${++time}` } as (typeof list)[number])
        return ok(null)
      },
    }
    return { texts, list, notes, records }
  }

  it('of the app take the oldest of three places', async () => {
    const { notes, records, texts } = places()
    // The device record of another document may lie under the same key.
    texts.set('572', '{"deviceId":"x","type":"save","stamp":9}')
    // The foreign record in slot 2 has no data array, so it counts as age 0 and is overwritten by
    // the second backup. The fourth finds slot 1 the oldest, hence the order 4, 2, 3 by slot.
    for (const at of [1, 2, 3, 4]) await autoBackup(notes, '57', [at], now + at * HOUR)
    texts.set(dayKey('57', now - 24 * HOUR), '{"data":["day"]}')
    const all = await listBackups(records, notes, '57', now, true)
    expect(all.map(({ data }) => data)).toEqual([[4], [2], [3], ['day']])
    expect(all[3]!.name).toBe('自动备份20240509')
    expect(all[0]!.name).toBe('同步备份——2024-05-10 18:03')
  })

  it('of a person are three, and leave a favourite of the same document alone', async () => {
    const { notes, records, list } = places()
    const favourite = { id: 99, type: '8', jsonData: null, dateUpdate: '0' }
    list.push(favourite as unknown as (typeof list)[number])
    // Type 8 is outside 1 to 3, so the favourite isn't counted. The fourth backup takes over the
    // id and type of the first, which leaves three backups and the favourite.
    for (const at of [1, 2, 3, 4]) await manualBackup(records, [at])
    expect(list).toHaveLength(4)
    expect(list.at(-1)).toBe(favourite)
    const all = await listBackups(records, notes, '57', now)
    expect(all.map(({ name, data }) => [name, data])).toEqual([
      ['手动备份——4', [4]],
      ['手动备份——3', [3]],
      ['手动备份——2', [2]],
    ])
    expect(list[0]!.type).toBe(1)
  })
})
