/*
 * Walks through reading in a real browser: buying a book, keeping one's place in a chapter,
 * hearing an article and opening the library without a network. The place is the index of a
 * paragraph, not a scroll offset, so it can be compared across letter sizes and phones. `readTo`
 * sets it as a reader would, `place` reads it off the screen, and `placesOf` asks the server for
 * it. `kill` stands for a sudden end and hands back a new page, which the caller must use from
 * then on.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { giveVoice } from './parts/voice'
import { callServer, people, sessionOf, untilKept, type Stand } from './stand'
import { plainWalk, walk } from './walk'

const BOOK = 1404101
const reader = (chapter: number) => `/pages/quality/reader?bkid=${BOOK}&id=${chapter}`

/** The paragraph that one's eye is on: the first that isn't wholly above the window. */
const place = (page: Page) =>
  page.locator('.page.shown .text').evaluate((text) => {
    const lines = [...text.querySelectorAll('p')]
    // `readTo` leaves its paragraph's top at 60, so the one before it ends no lower than about 60
    // and is passed over; the 2 px between allow for rounding. If every paragraph is above the
    // line, this gives -1.
    return lines.findIndex((line) => line.getBoundingClientRect().bottom > 62)
  })

/** Reads on until this paragraph is at the top, as a thumb would. */
async function readTo(page: Page, paragraph: number) {
  await page.locator('.page.shown .text p').nth(paragraph).waitFor()
  await page.locator('.page.shown .text').evaluate((text, at) => {
    const line = text.querySelectorAll('p')[at]!
    const scroller = text.closest('.scroller')!
    // Until a hand touches it, a page that was loaded anew goes back to where it stood.
    text.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    // A paragraph whose top is at 460 scrolls the text by 400 and so comes to stand at 60.
    scroller.scrollTop += line.getBoundingClientRect().top - 60
  }, paragraph)
  // Polled, because the page may still be settling after the scroll.
  await expect.poll(() => place(page)).toBe(paragraph)
  // The scroll is told with the next frame.
  await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))))
}

/** Where the server knows this person's phones to have stopped. */
async function placesOf(page: Page, stand: Stand) {
  const { token } = await sessionOf(page)
  const fields = { token: token!, type: 'readingPlace' }
  const list = await callServer<{ result: { content: { paragraph: number } }[] } | null>(
    stand.url,
    '/json/list',
    fields,
  )
  // Without data this is undefined, which equals no list, so a poll simply asks again.
  return list.data?.result.map(({ content }) => content.paragraph)
}

/** The phone goes off at this moment: no page is told, nothing more is sent. */
async function kill(page: Page) {
  const session = await page.context().newCDPSession(page)
  // Listened for before the crash is sent, or the event could pass unheard.
  const gone = new Promise((done) => page.once('crash', done))
  // A page that has crashed may never answer, so this call isn't awaited and its failure is
  // swallowed; the event above tells when it is done.
  void session.send('Page.crash').catch(() => {})
  await gone
  // Opened in the same context, so what the phone had stored is there for the new page.
  const next = await page.context().newPage()
  await page.close().catch(() => {})
  return next
}

plainWalk(
  'a book: its free chapter, the way through the shop, and on with reading the next day',
  async ({ phone }) => {
    const page = await phone(people.first, '/pages/quality/index')
    await page.getByRole('button', { name: '想清楚' }).click()
    await page.getByRole('button', { name: /把一件事想清楚/ }).click()
    await page.getByRole('button', { name: '加入书架' }).click()
    await page.getByRole('button', { name: '移出书架' }).waitFor()
    const chapter = page.getByRole('button', { name: '脑子里只有一张小桌子' })
    // The volume stands open at first: one click folds the chapter away, the next brings it back.
    for (const isShown of [false, true]) {
      await page.getByRole('button', { name: /^上卷/ }).click()
      await chapter.waitFor({ state: isShown ? 'visible' : 'hidden' })
    }
    await page.getByRole('button', { name: '开始阅读' }).click()
    await page.getByText('半夜三点醒过来的人').waitFor()
    await page.getByRole('button', { name: '下一章' }).click()
    await page.getByText('请购买后使用').waitFor()
    // Goes straight to the chapter that isn't free, as the way into the shop starts from its page.
    await page.goto(reader(880102))
    await page.getByRole('button', { name: '去购买' }).click()

    await page.getByRole('button', { name: '立即购买' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '立即购买' }).click()
    await page.getByRole('button', { name: '提交订单' }).click()
    await page.getByText('支付成功').waitFor()
    await page.getByText('这句话谁都会说').waitFor() // the chapter that was asked for

    await page.goto(reader(880101))
    await page.getByRole('button', { name: '下一章' }).click()
    await page.getByText('这句话谁都会说').waitFor()
    await page.getByRole('button', { name: '设置' }).click()
    // Two steps up from the usual size have to give the 20px that is looked for after the way over
    // the bookshelf.
    for (const _ of [1, 2]) await page.getByRole('button', { name: '放大字号' }).click()

    await page.goto('/pages/quality/bookshelf')
    await page.getByText(/订单剩余 36[56] 天/).waitFor()
    await page.getByRole('button', { name: /把一件事想清楚/ }).click()
    await page.getByRole('button', { name: '继续阅读' }).click()
    const text = page.locator('.page.shown .text')
    await text.getByText('这句话谁都会说').waitFor()
    expect(await text.evaluate((one) => getComputedStyle(one).fontSize)).toBe('20px')
  },
)

walk(
  'the place holds to the paragraph: phones that go off, no network, another size, two phones',
  { timeout: 90_000 },
  async ({ phone, stand }) => {
    let first = await phone(people.first, reader(880101))
    // Each round ends the page abruptly and opens the chapter in another letter size. The size is
    // put in storage by an init script, which runs before the page's own scripts, so the first
    // layout already has it. As `first` is replaced here, locators made earlier belong to the dead
    // page.
    const reopen = async (size: number) => {
      first = await kill(first)
      await first.addInitScript((px) => localStorage.setItem('PLR_READER_FONT_SIZE', `${px}`), size)
      await first.goto(reader(880101))
    }
    await reopen(30)
    await readTo(first, 5)
    await reopen(40)
    await expect.poll(() => place(first)).toBe(5)
    // So small that the end of the chapter fits the window: it shows, and isn't taken for another place.
    await reopen(12)
    const line = first.locator('.page.shown .text p').nth(5)
    // At 12 px paragraph 5 can't be scrolled to the top, so `place` would name an earlier one; it
    // is enough that it's in view. The next round at 36 shows that 5 was still the place
    // remembered.
    await expect.poll(() => line.evaluate((one) => one.getBoundingClientRect().top > 0)).toBe(true)
    await reopen(36)
    await expect.poll(() => place(first)).toBe(5)
    await readTo(first, 3)
    // One entry, though the phone went off four times: it is still the same phone to the server.
    await expect.poll(() => placesOf(first, stand)).toEqual([3])

    const second = await phone(people.first, reader(880101))
    await second.getByText('你在另一部手机上读到了').waitFor()
    await second.getByRole('button', { name: '去那里' }).click()
    await second.getByRole('button', { name: '设置' }).click()
    for (const _ of [1, 2, 3, 4, 5]) await second.getByRole('button', { name: '放大字号' }).click()
    // The second phone uses another size, yet comes to the same paragraph.
    await expect.poll(() => place(second)).toBe(3)
    await readTo(second, 4)
    // Leaving the reader is what this phone does last; its place must reach the server beside that
    // of the first, not instead of it.
    await second.goto('/pages/quality/index')
    await expect.poll(() => placesOf(second, stand)).toEqual([3, 4])

    // Asked, not moved, where the text lay open all the time; and asked once.
    await first.getByRole('button', { name: '搜索' }).click()
    await first.getByPlaceholder('搜索').waitFor()
    await first.goBack()
    // Paragraphs are counted from one for people: index 4 is the fifth.
    await first.getByText(/读到了.*第5段/).waitFor()
    expect(await place(first)).toBe(3)
    await first.getByRole('button', { name: '留在这里' }).click()
    // The browser follows a closed question a moment later; to load anew meanwhile would cross that.
    await first.waitForFunction(() => (history.state as { layer: number }).layer === 0)
    await first.reload()
    await expect.poll(() => place(first)).toBe(3)
    // Waited for while there still is a network, since the last reload has to do without one.
    await untilKept(first)
    await first.context().setOffline(true)
    await readTo(first, 6)
    await first.reload()
    await expect.poll(() => place(first)).toBe(6)
  },
)

walk('an article is read aloud from its first line to its last, every time', async ({ phone }) => {
  const page = await phone()
  // The voice is put in place before the article is opened, so that the page finds it from the
  // start.
  const heard = await giveVoice(page)
  await page.goto('/pages/help/detail?id=1129406&cateId=0')
  const start = page.getByRole('button', { name: '开始朗读' })
  await start.tap()
  const lines = await page.locator('.text :is(p, li)').allTextContents()
  await expect.poll(heard).toEqual(lines)
  await start.tap()
  // A second tap after the end begins again at the first line, so the list is heard twice over.
  await expect.poll(heard).toEqual([...lines, ...lines])
})

walk('the library shows without a network what the phone saw last', async ({ phone }) => {
  const page = await phone(people.first, '/pages/quality/index')
  await page.getByText('和人相处').waitFor()
  // The order matters: the shelf is seen, then kept, and then the network goes. Cut earlier, the
  // reload could find nothing to show.
  await untilKept(page)
  await page.context().setOffline(true)
  await page.reload()
  await page.getByText('和人相处').waitFor()
})
