import { inject, provide, type InjectionKey } from 'vue'
import type { Id } from '@/backend/operations'
import type { ShownDocument } from './topology'

const key: InjectionKey<() => string[]> = Symbol('enclosing topologies')

/**
 * A topology can hold others, and one of those may lead back to it: shown in each other they would never
 * end. Gives the check whether a document is one of those that this page lies in.
 */
export function enclose(id: () => Id | undefined): (document: ShownDocument) => boolean {
  const outer = inject(key, () => [])
  const all = () => [...outer(), String(id())]
  provide(key, all)
  return ({ kind, params }) => kind === 'tuopu' && all().includes(String(params.thinkID))
}
