/*
 * Checks that followStack brings a browser history to the wanted pages and dialog layers, with a
 * fake window whose entries can be read. `show` sets what is wanted and waits for `sync`; the
 * tests then compare `urls`, the app's entries up to the current one. `moves` gathers the steps
 * that the trail reports as the user's own.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { followStack, marksOf, type HistoryWindow, type Mark } from './trail'

/** A browser history with one foreign entry before the app's own; it travels late, as browsers do. */
class FakeWindow implements HistoryWindow {
  entries: { state: unknown; url: string }[] = [
    { state: null, url: 'elsewhere' },
    { state: null, url: '/' },
  ]
  at = 1
  listener: (event: { state: unknown }) => void = () => {}
  history: HistoryWindow['history']

  constructor() {
    const write = (state: unknown, url: unknown) => {
      // A real history hands back copies too, so marks must be compared by content, not identity.
      this.entries[this.at] = { state: structuredClone(state), url: String(url) }
    }
    const current = () => this.entries[this.at]!.state
    this.history = {
      get state() {
        return current()
      },
      pushState: (state, _, url) => {
        this.at++
        // Cuts off everything ahead, as a push does: from entry 1 of 0 to 3, `at` becomes 2 and
        // the old entries 2 and 3 go.
        this.entries.length = this.at
        write(state, url)
      },
      replaceState: (state, _, url) => write(state, url),
      go: (steps = 0) => void setTimeout(() => this.travel(steps), 3),
    }
  }
  leave = () => {}
  addEventListener(type: string, listener: (event: { state: unknown }) => void) {
    if (type === 'popstate') this.listener = listener
    else this.leave = () => listener({ state: undefined })
  }
  travel(steps: number) {
    this.at += steps
    this.listener({ state: this.entries[this.at]!.state })
  }
  get urls() {
    return this.entries.slice(1, this.at + 1).map(({ url }) => url)
  }
}

const page = (id: number) => ({ id, address: `/${id}` })

describe('browser history', () => {
  let window: FakeWindow
  let pages: Mark['pages']
  let layers: number
  let moves: Mark[]
  let sync: () => Promise<void>
  const show = async (ids: number[], open = 0) => {
    pages = ids.map(page)
    layers = open
    await sync()
  }

  beforeEach(async () => {
    window = new FakeWindow()
    moves = []
    sync = followStack(
      window,
      () => marksOf(pages, layers),
      (mark) => {
        // Obeys the move. Layers may shrink but not grow, so going forward opens no dialog again.
        moves.push(mark)
        pages = mark.pages
        layers = Math.min(layers, mark.layer)
      },
    )
    // Replaces the app's unmarked '/' entry with '/1'; nothing is pushed yet.
    await show([1])
  })

  it.each<[string, [number[], number?][], string[]]>([
    ['opening', [[[1, 2]], [[1, 2, 3]]], ['/1', '/2', '/3']],
    ['two opened at once', [[[1, 2, 3]]], ['/1', '/2', '/3']],
    ['back by two', [[[1, 2, 3]], [[1]]], ['/1']],
    ['redirect', [[[1, 2]], [[1, 4]]], ['/1', '/4']],
    ['relaunch from deep below', [[[1, 2, 3]], [[9]]], ['/9']],
    ['relaunch and open at once', [[[1, 2, 3]], [[9, 8]]], ['/9', '/8']],
    ['a closed dialog leaves nothing', [[[1], 1], [[1]]], ['/1']],
    ['a page opened from a dialog takes its place', [[[1], 1], [[1, 2]]], ['/1', '/2']],
  ])('%s', async (_, steps, urls) => {
    for (const [ids, open] of steps) await show(ids, open)
    expect(window.urls).toEqual(urls)
    expect(moves).toEqual([])
  })

  it('follows changes that come while it still travels', async () => {
    await show([1, 2, 3])
    void show([1])
    // The trail starts after a zero timer and `go` takes 3 ms, so [1, 5] is wanted while it is
    // still on its way to '/1'. Arrived there, it asks again and pushes '/5'.
    await new Promise((done) => setTimeout(done, 2))
    await show([1, 5])
    expect(window.urls).toEqual(['/1', '/5'])
    expect(moves).toEqual([])
  })

  it('tells of the phone’s back button, and closes a layer before a page', async () => {
    await show([1, 2], 1)
    window.travel(-1)
    await sync()
    expect([pages.length, layers]).toEqual([2, 0])
    window.travel(-1)
    await sync()
    expect([pages.length, layers]).toEqual([1, 0])
    window.travel(1)
    await sync()
    expect(pages.length).toBe(2)
  })

  it('stays when the page refuses to close', async () => {
    await show([1, 2])
    window.travel(-1)
    // `travel` has already set the pages to [1]; wanting both again before the trail's zero timer
    // makes it push '/2' anew.
    await show([1, 2])
    expect(window.urls).toEqual(['/1', '/2'])
  })

  it('finds its way from where the browser really arrived', async () => {
    await show([1, 2, 3, 4])
    // The browser now stands one entry further than the trail counts. Two steps back end at '/3'
    // instead of '/2'; the mark found there corrects the count, and one more step follows.
    window.at++
    window.entries.push(structuredClone(window.entries.at(-1)!))
    await show([1, 2])
    expect(window.urls).toEqual(['/1', '/2'])
  })

  it('lets the browser leave, and follows if it stayed', async () => {
    await show([1, 2])
    // Must come before `leave`, so that its wait of 5000 ms runs on the fake clock: after 1000
    // nothing has moved, after 10000 it has.
    vi.useFakeTimers()
    window.leave()
    const synced = show([1])
    await vi.advanceTimersByTimeAsync(1000)
    expect(window.urls).toEqual(['/1', '/2'])
    await vi.advanceTimersByTimeAsync(9000)
    await synced
    expect(window.urls).toEqual(['/1'])
    vi.useRealTimers()
  })

  it('leaves entries that are not its own', async () => {
    await show([1, 2])
    window.at++
    window.entries.push({ state: null, url: '/2#part' })
    window.listener({ state: null })
    await sync()
    expect(window.urls).toEqual(['/1', '/2'])
  })

  it('goes on after a reload', async () => {
    await show([1, 2, 3])
    // The new trail rebuilds three marks from the current entry's state, so it goes back by two.
    // The fake holds one listener, so the first trail hears nothing more.
    const after = followStack(
      window,
      () => marksOf([page(1)], 0),
      () => {},
    )
    await after()
    expect(window.urls).toEqual(['/1'])
  })
})
