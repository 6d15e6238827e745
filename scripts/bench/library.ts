/*
 * Times two taps in the reader of a long book: opening its catalogue and turning to the next
 * chapter. The book is written straight into the stand's database, then ordered through the
 * server, before the reader opens. Each tap is timed inside the page, from the click until the
 * wanted text stands there.
 */
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { callServer, logIn, openBrowser, openPhone, openStand, people } from '../../e2e/stand'
import { openDatabase } from '../../server/db'
import { loadGoods } from '../../server/shop/goods'
import { median, type Figure } from './report'

const BOOK = 1999001
const FIRST = 890001
const CHAPTERS = 500

/** A long book: twenty volumes, each chapter of some screens. */
function addBook(dataDir: string) {
  const db = openDatabase(join(dataDir, 'moravel.db'))
  const add = db.prepare('INSERT INTO readingItem VALUES (?, ?, ?, ?, ?, ?)')
  const text = '<p>一段写得长一点的话，好让这一页有它该有的分量。</p>'.repeat(80)
  db.transaction(() => {
    const volumes = Array.from({ length: 20 }, (_, volume) => ({
      id: volume + 1,
      name: `第${volume + 1}卷`,
      pid: 0,
      type: 0,
      isShow: true,
      children: Array.from({ length: CHAPTERS / 20 }, (__, at) => {
        // Ids run on through the volumes, 25 chapters in each: volume 2, at 3 gives 890001 + 50 +
        // 3 = 890054, which is chapter 54.
        const id = FIRST + volume * (CHAPTERS / 20) + at
        add.run(id, BOOK, `第${id - FIRST + 1}章`, 'chapter', 0, `<p>正文${id}</p>${text}`)
        const name = `第${id - FIRST + 1}章`
        return { id, name, pid: volume + 1, type: 1, isShow: false, isFree: false, children: [] }
      }),
    }))
    const content = JSON.stringify(volumes)
    loadGoods(db, [{ id: BOOK, title: '长书', price: '0.00', categoryId: 536131, content }])
  })()
  db.close()
}

/** From a tap until the page shows what it asked for. */
const tapTime = (page: Page, button: string, wanted: string, text = '') =>
  page.evaluate(
    async ([label, selector, begins]) => {
      const shown = document.querySelector('.page.shown')!
      const buttons = [...shown.querySelectorAll('button')]
      // A button is found by its aria label or by its visible text, whichever equals the label.
      const found = buttons.find((one) => [one.ariaLabel, one.innerText.trim()].includes(label!))
      const start = performance.now()
      found!.click()
      // Looks once a frame. Every text begins with an empty string, so without the second test a
      // wait for just some text would end at once.
      for (let text = ''; !text.startsWith(begins!) || !text;) {
        await new Promise(requestAnimationFrame)
        text = shown.querySelector<HTMLElement>(selector!)?.innerText ?? ''
      }
      // One frame more, so that the frame with the new text counts as well.
      await new Promise(requestAnimationFrame)
      return performance.now() - start
    },
    [button, wanted, text],
  )

export async function measure(): Promise<Figure[]> {
  const stand = await openStand()
  const browser = await openBrowser()
  try {
    addBook(stand.dataDir)
    const page = await (await openPhone(browser, stand.url, people.first)).newPage()
    const { token } = await logIn(stand.url, people.first)
    const goodsJsonStr = JSON.stringify([{ goodsId: BOOK, number: 1 }])
    await callServer(stand.url, '/kestweb/order/create', { token, goodsJsonStr, autoDeliver: 1 })
    await page.goto(`/pages/quality/reader?bkid=${BOOK}&id=${FIRST}`)
    await page.getByText(`正文${FIRST}`).waitFor()
    await page.waitForTimeout(1500)
    const opened: number[] = []
    for (let round = 0; round < 7; round++) {
      // The 25th entry is the last chapter of a volume, so a whole volume must be listed. The test
      // on the style keeps a hidden catalogue from counting as open.
      opened.push(await tapTime(page, '目录', 'aside:not([style*="none"]) li li:nth-child(25)'))
      await page
        .getByRole('heading', { name: '章' })
        .click({ force: true, position: { x: 380, y: 5 } })
      // The next round must start with the catalogue closed, or its tap would not open it.
      await page.locator('aside').waitFor({ state: 'hidden' })
    }
    const turned: number[] = []
    for (let round = 1; round <= 10; round++) {
      await page.waitForTimeout(300) // somebody reads, and the next chapter comes
      // The chapter's own id begins its first paragraph, so the text of the chapter before can't
      // end the wait: round 1 waits for 正文890002.
      turned.push(await tapTime(page, '下一章', '.text p', `正文${FIRST + round}`))
    }
    return [
      { what: 'the catalogue of 500 chapters', value: median(opened), unit: 'ms', limit: 200 },
      { what: 'the next chapter', value: median(turned), unit: 'ms', limit: 100 },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
