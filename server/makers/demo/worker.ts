import { parentPort, workerData } from 'node:worker_threads'
import { drawPng } from './draw.ts'
import { dub, hasPictures, humText, joinSongs, makeSong, shootFilm, soundLength } from './films.ts'

/** What is too heavy for the thread that answers people. */
const tasks = { drawPng, dub, hasPictures, humText, joinSongs, makeSong, shootFilm, soundLength }

export type Task = { [Name in keyof typeof tasks]: Parameters<(typeof tasks)[Name]>[0] }
export type TaskResult<Name extends keyof Task> = ReturnType<(typeof tasks)[Name]>

const { name, input } = workerData as { name: keyof Task; input: never }
// oxlint-disable-next-line unicorn/require-post-message-target-origin -- a thread, not a window
parentPort!.postMessage(tasks[name](input))
