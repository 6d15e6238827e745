import { isOk } from '@/backend/answers'
import { tenantCategories } from '@/backend/tenants'
import { agentTenant, modeTenant } from '@/settings/settings'
import { kept } from './kept'

/** What a mode shows of itself beside its name. */
export interface ModeFace {
  pic: string
  /** One line: what it is good for. */
  gist: string
}

/** The faces of all modes by their id, read once; lists show the plain names until they are there. */
export const loadModeFaces = kept(async () => {
  const answers = await Promise.all([modeTenant, agentTenant].map(tenantCategories))
  if (!answers.some(isOk)) throw new Error('no categories')
  return new Map(
    answers
      .flatMap((answer) => (isOk(answer) ? answer.data : []))
      .map(({ id, pic = '', descript = '' }): [string, ModeFace] => [
        String(id),
        { pic, gist: descript },
      ]),
  )
})
