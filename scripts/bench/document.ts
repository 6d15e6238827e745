import { writeSheet } from '@/sheets/core/fieldLayout'
import { documentId, newDocument } from '../../e2e/parts/documents'
import { callServer, openBrowser, openPhone, openStand, people, sessionOf } from '../../e2e/stand'
import { median, type Figure } from './report'
import { filledSheet } from './sheet/filledSheet'

/** The whole way of a big document: the app starts, reads it and draws it. */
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
    const address = page.url()
    const times: number[] = []
    for (let round = 0; round < 7; round++) {
      await page.goto('/')
      await page.goto(address, { waitUntil: 'commit' })
      const areDrawn = () => document.querySelectorAll('.fc-pro [data-k]').length > 3600
      await page.waitForFunction(areDrawn, undefined, { polling: 'raf' })
      times.push(await page.evaluate(() => performance.now()))
    }
    return [
      {
        what: 'a project of 3,600 filled cells, from its address',
        value: median(times),
        unit: 'ms',
        limit: 500,
      },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
