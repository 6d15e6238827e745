/*
 * Follows people from the home page and the catalogue of tools into documents, and checks lists,
 * search, clearing and the display of articles. The small locators at the top confine lookups to
 * the page in front, and newestRecord reads from the server what a tap has just created. It must
 * be called after the address of the document page has been reached, or it could return an older
 * record.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * The app can keep several pages in the DOM; without this scope a button of a page underneath
 * could match as well.
 */
const front = (page: Page) => page.locator('.page.shown')
/**
 * A plain string matches part of a name, so callers pass a pattern with ^ where the beginning has
 * to fit.
 */
const button = (page: Page, name: string | RegExp) => front(page).getByRole('button', { name })
const heading = (page: Page, name: string) =>
  front(page).getByRole('heading', { name, exact: true }).first()

interface Stored {
  id: number
  title: string
  audio: string
  isDraft: boolean
}

/** The newest record of whoever is signed in on this phone, as the back end keeps it. */
async function newestRecord(page: Page, url: string) {
  const { token = '', uid = '' } = await sessionOf(page)
  // Newest first with a page of one leaves just the record wanted. For somebody without records
  // the result is undefined despite the mark on the return, and the caller's check fails.
  const query = { token, uid, orderBy: 'newer', descript: '更新', page: 1, pageSize: 1 }
  const list = await callServer<{ result: Stored[] }>(url, '/10001/cms/news/list/v2', query)
  return list.data.result[0]!
}

walk('from the home page to a new document, which is listed at home', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await button(page, /^心事流水/)
    .first()
    .click()
  await heading(page, '心事流水').waitFor()
  await button(page, '流水说').click()
  await page.waitForURL('**/pages/think/project?**')
  // The second and third numbers in audio match the mode and category ids that addresses carry:
  // 106532 is also the cateId opened in the next walk.
  expect(await newestRecord(page, stand.url)).toMatchObject({
    title: '新的心事流水',
    audio: 'project,107005,106532,0',
  })

  await page.goBack()
  // Waiting for the list's heading lets the first step back finish before the second one begins.
  await heading(page, '心事流水').waitFor()
  await page.goBack()
  await front(page).getByRole('link', { name: '我的家' }).click()
  const card = front(page).getByRole('listitem').filter({ hasText: '新的心事流水' }).first()
  await card.getByText('刚刚').waitFor()
  await card.getByText('心事流水', { exact: true }).waitFor()
})

walk('a plan of the day is named after it', async ({ phone, stand }) => {
  const page = await phone(people.first, '/pages/modeIndex/index?modeId=107006&cateId=106532')
  await button(page, '流水说').click()
  await page.waitForURL('**/pages/think/project?**')
  const record = await newestRecord(page, stand.url)
  // Just the shape of the date is checked, as in "25-01-31 日程安排", so the walk doesn't depend on
  // the day it runs or on midnight passing.
  expect(record.title).toMatch(/^\d\d-\d\d-\d\d 日程安排$/)
})

walk('with a topic at hand, a tap on a tool starts the document', async ({ phone, stand }) => {
  // The %3F in the address must arrive decoded, for the title expected below ends in a question
  // mark.
  const page = await phone(people.first, '/pages/alltool/index?zhuti=要不要换工作%3F')
  await button(page, /利弊称重/).click()
  await page.waitForURL('**/pages/think/project?**')
  const expected = { title: '要不要换工作?', audio: 'project,300121,122322,0', isDraft: true }
  expect(await newestRecord(page, stand.url)).toMatchObject(expected)
})

walk('clearing the records of one way of thinking leaves all others', async ({ phone }) => {
  const page = await phone(people.second)
  const records = (modeId: number) => `/pages/modeRecords/index?id=${modeId}&cateId=122322`
  const cards = front(page).getByRole('listitem')
  // Both ways of thinking lie in category 122322, so clearing by category instead of by way would
  // show. Each gets two records.
  for (const modeId of [300111, 300112]) {
    for (const count of [1, 2]) {
      await page.goto(records(modeId))
      await button(page, '开始思考').click()
      await page.waitForURL('**/pages/think/**')
      await page.goBack()
      // For count 2 this waits for nth(1), the second card, which proves that the new record
      // joined the first instead of replacing it.
      await cards.nth(count - 1).waitFor()
    }
  }
  // The loop ended on the records of 300112, so these are the ones cleared.
  await button(page, '一键清空').click()
  for (const title of ['提示', '请再次确认']) {
    await page.getByRole('dialog', { name: title }).getByRole('button', { name: '确定' }).click()
  }
  await front(page).getByText('暂无流水').waitFor()
  await page.goto(records(300111))
  // A second card can exist only if both records of 300111 are still there.
  await cards.nth(1).waitFor()
})

walk('a guest is asked to sign in, and the topic stays', async ({ phone }) => {
  const page = await phone(undefined, '/pages/modeIndex/index?modeId=300122&cateId=122322')
  await front(page).getByPlaceholder('输入思考主题').fill('要不要搬家')
  await button(page, '流水说').click()
  await page.getByText('请先登录').waitFor()
  await page.getByRole('button', { name: '取消' }).click()
  const topic = front(page).getByPlaceholder('输入思考主题')
  expect(await topic.inputValue()).toBe('要不要搬家')
  await page.reload()
  await expect.poll(() => topic.inputValue()).toBe('要不要搬家')
})

walk('all tools are browsed by group and found by name', async ({ phone }) => {
  const page = await phone(undefined, '/pages/alltool/index')
  await button(page, '家庭生活').click()
  await button(page, /^旅行计划/).waitFor()
  // count doesn't wait, so it is read after a tool of the chosen group has appeared.
  expect(await button(page, /^九步梳理/).count()).toBe(0)
  await button(page, /^孩子/).click()

  await front(page).getByLabel('搜索工具').fill('会议')
  const found = front(page).getByRole('search').getByRole('listitem')
  // An item's text runs the tool's name together with a label: the second is 会议纪要, as its heading
  // shows below, followed by 工作协作. Order and number of the hits matter too.
  expect((await found.allTextContents()).map((text) => text.trim())).toEqual([
    '家庭会议素养工具',
    '会议纪要工作协作',
  ])
  await found.nth(1).getByRole('button').click()
  await heading(page, '会议纪要').waitFor()
  await button(page, '教学').click()
  await front(page).getByText('阅读：').waitFor()
})

walk('every tool of the catalogue opens its page', { timeout: 120_000 }, async ({ phone }) => {
  // The title is the second field of a line split at commas. Lines without a comma, blank ones
  // included, give undefined and drop out. The path is relative to the working directory.
  const titles = ['31-tools', '6-tools']
    .flatMap((file) => readFileSync(`server/content/pages/${file}.txt`, 'utf8').split('\n'))
    .map((line) => line.split(',')[1])
    .filter((title) => title !== undefined)
  // If the format of the lists changed, titles could be empty and the loop below would pass
  // without opening a single tool.
  expect(titles.length).toBeGreaterThan(24)
  const page = await phone(people.first, '/pages/alltool/index')
  /** What pages show that bear another name than their tool. */
  const shown: Record<string, string> = {
    AI对话: '你希望AI扮演的角色 (选填):',
    数字人: 'AIGC数字人',
    能量大富翁: '今日能大',
  }
  for (const title of titles) {
    await front(page).locator('.title').getByText(title, { exact: true }).first().click()
    // Words by which people look for it may stand before its name.
    const name = title.split('：').at(-1)!
    const tab = front(page).getByRole('tab', { name: title, exact: true })
    const begun = front(page).getByText(shown[title] ?? `新的${name}`, { exact: true })
    // A tool may open with a heading, as a tab or as a new document, so whichever of the four
    // shows first will do.
    await heading(page, title).or(heading(page, name)).or(tab).or(begun).first().waitFor()
    await button(page, '返回').first().click()
    // The next title is tapped in the catalogue, which has to be back in front by then.
    await heading(page, '想清问题').waitFor()
  }
})

walk('an article of somebody else runs nothing, and its text grows', async ({ phone, stand }) => {
  const page = await phone(people.first)
  const { token = '' } = await sessionOf(page)
  // Each piece of script in the article would set a different number, 1, 2 or 3, so a failure
  // tells which of them ran.
  const attack = 'onerror="window.caught = 1"'
  const made = await callServer<Stored>(stand.url, '/10001/cms/news/put', {
    token,
    title: '来路不明',
    categoryId: 102512,
    isDraft: 'false',
    content: `<p style="font-size: 9px">正文</p>&lt;img src=x ${attack}&gt;<img src="y" ${attack}><script>window.caught = 2</script><a href="javascript:window.caught = 3">点我</a>`,
  })
  await page.goto(`/pages/help/detail?id=${made.data.id}&cateId=0`)
  const text = front(page).getByText('正文')
  const size = () => text.evaluate((element) => getComputedStyle(element).fontSize)
  await text.waitFor()
  await front(page).getByText('点我').click()
  // The article asks for 9px, but the reader's own size has to win.
  expect(await size()).toBe('16px')

  const larger = button(page, '放大字体')
  // The button becomes disabled at the largest size, which ends the loop.
  while (await larger.isEnabled()) await larger.click()
  expect(await size()).toBe('40px')
  expect(await page.evaluate(() => (window as { caught?: number }).caught)).toBeUndefined()
  // One image is written as a tag and one with escaped brackets; both must end up as elements,
  // stripped of their handlers.
  expect(await front(page).locator('article img').count()).toBe(2)
})
