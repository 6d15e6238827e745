import type { BrowserContext, Page } from 'playwright-core'
import { writeSheet } from '@/sheets/core/fieldLayout'
import { callServer, openBrowser, openPhone, openStand, people } from '../../e2e/stand'
import { median, type Figure } from './report'
import { filledSheet } from './sheet/filledSheet'

const mode = {
  info: { id: 300102, name: '分层分类', type: 'project', remark: '0,0,分层,0,0,0,0,0,0,0' },
  extJson: { data: { switch: [{ 1: { sheettype: 'quanjing', type: 'dan', title: '很多格子' } }] } },
}

/** A project of the signed-in person with a text in each of 3,600 cells; gives its address. */
async function bigDocument(context: BrowserContext, url: string): Promise<string> {
  const page = await context.newPage()
  await page.goto('/')
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string)
  await page.close()
  const made = await callServer<{ id: number }>(url, '/10001/cms/news/put', {
    token,
    categoryId: 102500,
    title: '大表',
    content: ' ',
    audio: 'project,300102,122322,0',
    postJsonString: JSON.stringify({ modeData: JSON.stringify(mode) }),
  })
  const cells = writeSheet(filledSheet('dan', 400), { tabid: 100000, group: 0 })
  const stored = cells.map(({ k, content }) => ({ k, content: JSON.stringify(content) }))
  await callServer(url, '/10001/newsExtField/initFields', {
    token,
    organizeId: 0,
    newsId: made.data.id,
    content: JSON.stringify(stored),
  })
  return `/pages/think/project?id=${made.data.id}&cateId=300102&pid=122322`
}

/** From asking for the page to the first cells on the screen, in ms. */
async function shownAfter(page: Page, address: string, text: string): Promise<number> {
  await page.goto(address, { waitUntil: 'commit' })
  const time = await page.waitForFunction(
    (wanted) => document.body?.innerText.includes(wanted) && performance.now(),
    text,
    { polling: 'raf' },
  )
  return (await time.jsonValue()) as number
}

async function opening(context: BrowserContext, address: string, text: string) {
  const page = await context.newPage()
  const times: number[] = []
  for (let round = 0; round < 9; round++) times.push(await shownAfter(page, address, text))
  await page.close()
  return median(times.slice(2))
}

/** The whole way of a big document: the app starts, reads it and draws it. */
export async function measure(): Promise<Figure[]> {
  const stand = await openStand()
  const browser = await openBrowser()
  try {
    const context = await openPhone(browser, stand.url, people.first)
    const address = await bigDocument(context, stand.url)
    const start = await opening(context, '/', '流水说')
    const big = await opening(context, address, '散步')
    return [
      { what: 'the home tab, from a warm start', value: start, unit: 'ms' },
      { what: 'a project of 3,600 filled cells', value: big, unit: 'ms', limit: 500 },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
