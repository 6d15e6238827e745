/*
 * These walks use the home page and its menu as a person would: before and after a login, keeping
 * tools, rearranging entries, opening them one by one and being told of a message. The helpers
 * keep menu and tiles apart, since a name can occur in both. What was changed on screen is looked
 * at again after a reload, and for stored tools and menus records also asks the server with the
 * page's own session.
 */
import { expect } from 'vitest'
import type { Locator, Page } from 'playwright-core'
import { signIn } from './parts/accounts'
import { callServer, people, sessionOf, type Stand } from './stand'
import { walk } from './walk'

/**
 * Locators are looked up again at each use, so what these helpers return stays usable after a
 * reload.
 */
const menu = (page: Page) => page.getByRole('navigation', { name: '导航' })
const home = (page: Page) => page.locator('[data-page="pages/index/index"] .right')
/** What the menu shows below one of its entries. */
const titles = (page: Page, name: string) =>
  menu(page)
    .locator('li', { has: page.locator('> .item', { hasText: name }) })
    .locator('.children .text')
    .allTextContents()

async function records(page: Page, stand: Stand, type: string) {
  const { token = '' } = await sessionOf(page)
  const answer = await callServer<{ result: { content: { data: unknown[] } }[] }>(
    stand.url,
    '/kestweb/json/list',
    { token, type },
  )
  // An answer without data or result counts as no records, so the caller's expectation fails
  // instead of a property read.
  return answer.data?.result ?? []
}

walk('a newcomer finds something to begin with, and begins after the login', async ({ phone }) => {
  const page = await phone()
  await menu(page).getByText('我的流水线').waitFor()
  await menu(page).getByText('最近思考').waitFor()
  // The space after the name matters: it leaves out the button 心事流水的菜单, which begins alike.
  await home(page)
    .getByRole('button', { name: /^心事流水 / })
    .click()
  await page.getByText('请先登录').waitFor()
  await page.getByText('去登录').click()
  await signIn(page, people.second)
  // The login has to lead on to the tool that was chosen before it, not back to the home page.
  await page.waitForURL('**/pages/modeIndex/index?modeId=107005*')
})

walk('a topic that was typed before the login is still there after it', async ({ phone }) => {
  const page = await phone(undefined, '/pages/modeIndex/index?modeId=300112&cateId=122322')
  const topic = page.getByRole('textbox', { name: '思考主题' })
  // & and % have a meaning of their own in a URL, so a topic carried through one without escaping
  // would come back cut or broken.
  await topic.fill('为什么 & 50% 总是迟到')
  await topic.press('Enter')
  await page.getByText('去登录').click()
  await signIn(page, people.second)
  await page.getByText('五问到底').first().waitFor()
  await expect.poll(() => topic.inputValue()).toBe('为什么 & 50% 总是迟到')
})

walk("yesterday's document is one tap away, for its author", async ({ phone, stand }) => {
  const page = await phone(people.first)
  await menu(page)
    .getByRole('button', { name: /周末搬家怎么安排/ })
    .tap()
  await page.waitForURL('**/pages/think/**')
  await page.goBack()
  await menu(page).getByRole('button', { name: '最近思考' }).tap()
  await page.reload()
  // Shows that the menu is drawn again. Without this wait the empty list below could come from a
  // menu still loading.
  await menu(page).getByText('我的家').waitFor()
  expect(await titles(page, '最近思考')).toEqual([]) // folded up, it stays so
  await menu(page).getByRole('button', { name: '最近思考' }).tap()
  await menu(page).getByText('周末搬家怎么安排').waitFor()

  // Somebody else has the phone, and its owner ended the login.
  const { token = '' } = await sessionOf(page)
  // Ends the session at the server only. The page is not told and finds out with the reload.
  await callServer(stand.url, '/kestweb/user/loginout', { token })
  await page.reload()
  await menu(page).getByText('最近思考').waitFor()
  // An empty page would pass this at once, hence the wait for the menu entry before it.
  await menu(page).getByText('周末搬家怎么安排').waitFor({ state: 'detached' })
})

walk('a tool is kept among the own tools, once', async ({ phone, stand }) => {
  const page = await phone(people.second)
  await home(page).getByRole('button', { name: '心事流水的菜单' }).click()
  await page.getByRole('menuitem', { name: '添加到常用工具' }).click()
  await home(page).locator('li', { hasText: '心事流水' }).locator('.star').waitFor()
  await page.reload()
  await home(page).locator('li', { hasText: '心事流水' }).locator('.star').waitFor()
  await menu(page).getByRole('button', { name: '常用工具' }).click()
  await expect.poll(() => titles(page, '常用工具')).toEqual(['心事流水'])
  const stored = await records(page, stand, 'myTools')
  // Exactly one record holding exactly one tool. Further fields of the tool are ignored.
  expect(stored.map(({ content }) => content.data)).toMatchObject([[{ modeId: '107005' }]])
})

walk('the own menu stays as it was arranged, and nobody else sees it', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await menu(page).getByRole('button', { name: '常用工具' }).click()
  await menu(page).getByRole('button', { name: '添加' }).click()
  for (const name of ['五问到底', '心事流水'])
    await page.getByRole('button', { name, exact: true }).click()
  const own = page.locator('.tools .own')
  // The tools were picked as 五问到底, 心事流水. Dropping the second near the left edge of the first puts
  // it in front, which reverses the order.
  await own.filter({ hasText: '心事流水' }).dragTo(own.first(), { targetPosition: { x: 4, y: 10 } })
  await expect.poll(() => own.allTextContents()).toEqual(['心事流水 ', '五问到底 '])
  await page.getByText('确定', { exact: true }).click()
  await expect.poll(() => titles(page, '常用工具')).toEqual(['心事流水', '五问到底'])

  await menu(page).getByRole('button', { name: '我的消息' }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: '移除' }).click()
  await page.getByText('移除成功').waitFor()

  await page.reload()
  await expect.poll(() => titles(page, '常用工具')).toEqual(['心事流水', '五问到底'])
  await menu(page).getByRole('button', { name: '常用文件' }).click()
  await expect.poll(() => titles(page, '常用文件')).toContain('周末搬家怎么安排')
  expect(await menu(page).getByText('我的消息').count()).toBe(0)
  // Counts the stored records, not what is in them: a second one of this type would fail here.
  expect(await records(page, stand, 'myFluent')).toHaveLength(1)

  await page.goto('/pages/my/index')
  await page.getByText('退出登录').click()
  await page.getByText('确定', { exact: true }).click()
  await page.getByText('立即登录').waitFor()
  await page.goto('/pages/login/login')
  await signIn(page, people.admin)
  await page.waitForURL('**/pages/index/index')
  // The entry removed by the first person is still there for this one. Its wait also makes sure
  // that the count of zero below is taken from a drawn menu.
  await menu(page).getByText('我的消息').waitFor()
  expect(
    await menu(page)
      .getByText(/周末搬家|五问到底/)
      .count(),
  ).toBe(0)
})

/** Taps one entry after the other, sees that each leads somewhere, and comes back to the home page. */
async function tryAll(page: Page, entries: Locator, leaves: boolean) {
  const failures = /链接无效|页面出错了|没有加载|请先登录/
  const shown = page.locator('.page.shown')
  const count = await entries.count()
  // With a selector that matches nothing the loop would run zero times and the walk would pass.
  expect(count).toBeGreaterThan(20)
  for (let place = 0; place < count; place += 1) {
    const name = await entries.nth(place).innerText()
    await entries.nth(place).click()
    // This entry opens something to be closed on the spot, so there is no page to check or to come
    // back from.
    if (name.includes('充值')) {
      await page.getByRole('button', { name: '关闭' }).click()
      continue
    }
    // Without this wait the checks could read the home page before the new one is shown. Menu
    // entries pass false, as they need not leave it.
    if (leaves) await page.locator('.page.shown:not([data-page="pages/index/index"])').waitFor()
    await expect.poll(() => shown.locator('[role="status"]').count()).toBe(0)
    expect(await page.locator('body').innerText(), name).not.toMatch(failures)
    if ((await shown.getAttribute('data-page')) === 'pages/index/index') continue
    const tab = shown.getByRole('link', { name: '首页', exact: true })
    if (await tab.count()) await tab.click()
    else await page.goBack()
    // The next entry is found by its place on the home page, so that page must be back first.
    await page.locator('.page.shown[data-page="pages/index/index"]').waitFor()
  }
}

// One walk visits more than twenty pages in turn, so it gets two minutes.
walk('every tile that a newcomer sees leads somewhere', { timeout: 120_000 }, async ({ phone }) => {
  const page = await phone(people.first)
  const tiles = home(page).locator('.tile')
  await tiles.first().waitFor()
  await tryAll(page, tiles, true)
})

walk('every entry of the menu leads somewhere', async ({ phone }) => {
  const page = await phone(people.first)
  await home(page).locator('.tile').first().waitFor()
  for (const series of ['思考工具', '帮助']) {
    await menu(page).getByRole('button', { name: series }).click()
  }
  const categories = menu(page).locator('.item[aria-expanded="false"]')
  // A clicked entry becomes expanded and drops out of the match, so first moves on to the next.
  // With three closed ones the count goes 3, 2, 1, 0, and closed ones that appear meanwhile are
  // opened too.
  while (await categories.count()) await categories.first().click()
  await tryAll(page, menu(page).locator('.item:not([aria-expanded]):not(.more)'), false)
})

walk('somebody wrote: the next start says so once nobody types', async ({ phone, stand }) => {
  const writer = await phone(people.second)
  const page = await phone(people.first)
  const { uid = '' } = await sessionOf(page)
  const { token = '' } = await sessionOf(writer)
  // uid is the receiver's, token the writer's.
  const notice = { uid, token, content: '在吗' }
  await callServer(stand.url, '/kestweb/userIm/sendmessage', notice)
  let answer = () => {}
  // The promise runs its function at once, so answer is already the real resolver when it is
  // called below.
  const isTyping = new Promise<void>((done) => (answer = done))
  // Holds the list back until answer is called. It has to be in place before the reload that asks
  // for it.
  await page.route('**/userIm/list*', (route) => isTyping.then(() => route.continue()))
  await page.reload()
  await page.getByRole('button', { name: '搜索' }).first().tap()
  const field = page.getByRole('searchbox')
  await field.tap()
  // Start listening before the request is let go, or the response could pass unnoticed.
  const answered = page.waitForResponse('**/userIm/list*')
  answer()
  await answered
  // Five characters at 100 ms each keep the typing going for about half a second after the list
  // arrived, long enough for a notice to break in.
  await field.pressSequentially('外婆做的面', { delay: 100 }) // nothing takes the words away
  await expect.poll(() => field.inputValue()).toBe('外婆做的面')
  await field.blur()
  await page.goBack()
  await page.getByText('你有新消息').waitFor()
  await page.getByText('确定', { exact: true }).click()
  await page.waitForURL('**/pages/message/index')
})
