const last = new Map<string, Promise<unknown>>()

/** Jobs under one name run one after the other; a failed one doesn't hold up the next. */
export function oneByOne<T>(name: string, job: () => Promise<T>): Promise<T> {
  const run = (last.get(name) ?? Promise.resolve()).then(job, job)
  last.set(name, run)
  const forget = () => void (last.get(name) === run && last.delete(name))
  run.then(forget, forget)
  return run
}
