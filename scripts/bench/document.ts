/*
 * Times the opening of two big documents from their address: one whose fields are stored one by
 * one, and one whose sheets are stored together as a single content. Both are filled through the
 * server's own calls and then opened seven times in a real browser. The first median sets the
 * limit of the second.
 */
import type { Page } from 'playwright-core'
import { writeParts } from '@/documents/parts'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import { writeSheet } from '@/sheets/core/fieldLayout'
import { documentId, newDocument } from '../../e2e/parts/documents'
import { callServer, openBrowser, openPhone, openStand, people, sessionOf } from '../../e2e/stand'
import { median, type Figure } from './report'
import { filledSheet } from './sheet/filledSheet'

/** How long the app takes from a document's address until all cells of its sheets are drawn. */
async function openingTime(page: Page, sheets: string): Promise<number> {
  const address = page.url()
  const times: number[] = []
  for (let round = 0; round < 7; round++) {
    // Leaves the document first, so that each round loads it anew.
    await page.goto('/')
    await page.goto(address, { waitUntil: 'commit' })
    const areDrawn = (tag: string) => document.querySelectorAll(`${tag} [data-k]`).length > 3600
    await page.waitForFunction(areDrawn, sheets, { polling: 'raf' })
    // The page's clock starts with its navigation, so this reading is the whole time since then,
    // without the way from this script to the browser.
    times.push(await page.evaluate(() => performance.now()))
  }
  return median(times)
}

/** The whole way of big documents: the app starts, reads them and draws them. */
export async function measure(): Promise<Figure[]> {
  const stand = await openStand()
  const browser = await openBrowser()
  try {
    const page = await (await openPhone(browser, stand.url, people.first)).newPage()
    await newDocument(page, 300102)
    const { token = '' } = await sessionOf(page)
    const fields = writeSheet(filledSheet('dan', 400), { tabid: 300000, group: 0 })
    await callServer(stand.url, '/10001/newsExtField/initFields', {
      token,
      organizeId: 0,
      newsId: documentId(page),
      content: JSON.stringify(
        fields.map(({ k, content }) => ({ k, content: JSON.stringify(content) })),
      ),
    })
    const project = await openingTime(page, '.fc-pro')

    await newDocument(page, 300201)
    // Twenty sheets filled with 20 each match the one filled with 400 above, which makes the two
    // times comparable.
    const sheets = Array.from({ length: 20 }, () => writeContentSheet(filledSheet('dan', 20)))
    const content = writeParts([{ value: sheets }])
    await callServer(stand.url, '/10001/cms/news/put', { token, id: documentId(page), content })
    const whole = await openingTime(page, '.fc-sht')
    // The second limit moves with the first figure: a project drawn in 300 ms allows 600 ms here.
    return [
      {
        what: 'a project of 3,600 filled cells, from its address',
        value: project,
        unit: 'ms',
        limit: 500,
      },
      {
        what: 'as many in 20 sheets of a document that is kept whole',
        value: whole,
        unit: 'ms',
        limit: 2 * project,
      },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
