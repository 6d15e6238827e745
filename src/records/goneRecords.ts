import type { Id } from '@/backend/operations'

/** What was deleted for good, as far as this phone has heard since it started. */
const gone = new Set<string>()

export const noteGone = (id: Id) => void gone.add(String(id))
export const isGone = (id: Id) => gone.has(String(id))
