import type { Operations } from '../operation.ts'
import { pointsOperations } from './points.ts'

/** Every operation of the back end; each family has a file of its own beside this one. */
export const operations: Operations = Object.assign(
  Object.create(null) as Operations,
  pointsOperations,
)
