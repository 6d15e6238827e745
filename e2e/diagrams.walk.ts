/*
 * Checks diagrams and circles whose words are typed, filled by chance, shared between phones or
 * derived from a sheet. Most walks start with `begin` or `newDocument`, which leave the page on a
 * fresh document, and then compare what the page shows with what is stored. Because saving happens
 * some time after typing, they wait for the stored text before they reload or let another phone
 * read. One walk also counts rows in the stand's database.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { write } from './parts/cells'
import { newDocument, openWithLinked, storedText, textSaved } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

/**
 * Returns only once the address is that of the document, because callers read or reload it right
 * away.
 */
async function begin(page: Page, mode: number, title: string) {
  await page.goto(`/pages/modeIndex/index?modeId=${mode}&cateId=122322`)
  await page.getByLabel('思考主题').fill(title)
  await page.getByRole('button', { name: '流水说', exact: true }).click()
  await page.waitForURL('**/pages/think/hetu*')
}

walk('chance fills a diagram, and a typed word stays where it is', async ({ phone }) => {
  const page = await phone(people.first)
  await begin(page, 300214, '雨')
  await page.getByRole('button', { name: '七星', exact: true }).click()
  const words = page.locator('.diagram textarea')
  const texts = () =>
    words.evaluateAll((all) => all.map((one) => (one as HTMLTextAreaElement).value))
  // Typed before chance fills the rest; index 2 must hold the same word after both the filling and
  // the change.
  await words.nth(2).fill('伞')
  await page.getByRole('button', { name: '填词' }).click()
  // `every` is also true for an empty list, but filling index 2 has already proved that at least
  // three fields exist.
  await expect.poll(async () => (await texts()).every(Boolean)).toBe(true)
  const first = await texts()
  await page.getByRole('button', { name: '换一换' }).click()
  await expect.poll(async () => (await texts()).join()).not.toBe(first.join())
  const second = await texts()
  expect([first[2], second[2]]).toEqual(['伞', '伞'])
  // Reloading before the last word is stored could lose it and make the comparison below fail.
  await textSaved(page, second[6]!)
  await page.reload()
  await expect.poll(texts).toEqual(second)

  // An emptied document is short, and still no new one.
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
  const grid = page.locator('.grid textarea')
  for (let at = 0; at < 9; at++) await grid.nth(at).fill('')
  // Nine empty strings must reach the store before the reload, or the old words could come back
  // for the wrong reason.
  await expect
    .poll(() => storedText(page), { timeout: 10_000 })
    .toMatch(/"imagine":\["","","","","","","","",""\]/)
  await page.reload()
  await grid.first().waitFor()
  expect(await grid.first().inputValue()).toBe('')
})

walk('two phones write in one diagram, and both words stay', async ({ phone }) => {
  const page = await phone(people.first)
  await begin(page, 300214, '两只手机')
  await page.getByRole('button', { name: '四象', exact: true }).click()
  const word = (on: Page, at: number) => on.locator('.diagram textarea').nth(at)
  await word(page, 0).fill('山')
  await textSaved(page, '山')
  const { pathname, search } = new URL(page.url())
  // The same person on a second page, at the same document.
  const other = await phone(people.first, pathname + search)
  await word(other, 1).fill('水')
  await textSaved(other, '水')
  await word(page, 2).fill('灯')
  // The first phone wrote at index 2 and must take in the other's word at index 1 without a
  // reload.
  await expect.poll(() => word(page, 1).inputValue(), { timeout: 15_000 }).toBe('水')
  await textSaved(page, '灯')
  // The first phone saved last, so this fails if its save replaced the whole document with an
  // older state.
  expect(await storedText(page)).toContain('水')
})

walk(
  'a part of daily life leads to one spiral, however often it is opened',
  async ({ phone, stand }) => {
    const page = await phone(people.first)
    await begin(page, 300215, '我的日子')
    const spiral = page.getByRole('button', { name: '空间3' })
    // Holds back each save by 700 ms. The second click comes after about 300 ms, while the first
    // is still under way, which is when a second spiral could be made.
    await page.route('**/cms/news/put*', async (route) => {
      await new Promise((done) => setTimeout(done, 700))
      await route.continue()
    })
    await spiral.click()
    await page.waitForTimeout(300)
    await spiral.click() // nothing opened yet
    await page.waitForURL('**/pages/think/luoxuan*')
    const { search } = new URL(page.url())
    await page.goBack()
    await spiral.click()
    await page.waitForURL('**/pages/think/luoxuan*')
    // The same query means the same spiral document.
    expect(new URL(page.url()).search).toBe(search)
    const database = new Database(join(stand.dataDir, 'moravel.db'))
    const made = "SELECT count(*) FROM article WHERE title = '过日子-空间3-deruz'"
    // `pluck` makes `get` return the bare count and not a row object. Two clicks in a row and one
    // after going back must leave a single article.
    expect(database.prepare(made).pluck().get()).toBe(1)
    database.close()

    await page.goBack()
    const friend = await phone(people.second, await openWithLinked(page))
    await friend.getByRole('button', { name: '空间3' }).tap()
    await friend.getByRole('button', { name: '早睡', exact: true }).waitFor()
  },
)

walk('ten weeks head a sheet and stand around its circles', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 203217, '两条线')
  await page.getByRole('button', { name: '设置周期' }).click()
  await page.getByRole('button', { name: '按月' }).click()
  // The month choice has to turn the start into a value such as 2024-05 before the weeks are
  // chosen.
  await expect.poll(() => page.getByLabel('从').inputValue()).toMatch(/^\d{4}-\d\d$/)
  await page.getByRole('button', { name: '按周' }).click()
  await page.getByText('共10周').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('已设为10期').waitFor()
  const sheet = page.locator('#sheet-0-0')
  await expect.poll(() => sheet.getByText(/年第\d+周/).count()).toBe(10)
  const points = page.locator('.stage svg').getByText('1', { exact: true })
  expect(await points.count()).toBe(0) // a week without words has no point
  await write(page, sheet.locator('[data-k$="td1_100000_100000_0"]'), '盼着周末')
  await page.getByRole('button', { name: '完成' }).click()
  await expect.poll(() => points.count()).toBe(1)

  await page.getByRole('button', { name: '图表操作' }).click()
  await page.getByText('导出为图片').click()
  const picture = page.locator('img[src^="blob:"]')
  await picture.first().waitFor()
  const { width, height } = await picture.first().evaluate((image: HTMLImageElement) => ({
    width: image.naturalWidth,
    height: image.naturalHeight,
  }))
  // Compares both sides with the width, so the picture must be square and a failure prints both
  // numbers.
  expect([width, height]).toEqual([width, width])
  expect(width).toBeGreaterThan(600)
  await page.goBack()

  await page.getByRole('button', { name: '收起图表' }).click()
  await page.reload()
  await page.getByRole('button', { name: '展开图表' }).waitFor()
  // Waiting for the unfold button shows that the folded state survived the reload; only then does
  // a count of zero mean that the chart is hidden.
  expect(await points.count()).toBe(0)
})
