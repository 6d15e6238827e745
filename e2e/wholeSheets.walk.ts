/*
 * Works on sheets shown as a part by themselves, with a host that keeps the document in
 * localStorage. Cells, petals and columns are changed through their menus, and the result is
 * mostly read from what was stored, which also proves that the change reached the host. Storing
 * lags behind the tap, so those reads are polled. After a reload the part has to be shown again
 * before anything can be touched.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { showPart } from './parts/buildPart'
import { press, write } from './parts/cells'
import { people } from './stand'
import { walk } from './walk'

/**
 * A cell is stored either as a bare string or as an object with its text, and both may occur in
 * one row.
 */
interface Record {
  type?: string
  jilu: ({ text: string } | string)[][]
}

/** The sheets as the document's host would store them. */
const stored = (page: Page) =>
  page.evaluate(
    () =>
      (JSON.parse(localStorage.getItem('document') ?? '{}') as { sheets?: unknown }).sheets as
        | Record[][]
        | undefined,
  )
/**
 * Gives one line for each stored row, without tags and with commas between cells, so an empty cell
 * leaves a bare comma. While nothing is stored yet it gives an empty list, which lets a poll go on
 * where an exception would end it.
 */
const textsOf = async (page: Page, group: number, at: number) => {
  const { jilu = [] } = (await stored(page))?.[group]?.[at] ?? {}
  return jilu.map((row) =>
    row.map((cell) => (typeof cell === 'string' ? cell : cell.text).replace(/<[^>]*>/g, '')).join(),
  )
}

const done = (page: Page) => page.getByRole('button', { name: '完成' }).click()

walk('cells of a whole document are cut, inserted and widen a full row', async ({ phone }) => {
  const page = await phone(people.first)
  await showPart(page, 'sheets')
  // Counts without the line of heads: row 0 here is the stored row 1, which begins with 一.
  const row = (at: number) => page.locator('.fc-sht').first().locator('.cells > .cell-line').nth(at)
  await write(page, row(0).locator('.cell').nth(0), '早起')
  await write(page, row(1).locator('.cell').nth(0), '跑步')
  await write(page, row(1).locator('.cell').nth(1), '喝水')
  await done(page)
  await press(page, row(0).locator('.cell').nth(0), '✂ 剪切')
  await expect.poll(() => textsOf(page, 0, 0)).toEqual([',甲,乙', '一,,', '二,跑步,喝水', '总,,'])
  // Other words now lie on the system's clipboard, yet the insertion below must still bring the
  // cut cell.
  await page.evaluate(() => navigator.clipboard.writeText('别处的话'))
  // 喝水 moves right and would fall off the full row, so the sheet grows by a column and the other
  // rows get an empty cell at their end.
  await press(page, row(1).locator('.cell').nth(1), '↦ 插入')
  await expect
    .poll(() => textsOf(page, 0, 0))
    .toEqual([',甲,乙,', '一,,,', '二,跑步,早起,喝水', '总,,,'])

  // What the host stored comes back as it was.
  await page.reload()
  await showPart(page, 'sheets')
  await expect.poll(() => row(1).innerText()).toContain('喝水')
})

walk('petals keep their numbers, and readers read only', async ({ phone }) => {
  const page = await phone(people.first)
  await showPart(page, 'sheets')
  const petals = page.locator('.fc-sht .petal .cell')
  await write(page, petals.nth(1), '散步')
  await done(page)
  // The list holds whole rows, so this asks for an exact row and not for a piece of one.
  await expect.poll(() => textsOf(page, 1, 0)).toContain('主题,内容,⒉散步')
  // The new petal comes behind the pressed one: 散步 moves from second to third place and its number
  // follows.
  await press(page, petals.nth(0), '增加旋瓣')
  await expect.poll(() => textsOf(page, 1, 0)).toContain('主题,⒈内容,⒉内容,⒊散步')
  // Only what somebody wrote is asked about.
  await press(page, petals.nth(2), '删除旋瓣')
  await page.getByRole('button', { name: '取消' }).tap()
  // This petal is still empty, so it goes without a question, and 散步 becomes the second again.
  await press(page, petals.nth(0), '删除旋瓣')
  await expect.poll(() => textsOf(page, 1, 0)).toContain('主题,⒈内容,⒉散步')

  // Marks the stored document as a reader's and keeps the rest of it; the page learns of it by the
  // reload.
  await page.evaluate(() => {
    const document = JSON.parse(localStorage.getItem('document')!) as object
    localStorage.setItem('document', JSON.stringify({ ...document, isReader: true }))
  })
  await page.reload()
  await showPart(page, 'sheets')
  await petals.nth(1).tap()
  expect(await page.locator('.cell.open').count()).toBe(0)
  await page.getByRole('button', { name: '表格操作' }).nth(1).click()
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual(['复制'])
})

walk('columns of a whole document come and go, and its summaries are copied', async ({ phone }) => {
  const page = await phone(people.first)
  await showPart(page, 'sheets')
  const sheet = page.locator('.ls-sht')
  await write(page, sheet.locator('.totals .cell').first(), '太晚睡')
  await done(page)
  await press(page, sheet.locator('.heads .cell').first(), '增加列')
  // A column of this sheet is stored as a row, so the new one appears as another line.
  await expect.poll(() => textsOf(page, 0, 1)).toEqual([',太晚睡', ',', ','])
  await press(page, sheet.getByText('单列总结'), '复制行')
  await page.getByText('已复制').waitFor()
  // The column holds text, so its removal has to be confirmed.
  await press(page, sheet.locator('.heads .cell').first(), '删除列', '确定')
  await expect.poll(() => textsOf(page, 0, 1)).toEqual([',', ','])
  // The copied summaries outlive the column they came from.
  await press(page, sheet.getByText('单列总结'), '粘贴行', '确定')
  await expect.poll(() => textsOf(page, 0, 1)).toEqual([',太晚睡', ','])
})
