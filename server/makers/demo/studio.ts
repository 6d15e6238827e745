import { Worker } from 'node:worker_threads'
import type { Task, TaskResult } from './worker.ts'

/** More threads would only take the machine's time from each other. */
const AT_ONCE = 2
/** A thread that has nothing to do ends after so long. */
const PATIENCE = 60_000

const waiting: (() => void)[] = []
const idle: { worker: Worker; end: ReturnType<typeof setTimeout> }[] = []
let running = 0

function openThread(): Worker {
  const rested = idle.pop()
  if (!rested) return new Worker(new URL('./thread.mjs', import.meta.url))
  clearTimeout(rested.end)
  rested.worker.ref()
  return rested.worker
}

function rest(worker: Worker) {
  worker.unref()
  const end = setTimeout(() => {
    idle.splice(
      idle.findIndex((one) => one.worker === worker),
      1,
    )
    void worker.terminate()
  }, PATIENCE)
  idle.push({ worker, end: end.unref() })
}

function run<Name extends keyof Task>(name: Name, input: Task[Name]): Promise<TaskResult<Name>> {
  const worker = openThread()
  return new Promise((resolve, reject) => {
    const done = (result: TaskResult<Name>) => {
      worker.off('error', fail)
      rest(worker)
      resolve(result)
    }
    // A thread that fails has ended by itself.
    const fail = (error: unknown) => {
      worker.off('message', done)
      reject(error)
    }
    worker.once('message', done)
    worker.once('error', fail)
    worker.postMessage({ name, input })
  })
}

/** Does heavy work in a thread of its own, so that everybody else is answered meanwhile. */
export async function inWorker<Name extends keyof Task>(
  name: Name,
  input: Task[Name],
): Promise<TaskResult<Name>> {
  if (running >= AT_ONCE) await new Promise<void>((next) => waiting.push(next))
  else running += 1
  try {
    return await run(name, input)
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running -= 1
  }
}
