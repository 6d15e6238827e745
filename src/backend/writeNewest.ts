import { isOk, isStale, type ApiResponse } from './answers'

/** Somebody who writes without a pause would hold up the others for ever. */
const TRIES = 10

/**
 * Writes a change that grows from what is stored, so that nobody's writing in between is lost: `write`
 * sends the revision it was given, and is asked again with the newest record when that is refused as
 * stale. With a record `held` from before, nothing is read first. `write` gives undefined when there
 * is nothing to change, which only a record read just now can say.
 */
export async function writeNewest<T>(
  read: () => Promise<ApiResponse<T>>,
  write: (record: T) => Promise<ApiResponse> | undefined,
  held?: T,
): Promise<ApiResponse> {
  let answer = held === undefined ? await read() : undefined
  let record = held
  for (let tries = 1; ; tries++) {
    if (answer) {
      if (!isOk(answer)) return answer
      record = answer.data
    }
    const written = await write(record as T)
    if (written && (!isStale(written) || tries === TRIES)) return written
    if (!written && answer) return answer
    answer = written ? { ...(written as ApiResponse<T>), code: 0 } : await read()
  }
}
