// npm run shot -- <path> [file.png] [--as 13800138002 | --as nobody] [--wide] [--full]
// A picture of a page at phone size, signed in as the demo user, on fresh demo data;
// with SHOT_URL the page of a server that runs already.
import { mkdirSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { openBrowser, openPhone, openStand, people } from '../e2e/stand'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string', default: people.first },
    wide: { type: 'boolean', default: false },
    full: { type: 'boolean', default: false },
  },
})
const path = positionals[0] ?? '/'
const file =
  positionals[1] ?? `.shots/${path.replace(/\W+/g, '-').replace(/^-|-$/g, '') || 'home'}.png`
mkdirSync('.shots', { recursive: true })

const stand = process.env.SHOT_URL ? undefined : await openStand()
const browser = await openBrowser()
try {
  const url = stand?.url ?? process.env.SHOT_URL!
  const context = await openPhone(browser, url, values.as === 'nobody' ? undefined : values.as)
  const page = await context.newPage()
  if (values.wide) await page.setViewportSize({ width: 1200, height: 800 })
  page.on('pageerror', (error) => console.error(error))
  page.on('console', (message) => message.type() === 'error' && console.error(message.text()))
  await page.goto(path)
  await page.waitForLoadState('networkidle')
  await page.screenshot({ path: file, fullPage: values.full })
  console.log(file)
} finally {
  await browser.close()
  await stand?.stop()
}
