export interface Later {
  /** Runs `job` after the pause; a call before that takes its place. */
  (job: () => unknown): void
  /** Runs what waits, at once. */
  flush(): void
  cancel(): void
}

/** One deferred job, such as saving what somebody types. Each purpose has its own. */
export function later(pause: number): Later {
  let timer: ReturnType<typeof setTimeout> | undefined
  let waiting: (() => unknown) | undefined
  const cancel = () => {
    clearTimeout(timer)
    waiting = undefined
  }
  const flush = () => {
    const job = waiting
    cancel()
    job?.()
  }
  const put = (job: () => unknown) => {
    clearTimeout(timer)
    waiting = job
    timer = setTimeout(flush, pause)
  }
  return Object.assign(put, { flush, cancel })
}
