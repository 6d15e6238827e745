import { isOk, isStale } from '@/backend/answers'
import type { FieldPlan } from '../core/fieldChanges'
import type { FieldContent, FieldRecord } from '../core/fields'
import { changedContent } from '../core/writers'
import type { Clock, Written } from './cellWriter'
import type { FieldBackend } from './fieldBackend'
import type { Outcome } from './sheetStore'

export const done: Outcome = { ok: true, msg: '' }
export const unheard: Outcome = { ok: false, msg: '网络不通，请稍后再试' }
export const overtaken: Outcome = { ok: false, msg: '表格已被其他人修改，请重试' }

export function outcomeOf(result: Written): Outcome {
  if (result.state === 'accepted') return done
  if (result.state === 'refused') return { ok: false, msg: result.answer.msg }
  return result.state === 'conflict' ? overtaken : unheard
}

interface Tools {
  readonly backend: FieldBackend
  readonly clock: Clock
  readonly uid: string
  readonly stored: Map<string, FieldRecord>
  readonly heard: <T>(call: Promise<T>) => Promise<T | undefined>
  /** Brings `stored` up to date; gives nothing when nobody answered. */
  readonly catchUp: () => Promise<Outcome | undefined>
}

const TRIES = 3
const REST = 2000

/** Tries again after a rest while no answer comes. */
export async function insist<T>(
  clock: Clock,
  call: () => Promise<T>,
  isAnswered: (result: T) => boolean,
  tries = TRIES,
): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    const result = await call()
    if (isAnswered(result) || attempt === tries) return result
    await new Promise<void>((resolve) => clock.after(REST * attempt, resolve))
  }
}

/**
 * Writes a change of shape as a whole: a column that left only some of its rows would put the texts of
 * the others under wrong heads. It goes out with the versions it was made from, so that no text that
 * somebody types meanwhile is written over.
 */
export function createPlanWriter(tools: Tools) {
  const { backend, clock, uid, stored, heard, catchUp } = tools

  const versionOf = (k: string) => stored.get(k)?.version ?? 0

  const fieldsOf = ({ created, edits }: FieldPlan) => [
    ...created.map((field) => ({ ...field, version: 0 })),
    ...edits.map(({ k, change }) => {
      const content = changedContent(stored.get(k), change, uid)
      return { k, version: versionOf(k), content }
    }),
  ]

  const isStored = ({ created, edits }: FieldPlan) =>
    created.every(({ k }) => stored.has(k)) &&
    edits.every(({ k, change }) =>
      (Object.keys(change) as (keyof FieldContent)[]).every(
        (name) => stored.get(k)?.content[name] === change[name],
      ),
    )

  /**
   * "stale": somebody was faster, and the plan has to be made anew. `gone` are the cells that go with it:
   * nobody may have written in them meanwhile.
   */
  return async (plan: FieldPlan, gone: readonly string[]): Promise<Outcome | 'stale'> => {
    const fields = fieldsOf(plan)
    const written = new Set(fields.map(({ k }) => k))
    const compared = gone.filter((k) => !written.has(k)).map((k) => ({ k, version: versionOf(k) }))
    let isSent = false
    async function write(): Promise<Outcome | 'stale' | undefined> {
      // It may have arrived although its answer got lost.
      const news = isSent ? await catchUp() : done
      if (!news?.ok) return news
      if (isStored(plan)) return done
      isSent = true
      const answer = await heard(backend.create([...fields, ...compared]))
      if (!answer) return undefined
      if (isStale(answer)) {
        const newer = await catchUp()
        if (!newer?.ok) return newer
        return isStored(plan) ? done : 'stale'
      }
      if (!isOk(answer)) return { ok: false, msg: answer.msg }
      for (const { k, version, content } of fields) {
        if (versionOf(k) > version) continue
        stored.set(k, { k, version: version + 1, uidLast: uid, content })
      }
      return done
    }
    return (await insist(clock, write, Boolean)) ?? unheard
  }
}
