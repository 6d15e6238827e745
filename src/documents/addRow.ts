import type { SheetDefinition } from '@/records/modeTemplate'
import { modeIds } from '@/settings/catalogue'
import { isMatrix } from './projectTemplate'

/** What can be added below a group of sheets. */
export type Addition = 'same' | 'lian' | 'liushui' | 'fenceng' | 'luoxuan'

export interface GroupPlace {
  entry: SheetDefinition
  /** The first group of a document that starts without sheets. */
  isEmptyStart: boolean
  isMine: boolean
  isShuangYun: boolean
  modeId: string
}

/** Documents of days: theirs are added in pairs. */
export const DAYS_MODE = String(modeIds.blankDays)

/** What one more sheet of a group's own kind is called. */
export function ownKind({ type1, type, sheettype }: SheetDefinition): string {
  if (type1 === 'energy') return '能量链'
  if (type === 'luoxuan') return '螺旋线'
  return sheettype === 'quanjing' ? '分层分类' : '流水'
}

/** The buttons below a group, in their order. */
export function additions(place: GroupPlace): Addition[] {
  const { entry, isEmptyStart, isMine, isShuangYun, modeId } = place
  const isGrid = entry.sheettype === 'quanjing'
  const isSpiral = entry.type === 'luoxuan'
  const isFree = !isMatrix(entry)
  const isEnergy = entry.type1 === 'energy'
  if (entry.sheettype === 'write') return ['same']
  const shown: [Addition, boolean][] = isEmptyStart
    ? [
        ['same', modeId === DAYS_MODE],
        ['liushui', isGrid && !isEnergy],
        ['lian', isFree && !isEnergy && modeId !== DAYS_MODE],
        ['fenceng', true],
        ['luoxuan', isMine && isFree && !isEnergy && !isSpiral],
      ]
    : [
        ['same', !isShuangYun],
        ['lian', isFree],
        ['liushui', isGrid],
        ['fenceng', isFree && (!isGrid || isSpiral || isEnergy)],
        ['luoxuan', isFree && !isSpiral],
      ]
  return shown.filter(([, isShown]) => isShown).map(([addition]) => addition)
}
