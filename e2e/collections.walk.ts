/*
 * Walks through the pages that gather documents (albums, the list of one's documents, the
 * workspace, the month's rating, the writings) and judges them by what they show. `phone` gives a
 * page for a person, `newDocument` leaves that page on a fresh document, and the title given there
 * is what finds it again in a list. Steps wait for a text or an address before the next step
 * builds on it, because the helpers that read lists and counts answer at once with whatever is
 * there.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { documentId, newDocument } from './parts/documents'
import { callServer, logIn, people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * `hasText` matches a part of the text, so a title must not be contained in that of another
 * record, or a tap on the result fails for being ambiguous.
 */
const record = (page: Page, title: string) => page.locator('.record', { hasText: title })
/**
 * Doesn't wait for records: on a list that is still loading it gives an empty array. Callers poll
 * it or wait for a record first.
 */
const titles = (page: Page) => page.locator('.record .title').allTextContents()
const confirm = (page: Page) => page.getByRole('button', { name: '确定' }).tap()
const narrow = (page: Page) => page.setViewportSize({ width: 360, height: 740 })

walk('an album is made under its label, takes in a document, and opens it', async ({ phone }) => {
  const page = await phone(people.second, '/pages/myHome/index')
  await narrow(page)
  await page.getByRole('tab', { name: '专辑' }).tap()
  await page.getByText('还没有专辑').waitFor()
  await page.getByRole('button', { name: '添加标签' }).tap()
  await page.getByRole('textbox', { name: '添加标签' }).fill('旅行')
  await confirm(page)
  await page.getByRole('tab', { name: '旅行' }).tap()
  await page.getByRole('button', { name: '新专辑' }).tap()
  await page.getByRole('textbox', { name: '名称' }).fill('一路向西')
  await confirm(page)
  await page.waitForURL('**/pages/think/album*')
  await page.getByText('事项1').waitFor()
  await page.goBack()
  // Polled, as the list may still be loading after going back.
  await expect.poll(() => titles(page)).toEqual(['一路向西'])

  await newDocument(page, 300111, '带什么书')
  // Taken while the address is still that of the document; the last step looks for it in the
  // address that the album opens.
  const id = documentId(page)
  await page.getByRole('button', { name: '添加到专辑' }).click()
  const wheels = page.getByRole('dialog')
  await wheels.getByText('分层3', { exact: true }).click()
  await wheels.getByRole('button', { name: '确定' }).click()
  await page.getByText('已添加至专辑').waitFor()

  await page.goto('/pages/private/index')
  await page.getByRole('tab', { name: '专辑' }).tap()
  await page.getByRole('tab', { name: '旅行' }).tap()
  await record(page, '一路向西').locator('.open').tap()
  // Counted from zero, so this is the third line, the one that 分层3 was chosen for.
  const line = page.locator('.cells > .cell-line').nth(2)
  await line.getByText('带什么书').waitFor()
  await line.getByLabel('打开关联的思考').click()
  await page.waitForURL(`**/pages/think/project*id=${id}*`)
})

walk('only sheets in which nobody wrote are swept away', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '写了一格')
  // The selector matches a part of the key, so `_0_td1_10` would fit as well; `first` settles on
  // one cell.
  await page.locator('[data-k*="_0_td1_1"]').first().tap()
  await page.keyboard.type('别丢下我')
  await page.getByRole('button', { name: '完成' }).tap()
  await newDocument(page, 300111, '开了头没写')
  await newDocument(page, 300203, '整份没写')
  await page.goto('/pages/myAllThinks/index')
  await narrow(page)
  await record(page, '整份没写').waitFor()
  // The wait above is needed here: read too early, the list would be short and the comparison
  // below would mean nothing.
  const before = await titles(page)
  await page.getByRole('button', { name: '删除空表' }).tap()
  await confirm(page)
  await page.getByText('已删除').waitFor({ timeout: 30_000 })
  const gone = ['开了头没写', '整份没写']
  // Built from the list as it was: a list of 整份没写, 开了头没写, 写了一格 must become just 写了一格, and other
  // records must keep their places.
  expect(await titles(page)).toEqual(before.filter((title) => !gone.includes(title)))
  await page.reload()
  await record(page, '写了一格').locator('.open').tap()
  await page.getByText('别丢下我').waitFor()
  const { token } = await logIn(stand.url, people.first)
  const bin = await callServer(stand.url, '/10001/cms/news/list/v2', { token, categoryId: 123172 })
  expect(bin.code).toBe(700)
})

walk(
  'the workspace joins a company and opens what another one keeps at hand',
  async ({ phone }) => {
    const page = await phone(people.first, '/pages/index/workspace')
    await narrow(page)
    await page.getByRole('tab', { name: '一起想' }).tap()
    await page.getByRole('button', { name: '加入公司' }).tap()
    await confirm(page)
    await page.getByText('公司邀请码为空').waitFor()
    await page.getByRole('button', { name: '取消' }).tap() // the question has stayed
    // Read before the switch, since the check below needs the old group to compare with.
    const before = await sessionOf(page)
    await page.getByRole('button', { name: /新店几点开门/ }).tap()
    await page.getByText('已切换到 巷口面包房 公司').waitFor()
    await page.getByText('先试两周').waitFor()
    expect((await sessionOf(page)).groupId).not.toBe(before.groupId)

    // What was thrown away isn't at hand any more, whichever list it was deleted from.
    await page.goto('/pages/myAllThinks/index')
    await page.getByRole('button', { name: '新店几点开门的菜单' }).click()
    await page.getByText('删除', { exact: true }).click()
    await confirm(page)
    await page.getByText('已删除').waitFor()
    await page.goto('/pages/index/workspace')
    // Another entry has to be there first; on a list not yet loaded, the count of zero below would
    // pass without proving anything.
    await page.getByRole('button', { name: /读书会下半年选书/ }).waitFor()
    expect(await page.getByRole('button', { name: /新店几点开门/ }).count()).toBe(0)
  },
)

walk('two thoughts rated on one day make a point of the month', async ({ phone }) => {
  const page = await phone(people.second)
  // Each set of stars sums to 12 over three rows, a mean of 4, and so the two together give the
  // 4.0 expected below.
  for (const [title, stars] of [
    ['早上', [3, 4, 5]],
    ['晚上', [5, 4, 3]],
  ] as const) {
    await newDocument(page, 300203, title)
    await page.getByRole('button', { name: '步骤' }).click()
    await page.getByRole('button', { name: '评分' }).click()
    for (const [row, star] of stars.entries())
      await page.getByRole('dialog').locator('.rate').nth(row).getByLabel(String(star)).click()
    await page.getByRole('button', { name: '确认' }).click()
    // The next round leaves this page for a new document, so the rating has to be through by now.
    await page.getByText('已评分').waitFor()
  }
  await page.goto('/pages/myHome/index')
  await narrow(page)
  await page.getByRole('button', { name: '自我觉察评分' }).tap()
  await page.getByText('恭喜您本月自我满意度评分为 4.0').waitFor()
  await page.locator('canvas').waitFor()
})

walk('a writing begins at home, and the square leads there', async ({ phone }) => {
  const page = await phone(people.first, '/pages/square/energy')
  await narrow(page)
  await page.getByRole('button', { name: '写作品' }).tap()
  await page.getByRole('button', { name: '新建创作' }).tap()
  await page.getByRole('textbox', { name: '名称' }).fill('巷口的灯')
  await confirm(page)
  await page.waitForURL('**/pages/think/sanliang*')
  const title = page.locator('.page.shown').getByRole('textbox', { name: '标题', exact: true })
  // The address changes before the title is necessarily filled in, and `inputValue` reads only
  // once, hence the poll.
  await expect.poll(() => title.inputValue()).toBe('巷口的灯')
  await page.getByRole('button', { name: '收起' }).tap() // what it is good for, told once
  await page.locator('.page.shown').getByRole('button', { name: '分享' }).tap()
  await page.getByRole('switch').tap()
  await page.getByText('表格已设为公开').waitFor()
  await page.goto('/pages/myHome/index?curIndex=4')
  await record(page, '巷口的灯').getByText('刚刚').waitFor()
})
