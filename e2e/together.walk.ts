/*
 * Opens the same shared table on two phones and checks that what one person does reaches the
 * other, is stored, and leaves other people's cells alone. `newTalk` makes the table and gives the
 * link for the second phone; from then on cells are found by their `data-k` key, which is the same
 * on both. A walk often waits on one page for what was done on the other, so the order of steps
 * between `mine` and `theirs` matters.
 */
import { readFile } from 'node:fs/promises'
import { read } from '@e965/xlsx'
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { fillRegistration } from './parts/accounts'
import { choose, saved, write } from './parts/cells'
import { newTalk, storedCells } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

/**
 * A key may occur more than once on the page; the first one is taken.
 */
const cell = (page: Page, key: string) => page.locator(`[data-k="${key}"]`).first()
const told = (page: Page, text: string) => page.getByText(text, { exact: true }).waitFor()

walk('friends write in the same table, each in cells of their own', async ({ phone }) => {
  const mine = await phone(people.first)
  const link = await newTalk(mine, '周末去哪')
  await write(mine, cell(mine, 'jipo_0_td1_1'), '去爬山')
  await saved(mine, '去爬山')
  const stored = (await storedCells(mine)).find(({ k }) => k === 'jipo_0_td1_1')!
  // Compared as a pair, so that a failure shows both the version and whether the words arrived.
  expect([stored.version, stored.text.includes('去爬山')]).toEqual([2, true])

  const theirs = await phone(people.second, link)
  await theirs.getByText('去爬山').waitFor()
  await write(theirs, cell(theirs, 'jipo_0_td1_2'), '我想看海')
  // Nothing is reloaded here, so the words have to come over by themselves, within four seconds.
  await mine.getByText('我想看海').waitFor({ timeout: 4000 })

  // The back end would refuse the picture, and the words with it.
  await theirs.evaluate(() => {
    const html = '<p>先看菜谱<img src="https://example.org/a.png"></p>'
    const blob = new Blob([html], { type: 'text/html' })
    return navigator.clipboard.write([new ClipboardItem({ 'text/html': blob })])
  })
  await cell(theirs, 'jipo_0_td1_3').tap()
  await theirs.locator('.cell.open').waitFor()
  await theirs.keyboard.press('Control+V')
  await told(theirs, '网上的图片请先保存，再上传到这里')
  // The picture is dropped, but the words pasted with it still reach the other phone.
  await mine.getByText('先看菜谱').waitFor({ timeout: 4000 })

  await cell(theirs, 'jipo_0_td1_1').tap()
  await told(theirs, '不能修改其他人的内容')
  // The live message was seen already; the reload shows that the words are stored as well.
  await mine.reload()
  await mine.getByText('我想看海').waitFor()
})

walk('whoever is slower in the same cell gets the words back', async ({ phone }) => {
  const mine = await phone(people.first)
  const theirs = await phone(people.second, await newTalk(mine, '周末去哪'))
  const place = 'jipo_0_td1_4'
  await cell(theirs, place).waitFor()
  // Both open the cell before either types. Otherwise the second would find it taken, and there
  // would be no words to give back.
  for (const page of [mine, theirs]) {
    await cell(page, place).tap()
    await page.locator('.cell.open').waitFor()
  }
  await mine.keyboard.type('去爬山')
  // A short lead, so that it is settled who was first, though the slower one has the cell open
  // already.
  await theirs.waitForTimeout(300)
  await theirs.keyboard.type('我想看海')
  await told(theirs, '其他人正在修改，请在别的单元格输入')
  await theirs.getByRole('button', { name: '复制这段文字' }).tap()
  await expect
    .poll(() => theirs.evaluate(() => navigator.clipboard.readText()))
    .toContain('我想看海')
  expect(await cell(theirs, place).innerText()).toContain('去爬山')
  expect(await theirs.locator('.cell.open').count()).toBe(0)
})

walk('a table pasted over another leaves what a friend wrote there', async ({ phone }) => {
  const mine = await phone(people.first)
  const theirs = await phone(people.second, await newTalk(mine, '周末去哪'))
  await write(theirs, cell(theirs, 'juece_0_td1_1'), '带伞')
  await mine.getByText('带伞').waitFor()
  await write(mine, cell(mine, 'jipo_0_td1_1'), '去爬山')
  // The position picks the table, the name the entry in its menu: 0 copies the first table, 1
  // pastes over the second.
  for (const [at, item] of ['复制表', '粘贴表'].entries()) {
    await mine.getByRole('button', { name: '表格操作' }).nth(at).tap()
    await mine.getByRole('menuitem', { name: item }).tap()
  }
  await mine.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await told(mine, '已粘贴，其他人写的内容没有动')
  // A heading of the first table shows up in the second on the friend's phone, so the paste did
  // happen and was passed on.
  await expect.poll(() => cell(theirs, 'juece_0_cateinfo_1').innerText()).toBe('起因')
  expect(await cell(mine, 'juece_0_td1_1').innerText()).toBe('带伞')
})

const heads = (page: Page) => page.locator('#sheet-0-0 .heads .cell')

walk('columns are added and moved by everybody, and deleted by the author', async ({ phone }) => {
  const mine = await phone(people.first)
  const theirs = await phone(people.second, await newTalk(mine, '周末去哪'))
  await cell(theirs, 'jipo_0_cateinfo_3').waitFor()
  await choose(theirs, cell(theirs, 'jipo_0_cateinfo_3'), '增加列')
  await expect.poll(() => heads(theirs).count()).toBe(10)
  // Counted from 0: the new column stands right after the third, thus at 3. Moving the third one
  // back below brings the new one to 2.
  const flow = theirs.locator('#sheet-0-0 .flows .cell').nth(3)
  await write(theirs, flow, '带上折叠椅')
  await write(theirs, heads(theirs).nth(3), '要带什么')
  await saved(theirs, '要带什么')
  await saved(theirs, '带上折叠椅')
  await choose(theirs, heads(theirs).nth(2), '后移')
  for (const page of [mine, theirs]) {
    await expect.poll(() => heads(page).nth(2).innerText()).toBe('要带什么')
    await page.reload()
    await expect.poll(() => heads(page).nth(2).innerText()).toBe('要带什么')
    // The row under the headings has to move along with them.
    expect(await page.locator('#sheet-0-0 .flows .cell').nth(2).innerText()).toContain('折叠椅')
  }
  // The friend tries first and is refused, so 10 columns remain; then the author deletes one,
  // which leaves 9.
  for (const [page, count] of [
    [theirs, 10],
    [mine, 9],
  ] as const) {
    await choose(page, heads(page).nth(2), '删除列')
    if (page === theirs) await told(page, '只有创建者才能删除')
    else await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
    await expect.poll(() => heads(page).count()).toBe(count)
  }
})

walk('a talk goes out as a workbook, a matrix, and into an album', async ({ phone }) => {
  const page = await phone(people.first)
  const link = await newTalk(page, '外出那天')
  const title = cell(page, 'juece_0_biaoti')
  await write(page, title, '下雨了')
  await page.getByRole('button', { name: '生成应变矩阵' }).tap()
  await page.getByText('应变矩阵的第1张表的标题只有一行').waitFor()
  await page.getByRole('button', { name: '确定' }).tap()
  await title.tap()
  // To the end of the text first, so that Enter adds a second line instead of splitting the first.
  // With one line the matrix was refused.
  await page.keyboard.press('ControlOrMeta+End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('去看展')
  await page.getByRole('button', { name: '生成应变矩阵' }).tap()
  await page.getByText('矩阵已生成').waitFor()

  const downloading = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载全部表格' }).tap()
  const book = read(await readFile(await (await downloading).path()))
  // A sheet also has entries that are no cells, such as its range. They have no `v` and give
  // undefined, which `arrayContaining` passes over.
  const texts = Object.values(book.Sheets.sht1!).map((one: { v?: unknown }) => one.v)
  expect(texts).toEqual(expect.arrayContaining(['话题流水', '下雨了\n去看展']))

  await page.getByRole('button', { name: '添加到专辑' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await page.getByText('已添加至专辑').waitFor()
  await page.getByLabel('内容').fill('雨天也有雨天的玩法')
  await page.getByRole('button', { name: '返回' }).tap()
  // Opened anew from the link, so that picture and words must come from the store.
  await page.goto(link)
  await page.getByAltText('应变矩阵').waitFor()
  await expect.poll(() => page.getByLabel('内容').inputValue()).toBe('雨天也有雨天的玩法')
})

walk(
  'a newcomer joins from the link, and is told when the talk is closed',
  async ({ phone, stand }) => {
    const mine = await phone(people.first)
    const link = await newTalk(mine, '周末去哪')
    // Nobody is signed in on this phone, so the link leads through login and registration first.
    const theirs = await phone(undefined, link)
    await theirs.getByRole('button', { name: '去登录' }).tap()
    await theirs.getByText('注册新账号').tap()
    await fillRegistration(theirs, stand, 'friend@example.com', '小海')
    await theirs.getByRole('checkbox').tap()
    await theirs.getByRole('button', { name: '立即注册' }).tap()
    // After registering, the newcomer has to land in the talk itself and not on some start page.
    await theirs.waitForURL('**/pages/think/coflow*')
    await write(theirs, cell(theirs, 'jipo_0_td1_2'), '我想看海')
    await mine.getByText('我想看海').waitFor()

    await mine.getByRole('button', { name: '协同', exact: true }).tap()
    await mine.getByRole('switch').tap()
    await told(mine, '协同已关闭')
    await theirs.getByText('创建者关闭了协同，现在只能看').waitFor()
    await theirs.getByRole('button', { name: '确定' }).tap()
    // The notice was confirmed, but the cell must stay shut until the author switches writing on
    // again.
    await cell(theirs, 'jipo_0_td1_3').tap()
    await told(theirs, '请打开编辑')
    // A closed talk has no link to share: the same switch comes first.
    await mine.getByRole('button', { name: '关闭', exact: true }).tap()
    await mine.getByRole('button', { name: '分享', exact: true }).tap()
    await mine.getByRole('switch').tap()
    await told(theirs, '协同已开启')
    await write(theirs, cell(theirs, 'jipo_0_td1_3'), '还要带球')
    await mine.getByText('还要带球').waitFor()
  },
)
