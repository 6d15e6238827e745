/*
 * Drives documents made of a decision table and a layered table, plus one with a drawing, on up to
 * three phones at once. The helpers return lazy locators, so the same ones work after a reload or
 * on another person's phone. Where a walk reloads or hands its document to another phone, it first
 * waits with textSaved, because those pages can show only what has been stored. Menus and labels
 * steer everything, and the stored text or database is touched directly only where the screen
 * can't tell enough.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect } from 'vitest'
import type { Locator, Page } from 'playwright-core'
import { key, press, write } from './parts/cells'
import { documentId, linkTo, newDocument, storedText, textSaved } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

const LIFE = 300211
const RINGS = 202779

const decisions = (page: Page) => page.locator('#sheet-0-0')
const layers = (page: Page) => page.locator('#sheet-1-0')
const menuOf = (sheet: Locator) => sheet.getByRole('button', { name: '表格操作' })
/**
 * Texts come in document order and blank cells stay in the list as '', so positions can be
 * compared as well as words.
 */
const texts = (sheet: Locator) =>
  sheet.locator('[data-k]').evaluateAll((cells) => cells.map((cell) => cell.textContent?.trim()))

/**
 * The menu is opened inside the given sheet, but its entry is looked up in the whole page. A
 * second open menu with the same entry would make the click ambiguous and fail.
 */
async function chooseOf(page: Page, sheet: Locator, entry: string) {
  await menuOf(sheet).click()
  await page.getByRole('menuitem', { name: entry, exact: true }).click()
}

walk(
  'a first panorama: two tables, one word, and it is there after a reload',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, LIFE, '要不要搬家')
    await page.getByText('决策表', { exact: true }).waitFor()
    await page.getByText('分层分类表', { exact: true }).waitFor()
    expect(await page.getByText('要不要搬家').count()).toBe(2)
    await menuOf(decisions(page)).click()
    // A file is read into classifications only.
    expect(await page.getByRole('menuitem').allInnerTexts()).toEqual([
      '复制表',
      '粘贴表',
      '删除表',
      '导出为图片',
    ])
    await page.keyboard.press('Escape')
    // Changing the mode is offered only while the document is blank; the first written word must
    // take the button away.
    const change = page.getByRole('button', { name: '切换模式' })
    await change.waitFor()
    await write(page, decisions(page).locator('.flows .cell').first(), '房租涨了')
    await change.waitFor({ state: 'hidden' })
    await textSaved(page, '房租涨了')
    // The stored text is two JSON lists and an ending, joined by '||||'. A text like
    // [a]||||[b]||||567 gives the lengths 1 and 1, one table in each list, and then '567'.
    const [first, second, end] = (await storedText(page)).split('||||')
    const lengths = [first!, second!].map((text) => (JSON.parse(text) as unknown[]).length)
    expect([...lengths, end]).toEqual([1, 1, '567'])
    await page.reload()
    await decisions(page).getByText('房租涨了').waitFor()
    await layers(page).getByText('单列总结').waitFor()
  },
)

walk('a second phone gives way, and readers see no private word', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, LIFE, '换不换工作')
  await decisions(page).locator('.flows .cell').first().tap()
  await key(page, '设为私密').tap()
  // This hint shows that the cell has turned private, so the words are typed only after it.
  await page.getByText('加密文字，仅自己可见').waitFor()
  await page.keyboard.type('其实想走')
  await textSaved(page, '其实想走')
  await key(page, '完成').tap()
  await page.getByRole('button', { name: '分享', exact: true }).first().click()
  await page.getByRole('dialog').getByRole('switch').click()
  await page.getByText('已设为公开').waitFor()
  // The address is read right after going back, since the other phones are opened with it.
  await page.goBack()

  const { pathname, search } = new URL(page.url())
  const reader = await phone(people.second, pathname + search)
  // A reader gets a single '*' where the owner wrote private words.
  await decisions(reader).getByText('*', { exact: true }).waitFor()
  await decisions(reader).locator('.flows .cell').nth(1).tap()
  await menuOf(decisions(reader)).click()
  // The owner's menu also has entries to paste and delete; a reader is left with the two that
  // change nothing.
  expect(await reader.getByRole('menuitem').allInnerTexts()).toEqual(['复制表', '导出为图片'])
  expect(await reader.locator('.cell.open').count()).toBe(0)

  // The same person on another phone does see the private words, so hiding depends on who reads
  // and not on the device.
  const other = await phone(people.first, pathname + search)
  await decisions(other).getByText('其实想走').waitFor()
  await write(other, decisions(other).locator('.flows .cell').nth(1), '再等半年')
  await textSaved(other, '再等半年')
  // The first phone still shows the older text. Touching a cell there must bring in what the other
  // phone stored.
  await decisions(page).locator('.flows .cell').nth(2).tap()
  await page.getByText('数据已同步').waitFor()
  await decisions(page).getByText('再等半年').waitFor()
})

walk('seven layers become big ones and come back', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, LIFE, '装修')
  const table = layers(page)
  const label = (name: string) => table.locator('[data-k]').filter({ hasText: name }).first()
  // The count runs through 3, 4, 5 and 6, so four rows are added and three layers become seven.
  for (let count = 3; count < 7; count++) await press(page, label('工作'), '增加行')
  const rows = ['个人', '家庭', '工作']
  // Rows may still be appearing after the last press, hence the poll. The thirty blanks are
  // counted over the sheet's keyed elements, not its body alone.
  await expect.poll(async () => (await texts(table)).filter((text) => text === '').length).toBe(30)
  await chooseOf(page, table, '转为双层')
  await page.getByText('已切换至双层').waitFor()
  for (const name of ['大层1', '大层2', '大层3']) await label(name).waitFor()
  // Moving the first layer into the last big one gives the way back something to prove: in single
  // layers it must then stand after '工作'.
  await press(page, label('个人'), '移至', '大层3')
  await chooseOf(page, table, '转为单层')
  await page.getByText('已切换至单层').waitFor()
  const all = await texts(table)
  for (const name of rows) expect(all).toContain(name)
  expect(all.indexOf('个人')).toBeGreaterThan(all.indexOf('工作'))
})

walk('a workbook brings its tables back, cell by cell', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, LIFE, '搬家')
  const table = layers(page)
  await write(page, decisions(page).locator('.flows .cell').first(), '房租涨了')
  // Both selectors are needed because the locator has to reach body cells in whichever markup the
  // table uses.
  const body = table.locator('.cells [data-k], .row [data-k]')
  await write(page, body.filter({ hasText: /^$/ }).first(), '离公司近')
  await page.getByText('分层分类表', { exact: true }).click()
  // Makes one round trip: remembers the texts, downloads the workbook, deletes the table, adds a
  // blank one and imports the file into it. The lists must then be equal, so a cell that moved
  // would fail as surely as one that was lost.
  const there = async () => {
    const before = await texts(table)
    const downloading = page.waitForEvent('download')
    await page.getByRole('button', { name: '下载全部表格' }).click()
    const file = await (await downloading).path()
    // Listening starts well before the tap that opens the chooser, so its time limit also has to
    // cover the deleting and adding in between.
    const choosing = page.waitForEvent('filechooser')
    await chooseOf(page, table, '删除表')
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByRole('button', { name: '增加分层分类表' }).click()
    await page.getByText('已添加').waitFor()
    await chooseOf(page, table, '导入')
    await page.getByRole('button', { name: '选择文件' }).tap()
    await (await choosing).setFiles(file)
    await page.getByText('已导入').waitFor()
    expect(await texts(table)).toEqual(before)
  }
  await there()
  await chooseOf(page, table, '转为双层')
  await page.getByText('已切换至双层').waitFor()
  // The second trip runs in double layers, where the labels of the big layers are among the
  // compared texts too.
  await there()
  await textSaved(page, '离公司近')
})

walk('a panorama is filed into an album and lent out for a day', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await newDocument(page, LIFE, '养不养狗')
  await write(page, decisions(page).locator('.flows .cell').first(), '孩子想要')
  await textSaved(page, '孩子想要')
  const id = documentId(page)
  await page.getByRole('button', { name: '添加到专辑' }).click()
  await page.getByText('想回头再看的').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.getByText('已添加至专辑').waitFor()

  const lent = await linkTo(page)
  // This phone belongs to no person, so the link alone has to be enough to read the document.
  const reader = await phone(undefined, lent)
  await reader.getByText('孩子想要').waitFor()
  // count doesn't wait, so the document's text must be on screen before a missing button means
  // anything.
  expect(await reader.getByRole('button', { name: '收藏' }).count()).toBe(0)

  const database = new Database(join(stand.dataDir, 'moravel.db'))
  // Removing the share records of this document stands in for the day running out. The link itself
  // stays the same and is opened again below.
  database.prepare('DELETE FROM tempData WHERE key LIKE ?').run(`${id}-%_share`)
  database.close()
  const late = await phone(undefined, lent)
  await late.getByText('分享已过期').waitFor()
  await late.getByText('请联系创建者重新分享').waitFor() // an account wouldn't help
})

walk('a cell leads to a tool of chance, and the day is told to others', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, LIFE, '学游泳')
  const cell = layers(page).locator('.cells [data-k]').filter({ hasText: /^$/ }).first()
  // The filter for blank cells would find another cell once a word is written here. The key is
  // therefore read first and used to address this cell from then on.
  const place = await cell.getAttribute('data-k')
  const own = layers(page).locator(`[data-k="${place}"]`)
  await write(page, own, '怕水')
  await textSaved(page, '怕水')
  await key(page, '完成').tap()
  const here = page.url()
  await press(page, own, '推荐工具')
  await page.getByRole('button', { name: '重选' }).click()
  await page.getByRole('button', { name: /^使用：/ }).click()
  await page.waitForURL((url) => url.href !== here)
  // Looking only inside the shown page keeps the same word in a page left behind from satisfying
  // the wait.
  await page.locator('.page.shown').getByText('怕水').first().waitFor()
  await page.goBack()
  // Back in the document, the cell must carry a link to what the tool made of it.
  await own.getByLabel('打开关联的思考').waitFor()

  await page.getByRole('button', { name: '打卡', exact: true }).click()
  await page.getByRole('textbox', { name: '打卡' }).fill('今天想清楚了为什么怕水')
  await page.getByLabel('允许查看表格流水').check()
  await page.getByRole('button', { name: '不公开', exact: true }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.getByText('已分享').waitFor()
  const { pathname, search } = new URL(page.url())
  const reader = await phone(undefined, pathname + search)
  await layers(reader).getByText('怕水').waitFor()
})

walk('the first word opens the drawing above, and its cell stays in place', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, RINGS, '我的一学期')
  const cell = page.locator('.cells [data-k]').filter({ hasText: /^$/ }).first()
  // The position is measured before the tap, because the drawing that opens above would push the
  // cell down.
  const before = await cell.boundingBox()
  await cell.tap()
  const open = page.locator('.cell.open')
  await open.waitFor()
  await page.keyboard.type('公开课')
  await page.getByText('收起图表').waitFor()
  // The page may need a moment to settle, so the distance is polled. A cell that was at 420 may
  // end at 470, but not at 480.
  await expect
    .poll(async () => Math.abs((await open.boundingBox())!.y - before!.y))
    .toBeLessThan(60)
})
