const LATE = 1000
const GRACE = 5000

/**
 * Gives up after so many ms, unless the result is called. A page that the phone had frozen wakes up with its
 * timers, and only then hears what came meanwhile: there it waits a little more.
 */
export function patience(time: number, giveUp: () => void): () => void {
  const due = performance.now() + time
  let timer = setTimeout(() => {
    if (performance.now() - due < LATE) giveUp()
    else timer = setTimeout(giveUp, GRACE)
  }, time)
  return () => clearTimeout(timer)
}
