import { isOk } from '@/backend/answers'
import type { FieldPlan } from '../core/fieldChanges'
import type { FieldContent, FieldRecord, NewField } from '../core/fields'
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
  readonly place: (k: string, change: FieldContent) => Promise<Written>
  /** Brings `stored` up to date; false when nobody answered. */
  readonly refresh: () => Promise<boolean>
}

const AT_ONCE = 6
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
 * Writes a change of shape: new records together, then place and visibility of the others one by one
 * with their versions. When a part is refused, what was accepted before is taken back, so that no
 * row ends up under the wrong heads.
 */
export function createPlanWriter(tools: Tools) {
  const { backend, clock, uid, stored, heard, place, refresh } = tools

  const repeat = (call: () => Promise<Written>) =>
    insist(clock, call, (result) => result.state !== 'unheard')

  async function create(fields: readonly NewField[]): Promise<Written> {
    const answer = await heard(backend.create(fields))
    if (!answer) return { state: 'unheard' }
    return isOk(answer) ? { state: 'accepted' } : { state: 'refused', answer }
  }

  // Creating overwrites. When the first answer got lost, somebody may be writing into the new cells
  // already: look before doing it again.
  function createAll(fields: readonly NewField[]): Promise<Written> {
    let tried = false
    return repeat(async () => {
      if (tried && !(await refresh())) return { state: 'unheard' }
      if (tried && fields.every(({ k }) => stored.has(k))) return { state: 'accepted' }
      tried = true
      return create(fields)
    })
  }

  async function takeBack(created: readonly NewField[], edits: FieldPlan['edits']) {
    await Promise.all(edits.map(({ k, change }) => place(k, change)))
    if (!created.length) return
    const hidden = created.map(({ k, content }) => ({ k, content: { ...content, isuse: false } }))
    if ((await create(hidden)).state === 'accepted') created.forEach(({ k }) => stored.delete(k))
  }

  return async ({ created, edits }: FieldPlan): Promise<Outcome> => {
    if (created.length) {
      const result = await createAll(created)
      if (result.state !== 'accepted') return outcomeOf(result)
      for (const { k, content } of created) {
        if (!stored.has(k)) stored.set(k, { k, version: 1, uidLast: uid, content })
      }
    }
    const back: FieldPlan['edits'][number][] = []
    const open = [...edits]
    let failure: Outcome | undefined
    const work = async () => {
      for (let edit = open.shift(); edit && !failure; edit = open.shift()) {
        const { k, change } = edit
        const before = stored.get(k)?.content ?? {}
        const result = await repeat(() => place(k, change))
        if (result.state !== 'accepted') failure = outcomeOf(result)
        else {
          const names = Object.keys(change) as (keyof FieldContent)[]
          back.push({ k, change: Object.fromEntries(names.map((name) => [name, before[name]])) })
        }
      }
    }
    await Promise.all(Array.from({ length: AT_ONCE }, work))
    if (failure) await takeBack(created, back)
    return failure ?? done
  }
}
