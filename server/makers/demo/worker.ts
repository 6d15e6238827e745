/*
 * Runs the task that a message names and posts its result back to the thread that asked.
 */
import { parentPort } from 'node:worker_threads'
import { drawPng } from './draw.ts'
import { dub, hasPictures, humText, joinSongs, makeSong, shootFilm, soundLength } from './films.ts'

/** What is too heavy for the thread that answers people. */
const tasks = { drawPng, dub, hasPictures, humText, joinSongs, makeSong, shootFilm, soundLength }

export type Task = { [Name in keyof typeof tasks]: Parameters<(typeof tasks)[Name]>[0] }
export type TaskResult<Name extends keyof Task> = ReturnType<(typeof tasks)[Name]>

parentPort!.on('message', ({ name, input }: { name: keyof Task; input: never }) => {
  // The result is cloned on its way between threads, so a task has to return plain data, not a
  // promise.
  parentPort!.postMessage(tasks[name](input))
})
