import { Worker } from 'node:worker_threads'
import type { Task, TaskResult } from './worker.ts'

/** More threads would only take the machine's time from each other. */
const AT_ONCE = 2
const waiting: (() => void)[] = []
let running = 0

function run<Name extends keyof Task>(name: Name, input: Task[Name]): Promise<TaskResult<Name>> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL('./thread.mjs', import.meta.url), {
      workerData: { name, input },
    })
    worker.once('message', resolve)
    worker.once('error', reject)
    worker.once('exit', () => reject(new Error(`the worker for "${name}" gave no result`)))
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
