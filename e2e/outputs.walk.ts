/*
 * Drives the app on a phone page as the first person and checks what comes out of a document: a
 * downloaded workbook, a matrix picture, a form for AI texts and an album entry. Each walk makes
 * its own document with newDocument and works through visible labels. Results are then read back
 * from the file, the stored article, the reloaded page or the back end. Steps within a walk build
 * on one another, so their order matters.
 */
import { readFile } from 'node:fs/promises'
import { read } from '@e965/xlsx'
import { expect } from 'vitest'
import { articleOf, documentId, newDocument } from './parts/documents'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

const PLAN = 300203

walk('all sheets of a project go out as a workbook', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '早睡计划')
  await page.locator('[data-k*="_0_td1_1"]').first().tap()
  await page.keyboard.type('十点关灯')
  // Waiting has to begin before the click, since a download that starts during the click would
  // otherwise be missed.
  const downloading = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载全部表格' }).click()
  const download = await downloading
  // Three groups of three hex digits are expected, so excel0a1-2b3-c4d.xlsx would match.
  expect(download.suggestedFilename()).toMatch(/^excel[\da-f]{3}(-[\da-f]{3}){2}\.xlsx$/)
  const book = read(await readFile(await download.path()))
  // A sheet object also holds entries such as '!ref', which are no cells. They have no v, so they
  // add only undefined to the list.
  const cells = Object.values(book.Sheets.sht1!).map((cell: { v?: unknown }) => cell.v)
  expect(cells).toContain('十点关灯')
})

walk('titles of two lines make a matrix that stays with its document', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, PLAN, '出差')
  const title = page.locator('#sheet-1-0 [data-k$="_biaoti"]')
  const make = page.getByRole('button', { name: '生成应变矩阵' })

  await title.tap()
  // Selecting everything first makes the typed words replace the whole title, leaving exactly one
  // line for the refusal below.
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.type('航班取消')
  await make.click()
  await page.getByText('应变矩阵的第1张表的标题只有一行').waitFor()
  // isVisible answers at once without waiting, so it is asked only after the refusal has appeared.
  expect(await page.getByText('生成中').isVisible()).toBe(false)
  await page.getByRole('button', { name: '确定' }).click()

  await title.tap()
  await page.keyboard.press('ControlOrMeta+End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('改坐火车')
  await make.click()
  await page.getByText('矩阵已生成').waitFor()
  const { info, extJson } = await articleOf(page)
  expect(info.video).toMatch(/\.jpe?g$/)
  // The stored form is the document's title, a comma, then the two title lines joined by '~!'.
  expect(extJson.juzhen).toBe('出差,航班取消~!改坐火车')
  await page.reload()
  await expect.poll(() => page.getByAltText('应变矩阵').getAttribute('src')).toBe(info.video)

  // The address already carries a query, which is why the parameter is appended with '&'.
  await page.goto(`${page.url()}&from=juzhen`)
  const isInView = () =>
    page.getByAltText('应变矩阵').evaluate((picture) => {
      // The picture counts as seen when it starts in the upper half and has not been scrolled
      // past. In a window 800 high, a top of 300 passes and one of 500 fails.
      const { top, bottom } = picture.getBoundingClientRect()
      return top < innerHeight / 2 && bottom > 0
    })
  await expect.poll(isInView).toBe(true)
})

walk('texts by the AI are asked for where one sees it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, PLAN, '出差')
  const isInView = (name: string) =>
    page.getByRole('button', { name }).evaluate((button) => {
      // Unlike the check for the picture, this one wants the button wholly inside the window's
      // height.
      const { top, bottom } = button.getBoundingClientRect()
      return top > 0 && bottom < innerHeight
    })
  await page.getByRole('button', { name: '智能体输出' }).tap()
  await expect.poll(() => isInView('道歉信')).toBe(true)
  await page.getByRole('button', { name: '道歉信' }).tap()
  await expect.poll(() => isInView('AI创作')).toBe(true)
  // A locator is resolved anew at each use, so this one still finds the input after the reload.
  const blank = page.locator('.blanks input').first()
  await blank.fill('把你的伞弄丢了')
  await page.reload()
  await page.getByRole('button', { name: '智能体输出' }).tap()
  await expect.poll(() => blank.inputValue()).toBe('把你的伞弄丢了')
  const write = page.getByRole('button', { name: 'AI创作' })
  // With the button at the lower edge, a copy button below it can pass the next check only after
  // the page has scrolled.
  await write.evaluate((button) => button.scrollIntoView({ block: 'end' }))
  await write.tap()
  await expect.poll(() => isInView('复制内容')).toBe(true)
})

walk('a document filed into an album opens from there', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '春天种什么')
  const id = documentId(page)
  // Who taps twice on a question doesn't open the cell behind it.
  await page.getByRole('button', { name: '表格操作' }).first().click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '取消' }).dblclick()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  expect(await page.locator('.ql-editor').count()).toBe(0)
  // Nor does who taps twice on what opens a document.
  await page.goto('/')
  await page.getByText('最近思考').first().waitFor()
  // The place is kept as plain coordinates, because the second press must hit the same point after
  // the entry has given way to the document.
  const entry = (await page.getByText('春天种什么').first().boundingBox())!
  await page.mouse.click(entry.x + 40, entry.y + 5)
  await page.getByRole('button', { name: '表格操作' }).first().waitFor()
  // A clickCount of 2 makes this press the second half of a double click, now landing on the
  // opened document.
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  expect(await page.locator('.ql-editor').count()).toBe(0)
  await page.getByRole('button', { name: '添加到专辑' }).click()
  await page.getByText('想回头再看的').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.getByText('已添加至专辑').waitFor()

  // The album's id is needed for its address, so the back end is asked for it by name with this
  // person's own session.
  const { token = '', uid = '' } = await sessionOf(page)
  const query = { categoryId: '109256', keywordsLike: '专辑', token, uid }
  const { data } = await callServer<{ result: { id: number }[] }>(
    new URL(page.url()).origin,
    '/10001/cms/news/list/v2',
    query,
  )
  await page.goto(`/pages/think/album?id=${data.result[0]!.id}`)
  await page.getByText('春天种什么').waitFor()
  const filed = page.locator('.cell', { hasText: '春天种什么' })
  await filed.getByLabel('打开关联的思考').click()
  await page.waitForURL(`**/pages/think/project*id=${id}*`)
})
