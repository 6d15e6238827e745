import { shallowRef } from 'vue'
import { toast } from '@/platform/dialogs'
import type { Problem } from '@/ui/WaitingSign.vue'
import { asAnswer, isOk, NO_ANSWER, NO_RIGHT, type ApiResponse } from './answers'

const icons: Readonly<Record<number, Problem['icon']>> = {
  [NO_ANSWER]: 'offline',
  [NO_RIGHT]: 'lock',
}

export const problemOf = ({ code, msg }: ApiResponse): Problem => ({
  msg,
  icon: icons[code] ?? 'warning',
})

/**
 * What a page reads in order to show it: the value, or why it isn't there. `read` gives it whole and throws
 * what it was refused (`dataOf`, `rowsOf`). What is shown stays when a later reading fails, and answers that
 * come late are dropped. Lists that grow page by page are `usePages`.
 */
export function useAnswer<Value>(read: () => Promise<Value>) {
  const value = shallowRef<Value>()
  const problem = shallowRef<Problem>()
  let latest = 0

  async function load(): Promise<void> {
    const request = ++latest
    problem.value = undefined
    const answer = await asAnswer(read())
    if (request !== latest) return
    if (isOk(answer)) value.value = answer.data
    else problem.value = problemOf(answer)
    // What somebody may see no longer goes.
    if (answer.code === NO_RIGHT) value.value = undefined
  }

  /** For who asks for the newest by hand: they learn that what they see is older. */
  async function refresh(): Promise<void> {
    await load()
    if (value.value !== undefined && problem.value) toast(problem.value.msg)
  }

  /** Reads the answer to another question: what was shown doesn't belong to it. */
  function restart(): Promise<void> {
    value.value = undefined
    return load()
  }

  return { value, problem, load, refresh, restart }
}
