import { parentPort, workerData } from 'node:worker_threads'
import { drawPng } from './draw.ts'

/** What is too heavy for the thread that answers people. */
const tasks = { drawPng }

export type Task = { [Name in keyof typeof tasks]: Parameters<(typeof tasks)[Name]>[0] }
export type TaskResult<Name extends keyof Task> = ReturnType<(typeof tasks)[Name]>

const { name, input } = workerData as { name: keyof Task; input: never }
parentPort!.postMessage(tasks[name](input))
