/** What one entry of the browser's history says: the pages below and at it, and open layers above. */
export interface Mark {
  pages: { id: number; address: string }[]
  layer: number
}

/** The part of `window` that the trail needs. */
export interface HistoryWindow {
  history: Pick<History, 'state' | 'go' | 'pushState' | 'replaceState'>
  addEventListener(type: 'popstate', listener: (event: { state: unknown }) => void): void
  addEventListener(type: 'beforeunload', listener: () => void): void
}

/** So long a page that was to be left may stay: another one comes slowly, or it was a download. */
const LEAVING = 5000

const placeOf = (mark: Mark) => mark.pages.length - 1 + mark.layer
const sameMark = (a: Mark | undefined, b: Mark | undefined) =>
  a?.layer === b?.layer &&
  a?.pages.at(-1)?.id === b?.pages.at(-1)?.id &&
  a?.pages.at(-1)?.address === b?.pages.at(-1)?.address

export function isMark(state: unknown): state is Mark {
  const mark = state as Partial<Mark> | null
  return (
    typeof mark?.layer === 'number' &&
    Array.isArray(mark.pages) &&
    mark.pages.length > 0 &&
    mark.pages.every((page) => typeof page?.id === 'number' && typeof page.address === 'string')
  )
}

/** One mark for each page, then one for each layer that "back" closes first. */
export function marksOf(pages: Mark['pages'], layers: number): Mark[] {
  const places = pages.map(({ id, address }) => ({ id, address }))
  return [
    ...places.map((_, index) => ({ pages: places.slice(0, index + 1), layer: 0 })),
    ...Array.from({ length: layers }, (_, index) => ({ pages: places, layer: index + 1 })),
  ]
}

/**
 * Keeps the browser's history in step with the page stack. Pages change at once; the history, which
 * can only travel asynchronously, follows to whatever is wanted by then.
 */
export function followStack(
  window: HistoryWindow,
  wanted: () => Mark[],
  userMoved: (mark: Mark) => void,
) {
  const start = window.history.state as unknown
  let written: (Mark | undefined)[] = isMark(start)
    ? marksOf(start.pages, start.layer)
    : [undefined]
  let at = written.length - 1
  let arrived: ((state: unknown) => void) | undefined
  let following: Promise<void> | undefined
  let leaving: Promise<void> | undefined

  function locate(mark: Mark) {
    written = marksOf(mark.pages, mark.layer)
    at = placeOf(mark)
  }

  function travel(steps: number) {
    at += steps
    return new Promise<void>((done) => {
      const timer = setTimeout(done, 1000) // a browser that refuses to travel must not block the app
      arrived = (state) => {
        // Who loads a page anew while it travels finds the browser one step beside its own count.
        if (isMark(state) && !sameMark(state, written[at])) locate(state)
        clearTimeout(timer)
        done()
      }
      window.history.go(steps)
    }).finally(() => (arrived = undefined))
  }

  async function follow() {
    await new Promise((done) => setTimeout(done)) // changes made together become one step
    for (;;) {
      const goal = wanted()
      let same = 0
      while (same < goal.length && same <= at && sameMark(goal[same], written[same])) same++
      if (same === goal.length && at === same - 1) return
      if (same > at) {
        at++
        window.history.pushState(goal[at], '', goal[at]!.pages.at(-1)!.address)
        written[at] = goal[at]
      } else if (Math.min(same, goal.length - 1) < at) {
        // To travel now would call back a browser that is on its way to elsewhere, or loads anew.
        if (leaving) await leaving
        else await travel(Math.min(same, goal.length - 1) - at)
      } else {
        window.history.replaceState(goal[at], '', goal[at]!.pages.at(-1)!.address)
        written[at] = goal[at]
      }
    }
  }

  /** Resolves when the history says what is on screen. */
  function sync(): Promise<void> {
    following ??= follow().finally(() => (following = undefined))
    return following
  }

  window.addEventListener('popstate', ({ state }) => {
    if (arrived) return arrived(state)
    if (isMark(state)) {
      locate(state)
      userMoved(state)
    } else {
      written[++at] = undefined // a link to "#something" added an entry of its own: leave it again
    }
    void sync()
  })

  window.addEventListener('beforeunload', () => {
    leaving ??= new Promise<void>((done) => setTimeout(done, LEAVING)).finally(
      () => (leaving = undefined),
    )
  })

  return sync
}
