import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { newDocument } from '../../e2e/parts/documents'
import { openBrowser, openPhone, openStand, people } from '../../e2e/stand'
import type { Figure } from './report'

/**
 * The most pieces the text is cut into; the size of a piece is rounded up, so there may be fewer.
 */
const PIECES = 2000
const GRID = 198417

/** 9 themes of 9 points: 20,000 signs in all. */
const point = '先看清现在的样子，再想下一步。'.repeat(16).slice(0, 235)
const answer = Array.from({ length: 9 }, (_, theme) =>
  [
    `## ${theme + 1} 主题${theme + 1}`,
    ...Array.from({ length: 9 }, (_, at) => `### ${theme + 1}.${at + 1} 要点\n1. ${point}`),
  ].join('\n'),
).join('\n')

/** Takes the relay's place in the page, so that only the page's own work counts. */
async function streamTo(page: Page) {
  // The compiler of these scripts marks names with a helper that the page lacks.
  await page.addInitScript('globalThis.__name = (named) => named')
  // Runs inside the page, where the constants of this module don't exist, so the text and the
  // count go in as arguments.
  await page.addInitScript(
    ([text, count]) => {
      class Line extends EventTarget {
        readyState = 1
        close() {}
        constructor() {
          super()
          // The open event comes a turn later, since whoever makes the line can add listeners only
          // after the constructor has returned.
          setTimeout(() => this.#tell('open'))
        }
        #tell(type: string, data?: unknown) {
          this.dispatchEvent(new MessageEvent(type, { data: data && JSON.stringify(data) }))
        }
        send() {
          // Rounded up, so that the text runs out within count pieces: 20,330 characters in 2,000
          // pieces give 11 each, sent in 1,849 ticks of 5 ms.
          const size = Math.ceil(text.length / count)
          let at = 0
          this.#tell('message', { command: 'received' })
          const timer = setInterval(() => {
            if (at < text.length) {
              // The start of the slice is read before at moves on; the last slice is simply
              // shorter.
              const message = text.slice(at, (at += size))
              return this.#tell('message', { command: 'sending', data: { message } })
            }
            clearInterval(timer)
            Object.assign(window, { isOver: true })
            this.#tell('message', { command: 'done', data: {} })
          }, 5)
        }
      }
      Object.assign(window, { WebSocket: Line, longest: 0 })
      new PerformanceObserver((list) => {
        // The browser reports tasks of more than 50 ms here, so a longest of 0 means that none
        // took longer.
        for (const { duration } of list.getEntries()) {
          const page = window as unknown as { longest: number }
          page.longest = Math.max(page.longest, duration)
        }
      }).observe({ type: 'longtask' })
    },
    [answer, PIECES] as const,
  )
}

export async function measure(): Promise<Figure[]> {
  const stand = await openStand()
  const browser = await openBrowser()
  try {
    const context = await openPhone(browser, stand.url, people.first)
    const page = await context.newPage()
    // Must come before the document opens, because init scripts work only on pages loaded after
    // they are added.
    await streamTo(page)
    await newDocument(page, GRID, '习惯')
    const session = await context.newCDPSession(page)
    // Its own time on the processor, however busy this machine is.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' })
    const parts = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration']
    // The metrics are running totals in seconds; a cost is the difference of two readings, here in
    // ms.
    const busy = async () => {
      const { metrics } = await session.send('Performance.getMetrics')
      const own = metrics.filter(({ name }) => parts.includes(name))
      return own.reduce((sum, { value }) => sum + value * 1000, 0)
    }
    await page.getByRole('button', { name: 'AI归纳' }).first().click()
    await page.getByRole('button', { name: 'AI归纳' }).last().click()
    const agree = page.getByRole('button', { name: '开始', exact: true })
    await agree.waitFor()
    // A phone is about four times slower than this machine.
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    const alone = await busy()
    await page.evaluate(
      () =>
        new Promise<void>((done) => {
          const line = new WebSocket('ws://nobody')
          line.addEventListener('message', ({ data }) => {
            if (String(data).includes('"done"')) done()
          })
          line.addEventListener('open', () => line.send(''))
        }),
    )
    // The dry run has set both flags too. With isOver left true, the wait below would end after
    // its first second.
    await page.evaluate(() => Object.assign(window, { longest: 0, isOver: false }))
    const before = await busy()
    // What the stream costs when nobody reads it.
    const stream = before - alone
    await agree.click()
    // Asked for seldom: a waiting browser test searches the page in every frame.
    do await sleep(1000)
    while (!(await page.evaluate('isOver')))
    // With readings of 100 before the dry run, 300 after it and 1,400 at the end, the stream costs
    // 200 and the page's own work 900.
    const cost = (await busy()) - before - stream
    await page.getByText('AI写好了').waitFor()
    const signs = await page.locator('[data-k*="_td1_"]').allTextContents()
    // The 81 points alone hold 81 × 235 = 19,035 characters, so an answer that is largely lost
    // fails here instead of passing as a quick one.
    if (signs.join('').length < 18_000) throw new Error('The answer did not reach the sheet')
    const longest = await page.evaluate(() => (window as unknown as { longest: number }).longest)
    return [
      {
        what: '20,000 signs in 2,000 pieces into a table, on a slow phone',
        value: cost,
        unit: 'ms',
        limit: 1000,
      },
      { what: 'longest wait while they come', value: longest, unit: 'ms', limit: 50 },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
