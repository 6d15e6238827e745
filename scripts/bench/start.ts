/*
 * Measures how soon the app can be used in a browser and how many bytes of code its first page
 * loads. For the cold start each round gets a fresh context with a slowed processor, while a
 * DevTools session counts the bytes. For the warm start one context lives through twelve pages, so
 * what the earlier visits stored is there for the later ones. The medians go back as figures with
 * their limits, and browser and stand are shut down even when a round throws.
 */
import type { Page } from 'playwright-core'
import { openBrowser, openPhone, openStand, people } from '../../e2e/stand'
import { median, type Figure } from './report'

/** When the home tab showed its first way of thinking, in ms after the page was asked for. */
async function usableAfter(page: Page, url: string): Promise<number> {
  await page.goto(url, { waitUntil: 'commit' })
  // The navigation has only been committed here, so the body may not exist yet. The clock of the
  // page starts with its own navigation, so performance.now() is already the time wanted. It is
  // looked at once per animation frame.
  const time = await page.waitForFunction(
    () => document.body?.innerText.includes('心事流水') && performance.now(),
    undefined,
    { polling: 'raf' },
  )
  return (await time.jsonValue()) as number
}

export async function measure(): Promise<Figure[]> {
  const stand = await openStand()
  const browser = await openBrowser()
  try {
    // A phone four times slower than this machine, which never opened the app before.
    const cold: number[] = []
    let bytes = 0
    for (let round = 0; round < 5; round++) {
      const context = await openPhone(browser, stand.url)
      const page = await context.newPage()
      const session = await context.newCDPSession(page)
      await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
      await session.send('Network.enable')
      const code = new Set<string>()
      // Starts at nothing in each round, so the figure handed back is that of the last round and
      // not a sum of five.
      bytes = 0
      // The type is known when the response arrives, the size only when loading has finished; the
      // request id ties the two together.
      session.on('Network.responseReceived', ({ requestId, type }) => {
        if (type === 'Script' || type === 'Stylesheet' || type === 'Document') code.add(requestId)
      })
      session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
        if (code.has(requestId)) bytes += encodedDataLength
      })
      cold.push(await usableAfter(page, stand.url))
      await context.close()
    }

    const context = await openPhone(browser, stand.url, people.first)
    const warm: number[] = []
    for (let round = 0; round < 12; round++) {
      // As when the app was closed: nothing is left of the start before.
      const page = await context.newPage()
      warm.push(await usableAfter(page, stand.url))
      await page.waitForLoadState('networkidle')
      // The first page stays open until a service worker controls it, so that later pages can
      // start through it.
      if (!round) await page.waitForFunction(() => navigator.serviceWorker.controller)
      await page.close()
    }
    // The first two warm starts are left out, so ten of the twelve count.
    return [
      { what: 'code for the first page, compressed', value: bytes / 1024, unit: 'KB', limit: 150 },
      { what: 'first page usable on a slow phone', value: median(cold), unit: 'ms', limit: 1500 },
      {
        what: 'home tab usable after a warm start',
        value: median(warm.slice(2)),
        unit: 'ms',
        limit: 300,
      },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
