/*
 * Moves content between documents and in and out of them: sheets by copy and paste, tables by
 * spreadsheet, a chain as a picture, and formatted text from the clipboard. The menus of sheets
 * are reached through `ofSheet`, with `paste` adding the confirmation, and sheets are addressed by
 * their position on the page, counted from zero. The modes named at the top differ in how their
 * documents are kept and which sheets they hold, and the walks combine them so that both the
 * accepted and the refused cases occur.
 */
import { readFile } from 'node:fs/promises'
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { read, utils, write as writeBook } from '@e965/xlsx'
import { copyBoth, write } from './parts/cells'
import { newDocument } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

const TALK = 300141 // a flow and a table, kept cell by cell
const GROUPED = 300113 // a table with two lines of heads
const DIARY = 127699 // a flow, kept whole
const PLAN = 300203 // two flows and a table, kept whole

const flows = (page: Page) => page.locator('.flows .cell')

/** Chooses in the menu of a whole sheet. */
async function ofSheet(page: Page, at: number, ...entries: string[]) {
  await page.getByRole('button', { name: '表格操作' }).nth(at).click()
  for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click()
}
/**
 * The confirmation comes before the content is judged, so a paste that is refused goes through
 * here as well and shows its reason afterwards.
 */
const paste = async (page: Page, at = 0) => {
  await ofSheet(page, at, '粘贴')
  await page.getByRole('button', { name: '确定' }).click()
}

walk('sheets are copied between documents of both kinds', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, TALK, '先练一遍')
  await write(page, flows(page).first(), '这周三天是我接孩子')
  await page.getByRole('button', { name: '完成' }).click()
  // Kept to compare with the heads in the other document, once the sheet has been pasted there.
  const heads = await page.locator('.ls-pro .heads .cell').allInnerTexts()
  await ofSheet(page, 1, '复制')
  await page.getByText('已复制').waitFor()
  const talk = page.url()

  await newDocument(page, DIARY, '只给自己看')
  await paste(page)
  await page.getByText('不能粘贴分层分类表').waitFor()
  const diary = page.url()

  await page.goto(talk)
  // The menu buttons are counted by position, so the sheets have to be there before one is chosen.
  await flows(page).first().waitFor()
  await ofSheet(page, 0, '复制')
  await page.getByText('已复制').waitFor()
  await page.goto(diary)
  await flows(page).first().waitFor()
  await paste(page)
  await page.getByText('这周三天是我接孩子').waitFor()
  // Compares the heads of the whole page, so the pasted sheet must have taken the place of the old
  // one instead of standing beside it.
  expect(await page.locator('.heads .cell').allInnerTexts()).toEqual(heads)

  // Now the other way round: changed in the document kept whole, then pasted into the one kept
  // cell by cell.
  await write(page, flows(page).nth(1), '我有点累')
  await page.getByRole('button', { name: '完成' }).click()
  await ofSheet(page, 0, '复制')
  await page.getByText('已复制').waitFor()
  await page.goto(talk)
  await flows(page).first().waitFor()
  await paste(page)
  await page.getByText('我有点累').waitFor()

  await newDocument(page, GROUPED)
  await ofSheet(page, 0, '复制')
  await page.getByText('已复制').waitFor()
  await newDocument(page, PLAN)
  // The third sheet is the table of this document. Two lines of heads don't fit there, and the
  // paste must say so.
  await paste(page, 2)
  await page.getByText('暂不支持双层表').waitFor()
})

walk('a table of a document comes from a spreadsheet', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, PLAN, '出差')
  async function bring(rows: string[][]) {
    // Listening starts before the click that opens the chooser and is awaited only later; begun
    // afterwards, it could miss the event and wait in vain.
    const choosing = page.waitForEvent('filechooser')
    await ofSheet(page, 2, '更多...', '导入')
    await page.getByRole('button', { name: '选择文件' }).tap()
    const book = utils.book_new()
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows))
    const buffer = writeBook(book, { type: 'buffer' }) as Buffer
    await (await choosing).setFiles({ name: '表.xlsx', mimeType: '', buffer })
  }
  // Two rows short of what the table needs, so the first import has to fail. With 一句总结 and 九行金句
  // added, the same rows go in.
  const rows = [
    ['主题', '两天'],
    ['分层分类', '周一', '周二'],
    ['上午', '见客户', '回程'],
    ['单列总结', '顺利', ''],
  ]
  await bring(rows)
  await page.getByText('导入失败').waitFor()
  // The table itself is the pattern to fill in.
  const pattern = page.waitForEvent('download')
  await ofSheet(page, 2, '更多...', '导入')
  await page.getByRole('button', { name: '下载模板' }).tap()
  // Takes the first sheet of the downloaded book and searches it as text, which avoids depending
  // on the address of a cell.
  const [filled] = Object.values(read(await readFile(await (await pattern).path())).Sheets)
  expect(JSON.stringify(filled)).toContain('一句总结')
  await bring([...rows, ['一句总结', '两天办完'], ['九行金句', '']])
  await page.getByText('已导入').waitFor()
  await page.getByText('见客户').waitFor()
  await page.getByText('两天办完').waitFor()
  // The table is filled by now, so a further import asks before it replaces anything. After
  // declining, the earlier 两天办完 must still stand.
  await bring([...rows, ['一句总结', '改天再去'], ['九行金句', '']])
  await page.getByText('导入后会被替换').waitFor()
  await page.getByRole('button', { name: '取消' }).tap()
  await page.getByText('两天办完').waitFor()

  const downloading = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载 / 备份 / 恢复' }).click()
  await page.getByText('下载表格', { exact: true }).click()
  const book = read(await readFile(await (await downloading).path()))
  // Entries such as `!ref` are no cells and yield undefined here, which doesn't disturb the search
  // for a value.
  const cells = Object.values(book.Sheets).flatMap((sheet) =>
    Object.values(sheet).map((cell: { v?: unknown }) => cell.v),
  )
  expect(cells).toContain('见客户')
})

walk(
  'a chain of a document kept whole changes its look and becomes a picture',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, DIARY, '一环扣一环')
    await page.getByRole('button', { name: '思考链' }).first().click()
    // The chain was just added behind the sheet that the document began with, hence position 1.
    const chain = page.locator('.ls-sht').nth(1)
    const rings = chain.locator('.ring')
    await write(page, chain.locator('.new .cell').first(), '早点睡')
    await page.getByRole('button', { name: '完成' }).click()
    // Counted here and not written as a fixed number, so the walk holds however many rings a chain
    // starts with.
    const count = await rings.count()
    await page.getByRole('button', { name: '增加一环' }).first().click()
    await expect.poll(() => rings.count()).toBe(count + 1)
    await ofSheet(page, 1, '切换样式')
    await chain.locator('.short').waitFor()
    await ofSheet(page, 1, '导出为图片')
    const picture = page.getByRole('dialog').locator('img')
    await expect
      .poll(() => picture.evaluate((one: HTMLImageElement) => one.naturalWidth))
      .toBeGreaterThan(300)
    await picture.tap()
    await page.getByText('早点睡').waitFor()
  },
)

walk('columns of a document kept whole keep their order', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, DIARY, '一天')
  const heads = page.locator('.heads .cell')
  const press = async (at: number, entry: string) => {
    await heads.nth(at).click({ button: 'right' })
    // The same words may stand elsewhere on the page; the last match is taken as the entry of the
    // menu just opened.
    await page.getByText(entry, { exact: true }).last().click()
  }
  const before = await heads.allInnerTexts()
  await write(page, flows(page).nth(1), '午后')
  await page.getByRole('button', { name: '完成' }).click()
  await press(1, '增加列')
  await expect.poll(() => heads.count()).toBe(10)
  // The text and its head stand in column 1 and must move to column 2 together. Checking one alone
  // would miss a head that parts from its cells.
  await press(1, '后移')
  await expect.poll(() => flows(page).nth(2).innerText()).toBe('午后')
  await expect.poll(() => heads.nth(2).innerText()).toBe(before[1])
  await page.reload()
  await expect.poll(() => flows(page).nth(2).innerText()).toBe('午后')
  expect(await heads.count()).toBe(10)
})

walk(
  'paragraphs and lists come into a cell without the number that waits there',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, 300111, '摘抄')
    const open = page.locator('.cell.open')
    // Position in the row, what is pasted, and how many numbered items must remain: paragraphs
    // leave none, a list of two leaves its own two.
    for (const [at, html, numbers] of [
      [1, '<p>第一段</p><p>第二段</p>', 0],
      [2, '<ul><li>第一段</li><li>第二段</li></ul>', 2],
    ] as const) {
      await page.locator(`[data-k*="_0_td1_${at}"]`).first().tap()
      // The number waiting in the empty cell has to be there before the paste, or its
      // disappearance couldn't be seen.
      await open.locator('li').waitFor()
      await copyBoth(page, html, '第一段\n第二段')
      await page.keyboard.press('Control+V')
      await open.getByText('第二段').waitFor()
      // An item left over from the empty cell would make this 1 for the paragraphs or 3 for the
      // list.
      expect(await open.locator('li').count()).toBe(numbers)
    }
  },
)
