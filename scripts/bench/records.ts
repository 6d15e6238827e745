import type { Page } from 'playwright-core'
import { logIn, openBrowser, openPhone, openStand, people } from '../../e2e/stand'
import { fillRecords } from './fillRecords'
import { median, type Figure } from './report'

interface Answered {
  /** From the touch to what it leads to, in ms. */
  time: number
  /** The part of it that went by while the back end was asked. */
  asked: number
}

/**
 * Taps an element, or scrolls it to its end, until there are more elements of `result` on the page.
 * The page's own clock is used: the way from this script to the browser doesn't count.
 */
export const follow = (page: Page, touched: string, result: string) =>
  page.evaluate(
    ([touched, result]) =>
      new Promise<Answered>((done) => {
        const element = document.querySelector<HTMLElement>(touched)!
        const before = document.querySelectorAll(result).length
        const start = performance.now()
        if (element.matches('button')) element.click()
        else element.scrollTop = element.scrollHeight
        requestAnimationFrame(function look() {
          if (document.querySelectorAll(result).length <= before) return requestAnimationFrame(look)
          const time = performance.now() - start
          let asked = 0
          let end = start
          for (const entry of performance.getEntriesByType('resource')) {
            const { initiatorType, startTime, responseEnd } = entry as PerformanceResourceTiming
            if (initiatorType !== 'fetch' || startTime < start || responseEnd <= end) continue
            asked += responseEnd - Math.max(end, startTime)
            end = responseEnd
          }
          done({ time, asked })
        })
      }),
    [touched, result] as const,
  )

export async function measure(): Promise<Figure[]> {
  const stand = await openStand()
  const browser = await openBrowser()
  try {
    const page = await (await openPhone(browser, stand.url, people.first)).newPage()
    // The compiler of these scripts marks names with a helper that the page lacks.
    await page.addInitScript('globalThis.__name = (named) => named')
    const tools: number[] = []
    for (let round = 0; round < 9; round++) {
      await page.goto('/pages/modeIndex/index?modeId=300102&cateId=122322')
      const begin = page.getByRole('button', { name: '流水说', exact: true })
      await begin.evaluate((button) => (button.id = 'begin'))
      await page.waitForLoadState('networkidle')
      const { time, asked } = await follow(page, '#begin', '.page.shown [data-k]')
      tools.push(time - asked)
    }

    const { uid } = await logIn(stand.url, people.first)
    fillRecords(stand.dataDir, uid, 10_000)
    await page.goto('/pages/myHome/index')
    await page.locator('.record-list .rows li').first().waitFor()
    await page.waitForLoadState('networkidle')
    const pages: number[] = []
    for (let round = 0; round < 20; round++) {
      const { time } = await follow(page, '.page.shown .scroller', '.record-list .rows li')
      pages.push(time)
    }
    const finds: number[] = []
    for (let round = 0; round < 9; round++) {
      await page.goto('/pages/searchtool/index?radiovalue1=我的思考')
      await page.locator('[role=search] input').fill(`考${round + 1}`)
      await page.waitForLoadState('networkidle')
      finds.push((await follow(page, '[role=search] .go', '.results li')).time)
    }
    return [
      {
        what: "a tool's document after the tap, without the answers",
        value: median(tools),
        unit: 'ms',
        limit: 300,
      },
      { what: 'the next page of 10,000 records', value: median(pages), unit: 'ms', limit: 100 },
      { what: 'a search in them', value: median(finds), unit: 'ms', limit: 100 },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
