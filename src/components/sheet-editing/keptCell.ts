import { keptText } from '@/session/keptText'

/** The cell that was cut or copied last, until it has found its place: a cut one is nowhere else. */
interface KeptCell {
  readonly how: 'cut' | 'copied'
  /** As it lies in the phone's clipboard. */
  readonly text: string
}

export const keptCell = keptText<KeptCell>('clipdata')
