import { answered, isOk, type ApiResponse } from '@/backend/answers'
import { tempDataGetV2, tempDataSetV2 } from '@/backend/operations'
import { parseStored } from '@/text/storedText'
import type { Clock } from '@/sheets/store/cellWriter'

/** A text that others of one's devices see for a while. */
export interface Notes {
  get(key: string): Promise<ApiResponse<string>>
  set(key: string, text: string): Promise<ApiResponse>
}
export const sharedNotes: Notes = { get: tempDataGetV2, set: tempDataSetV2 }

/**
 * "save": the device has saved or just opened the document; "temp": it has changes that aren't saved;
 * "load": it has just taken in what another one saved.
 */
type Doing = 'save' | 'temp' | 'load'

interface DeviceRecord {
  readonly deviceId: string
  readonly type: Doing
  readonly stamp: number
}

/** So many seconds another device gets to finish saving. */
const TICKS = 6

/** Lets the devices of one person write the same document one after the other. */
export function deviceGate(
  notes: Notes,
  clock: Clock,
  documentId: string,
  deviceId: string,
  /** What it says who opens the document, or takes over: with "load" nobody has to read anew. */
  begins: 'save' | 'load' = 'save',
) {
  const write = (type: Doing) => {
    const record: DeviceRecord = { deviceId, type, stamp: clock.now() }
    return answered(notes.set(documentId, JSON.stringify(record)))
  }

  /** What another device did last; nothing when that doesn't matter here. */
  async function others(): Promise<'save' | 'temp' | undefined> {
    const answer = await answered(notes.get(documentId))
    const record = isOk(answer) ? parseStored<DeviceRecord>(answer.data) : undefined
    const isOther = record && record.deviceId !== deviceId
    return isOther && record.type !== 'load' ? record.type : undefined
  }

  return {
    write,
    begin: () => write(begins),
    others,
    /** Waits until the other device has saved, or takes over from one that doesn't. */
    async wait(isOver: () => boolean): Promise<void> {
      for (let tick = 1; tick <= TICKS && !isOver(); tick++) {
        await new Promise<void>((done) => void clock.after(1000, done))
        if ((await others()) !== 'temp') return
      }
      if (!isOver()) await write(begins)
    },
  }
}
