import { expect, test as base } from 'vitest'
import type { Browser, Page } from 'playwright-core'
import { hearPlainAnswers } from './parts/plainAnswers'
import { openBrowser, openPhone, openStand, type Stand } from './stand'

interface Walk {
  stand: Stand
  browser: Browser
  /** The phones hear only what any back end would answer. */
  isPlain: boolean
  /** Opens a phone, signed in as the person with this mobile number, on the entry page or a path. */
  phone(mobile?: string, path?: string): Promise<Page>
}

/** A phone's back button takes a step from where the app is going; Playwright's own, from where it was. */
function pressBack(page: Page) {
  page.goBack = async () => {
    const wentBack = page.evaluate(
      () =>
        new Promise<void>((done) => {
          addEventListener('popstate', () => done(), { once: true })
          // Nobody presses before the last tap shows.
          requestAnimationFrame(() => setTimeout(() => history.back()))
        }),
    )
    await wentBack.catch(() => page.waitForLoadState()) // it led to another document
    return null
  }
}

/**
 * A panel that closes takes its step in the browser's history a moment later, and that would call back a page
 * which is only just being loaded. Nobody is as quick as a walk.
 */
const panelsClosed = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((done) => {
        if (!(history.state as { layer?: number } | null)?.layer) return done()
        addEventListener('popstate', () => done(), { once: true })
        setTimeout(done, 300) // this one stays open
      }),
  )

function loadSurely(page: Page) {
  const { goto, reload } = page
  page.goto = async (...where) => {
    await panelsClosed(page)
    return goto.apply(page, where)
  }
  page.reload = async (...options) => {
    await panelsClosed(page)
    return reload.apply(page, options)
  }
}

/**
 * A user's story in a real browser. Each story has a fresh server and fresh phones. A page that logs
 * an error fails its story.
 */
export const walk = base.extend<Walk>({
  // oxlint-disable-next-line no-empty-pattern
  stand: async ({}, use) => {
    const stand = await openStand()
    await use(stand)
    await stand.stop()
  },
  browser: [
    // oxlint-disable-next-line no-empty-pattern
    async ({}, use) => {
      const browser = await openBrowser()
      await use(browser)
      await browser.close()
    },
    { scope: 'worker' },
  ],
  isPlain: false,
  phone: async ({ stand, browser, isPlain, onTestFinished }, use) => {
    const errors: string[] = []
    // By then the server has ended: one that is tried again gets its own.
    onTestFinished(() => expect(errors).toEqual([]))
    const contexts: { close(): Promise<void> }[] = []
    await use(async (mobile, path = '/') => {
      const context = await openPhone(browser, stand.url, mobile)
      contexts.push(context)
      context.on('page', pressBack)
      context.on('page', loadSurely)
      if (isPlain || process.env.PLAIN_ANSWERS) await hearPlainAnswers(context)
      const page = await context.newPage()
      page.setDefaultTimeout(15_000)
      page.on('pageerror', (error) => errors.push(String(error.stack ?? error)))
      page.on('console', (message) => {
        // A walk that cuts the line on purpose makes the browser itself report failed requests.
        // One that pastes a script into the app makes it report that nothing of it ran.
        const ownReport =
          /^(Failed to load resource|Executing inline event handler|An unknown error occurred when fetching the script)/.test(
            message.text(),
          )
        if (message.type() === 'error' && !ownReport) errors.push(message.text())
      })
      await page.goto(path)
      return page
    })
    for (const context of contexts) await context.close()
  },
})

/**
 * The same story with a back end that answers only what the app may count on. `PLAIN_ANSWERS=1` tries
 * every other walk so, too.
 */
export const plainWalk = walk.extend({ isPlain: true })
