/*
 * Opens the built app in a browser and checks the frame around its pages: tabs, the way back,
 * reloads, panels, and what happens when the network or single requests fail. A walk gets `phone`,
 * calls it with an optional person and path, and drives the page that comes back by waiting for
 * texts the user would see. Walks about kept copies await untilKept before they cut the line,
 * while others take serviceWorker away from the page so that no kept copy is set up. Routes set by
 * a walk must be removed before the step that is meant to succeed.
 */
import { readdir } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { people, untilKept } from './stand'
import { walk } from './walk'

/**
 * More than one `.page` can stand in the document, so lookups start at the one marked as shown; a
 * button of a hidden page could match otherwise.
 */
const front = (page: Page) => page.locator('.page.shown')
/**
 * A locator is resolved anew at each use, so the same call still works after a reload or a tab
 * change has put another page in front.
 */
const tab = (page: Page, name: string) => front(page).getByRole('link', { name })

walk('a shared link opens its page, and the way back leads home', async ({ phone }) => {
  const page = await phone(undefined, '/pages/alltool/index?id=5')
  await front(page).getByText('全部工具').first().waitFor()
  // Reloading first means that nothing the app held in memory can help the button; it has to find
  // the way home by itself.
  await page.reload()
  await front(page).getByRole('button', { name: '返回' }).first().click()
  await tab(page, '首页').waitFor()
  await page.waitForURL('**/pages/index/index')
})

walk('the tabs lead to each other, and a reload stays where it was', async ({ phone }) => {
  const page = await phone()
  await tab(page, '三馆产品').click()
  await page.waitForURL('**/pages/goods/index')
  await page.reload()
  // The address is the same before and after the reload, so it proves nothing here. The tab marked
  // as current in the shown page tells that the app has drawn the right place again.
  await page.waitForFunction(
    () => document.querySelector('.page.shown [aria-current]')?.textContent === '三馆产品',
  )
  // The home page was opened before this one, but after the reload it must not be built again
  // behind it.
  expect(await page.locator('.page').count()).toBe(1)
})

walk(
  'a reload keeps the chosen tab, and opens no page that another tab leads to',
  async ({ phone }) => {
    const page = await phone(people.first, '/pages/private/index')
    const chosen = front(page).getByRole('tab', { selected: true })
    // The two taps differ in kind: the first switches within this page, the second leads to
    // another address. After the way back the first must therefore be the selected one.
    await page.getByRole('tab', { name: '专辑' }).tap()
    await page.getByRole('tab', { name: '订单' }).tap()
    await page.waitForURL('**/pages/order/index')
    await page.reload()
    await front(page).getByRole('button', { name: '返回' }).tap()
    await expect.poll(() => chosen.first().innerText()).toBe('专辑')
    // The poll ends as soon as the tab is right, so a late jump to the order page would go
    // unnoticed. Half a second gives it time to happen before the address is read.
    await page.waitForTimeout(500)
    expect(new URL(page.url()).pathname).toBe('/pages/private/index')
  },
)

walk('a reload leaves a long text where its reader was', async ({ phone }) => {
  const page = await phone(undefined, '/pages/help/detail?id=974336&cateId=0')
  await front(page).getByText('请这样使用').waitFor()
  const scroller = front(page).locator('.scroller')
  const place = () => scroller.evaluate(({ scrollTop }) => scrollTop)
  await scroller.evaluate((box) => box.scrollTo(0, 100))
  await page.reload()
  // The text may arrive after the page itself, and a box that is still short cannot be scrolled to
  // 100, so the position is polled instead of read once.
  await expect.poll(place).toBe(100)
  await page.keyboard.press('PageDown') // also before any tap
  await expect.poll(place).toBeGreaterThan(100)

  // On paper it stands as a whole.
  const length = await scroller.evaluate((box) => box.scrollHeight)
  // The height of the whole text is measured on screen first. In print the body has to reach at
  // least that height; a body still bound to the window would cut the text off.
  await page.emulateMedia({ media: 'print' })
  expect(await page.evaluate(() => document.body.offsetHeight)).toBeGreaterThanOrEqual(length)
})

walk('the app opens without a network', async ({ phone }) => {
  const page = await phone()
  await tab(page, '首页').waitFor()
  // Cutting the line before this wait is over could leave the reload with nothing to start from.
  await untilKept(page)
  await page.context().setOffline(true)
  await page.reload()
  await tab(page, '首页').waitFor()
})

walk('on a phone without any room a page opens that was never kept', async ({ phone }) => {
  const page = await phone()
  await untilKept(page)
  // The quota can be changed only through a DevTools session, which ties this walk to Chromium.
  const session = await page.context().newCDPSession(page)
  const { origin } = new URL(page.url())
  // The room shrinks to 1000 bytes after the first keeping is done, so it is the next page that
  // finds no space. Its text must appear although its parts cannot be stored.
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1000 })
  await page.goto('/pages/my/index')
  await page.getByText('立即登录').waitFor()
})

walk('a page that nobody has opened yet opens without a network, too', async ({ phone }) => {
  const page = await phone()
  // The clock is replaced before the reload so that timers set while the app starts are already
  // under the walk's control.
  await page.clock.install()
  await page.reload()
  await tab(page, '首页').waitFor()
  await untilKept(page)
  // Timers of the page that fall due within the next minute fire now, without a minute of real
  // waiting.
  await page.clock.fastForward(60_000)
  // The build output gives the expected number, so `dist` must exist and the walk must run from
  // the project's root.
  const parts = (await readdir('dist/assets')).length
  // Counts asset entries over all caches together. With 40 built files, 39 entries keep the poll
  // going, and a file held in two caches would count twice and miss the exact match as well.
  const kept = () =>
    page.evaluate(async () => {
      const names = await caches.keys()
      const lists = await Promise.all(names.map(async (name) => (await caches.open(name)).keys()))
      return lists.flat().filter(({ url }) => url.includes('/assets/')).length
    })
  // This limit is real time, which the replaced clock of the page does not shorten.
  await expect.poll(kept, { timeout: 60_000 }).toBe(parts)
  await page.context().setOffline(true)
  await page.getByRole('link', { name: '我的', exact: true }).tap()
  await page.getByText('立即登录').waitFor()
})

walk(
  'what is still on its way when the app begins to keep itself is kept too',
  async ({ phone }) => {
    // The built name has a changing part after its prefix, so it is looked up in the output
    // instead of being written here.
    const part = (await readdir('dist/assets')).find((name) =>
      /^CombinationDocument.*js$/.test(name),
    )!
    const page = await phone()
    await page.route(`**/assets/${part}`, async (route) => {
      // The request starts first and is let through half a second after a service worker has taken
      // control, so the answer arrives while keeping is under way.
      await page.waitForFunction(() => navigator.serviceWorker.controller)
      await page.waitForTimeout(500)
      await route.continue()
    })
    // Reading the body to its end makes sure the whole file has come before untilKept is asked.
    // There is no expect here: the walk passes when that wait returns.
    await page.evaluate((name) => fetch(`/assets/${name}`).then((answer) => answer.text()), part)
    await untilKept(page)
  },
)

walk('a panel that did not come for want of a network comes at the next tap', async ({ phone }) => {
  const page = await phone(people.first, '/pages/my/scoreLogs')
  const charge = page.getByRole('button', { name: /充值/ }).first()
  await charge.waitFor()
  // The block is set once the button is there, so the page itself is complete and just the panel's
  // code fails to come.
  await page.route('**/assets/ChargeDialog*', (route) => route.abort())
  await charge.tap()
  await page.getByText('网络不通，请稍后再试').waitFor()
  await page.unrouteAll()
  // The same button is tapped without a reload, so the failed attempt must not be remembered as
  // the final answer.
  await charge.tap()
  await page.getByRole('dialog').waitFor()
})

walk('what a dead line kept back comes by itself with the line', async ({ phone }) => {
  for (const [path, missing] of [
    ['my/scoreLogs', '没有更多了'],
    ['index/workspace', '星标文件'],
    ['ai/index', '雪天看书的猫'],
    ['game/index?name=hope', '开始游戏'],
  ]) {
    const page = await phone(people.first, `/pages/${path}`)
    // Seeing the text once with a working line proves that its later absence comes from the failed
    // requests.
    await page.getByText(missing!).first().waitFor()
    // Just requests of type fetch fail. Documents and scripts still pass, so the app starts and
    // can say that its data is missing.
    await page.route('**', (route) =>
      route.request().resourceType() === 'fetch' ? route.abort() : route.continue(),
    )
    await page.reload()
    await page
      .getByText(/没有加载成功|重新加载|全部应用/)
      .first()
      .waitFor()
    expect(await page.getByText(missing!).count()).toBe(0)
    // Removing the routes gives the page no sign that the line is back. Going offline and online
    // again raises the browser's events, and the routes go in between so that requests sent on the
    // online event get through.
    await page.context().setOffline(true)
    await page.unrouteAll()
    await page.context().setOffline(false)
    await page.getByText(missing!).first().waitFor()
  }
})

walk('a page that could not be fetched opens by itself with the line', async ({ phone }) => {
  const page = await phone()
  // Nothing is kept on this phone yet.
  await page.addInitScript(() => Reflect.deleteProperty(Navigator.prototype, 'serviceWorker'))
  // An init script runs on the loads that follow it, so the app sees no serviceWorker from this
  // reload on.
  await page.reload()
  await tab(page, '三馆产品').waitFor()
  await page.context().setOffline(true)
  await tab(page, '三馆产品').click()
  await page.getByText('页面没有加载成功').waitFor()
  // No tap follows: the return of the line alone has to bring the page that was asked for.
  await page.context().setOffline(false)
  await page.getByText('思考手账').waitFor()
})

walk('after an update a page that is still open offers to start anew', async ({ phone }) => {
  const page = await phone()
  // Nothing of the old build is kept on this phone.
  await page.addInitScript(() => Reflect.deleteProperty(Navigator.prototype, 'serviceWorker'))
  await page.reload()
  await tab(page, '首页').waitFor()
  // Scripts now answer 404, as old file names do once a new build has replaced them.
  await page.route('**/assets/*.js', (route) => route.fulfill({ status: 404 }))
  // Addresses ending in a slash, the root document among them, now name a different script.
  // Together with the 404 answers this looks like a new build on the server.
  await page.route(/\/$/, (route) => route.fulfill({ body: '<script src="/assets/new.js">' }))
  await tab(page, '三馆产品').click()
  await page.getByText('有新版本可用').waitFor()
  // The real files must be reachable again before the button is pressed, or the fresh start would
  // fail too.
  await page.unrouteAll()
  await page.getByRole('button', { name: '立即更新' }).click()
  await page.getByText('有新版本可用').waitFor({ state: 'detached' })
  await tab(page, '三馆产品').waitFor()
})

walk('a part of a page that a bad line kept back can be asked for again', async ({ phone }) => {
  const page = await phone(people.first)
  await page.addInitScript(() => Reflect.deleteProperty(Navigator.prototype, 'serviceWorker'))
  await page.goto('/pages/myHome/index')
  // Set after the page has opened, so its frame stands and just the part behind the tab is
  // missing.
  await page.route('**/assets/myalbums*.js', (route) => route.abort())
  await page.getByRole('tab', { name: '专辑' }).tap()
  await page.getByText('没有加载成功').waitFor()
  await page.unrouteAll()
  await page.getByRole('button', { name: '重新加载' }).tap()
  await page.getByText('想回头再看的').waitFor()
})

walk('who scans the code of the app learns what it is and opens it', async ({ phone }) => {
  const page = await phone(undefined, '/down.html')
  await page.getByText('添加到主屏幕').first().waitFor()
  await page.getByRole('link', { name: '打开 Moravel' }).click()
  await tab(page, '首页').waitFor()
})

walk('the way back closes a panel before its page, and the focus returns', async ({ phone }) => {
  const page = await phone(people.first, '/pages/myHome/index')
  // The button and the text field share one name, so the role tells them apart.
  const opener = page.getByRole('button', { name: '添加标签' })
  const field = page.getByRole('textbox', { name: '添加标签' })
  await opener.click()
  await expect.poll(() => field.evaluate((box) => box === document.activeElement)).toBe(true)
  await field.fill('工作')
  await page.touchscreen.tap(200, 30) // beside the panel: no word goes
  expect(await field.inputValue()).toBe('工作')
  // One step back takes away the panel and nothing else: the path stays, and the focus goes to the
  // button that opened it.
  await page.goBack()
  await field.waitFor({ state: 'detached' })
  expect(new URL(page.url()).pathname).toBe('/pages/myHome/index')
  expect(await opener.evaluate((button) => button === document.activeElement)).toBe(true)
})

walk(
  'the way back closes the menu before its page, also over talks and books',
  async ({ phone }) => {
    const page = await phone(people.first)
    for (const path of [
      '/pages/flow/flow?cateId=300312',
      '/pages/aichat/chat',
      '/pages/quality/notelist',
    ]) {
      // Each round loads the app anew, so no menu or history entry left open by the round before
      // can hide a failure.
      await page.goto(path)
      await page.getByRole('button', { name: '菜单', exact: true }).tap()
      await page.getByText('我的流水线').first().waitFor()
      await page.goBack()
      await page.getByRole('button', { name: '菜单', exact: true }).waitFor()
      expect(page.url()).toContain(path)
    }
  },
)

walk('a question that a reload closed is asked again with what was typed', async ({ phone }) => {
  const page = await phone(people.first, '/pages/myAssemblyLine/index')
  const field = page.getByPlaceholder('请输入定理名称')
  // The reload closes the question and it does not reopen by itself, so each check has to ask
  // again before reading the field.
  const ask = () => page.getByRole('button', { name: '创建定理' }).tap()
  await ask()
  await field.fill('写了一半')
  await page.reload()
  await ask()
  await expect.poll(() => field.inputValue()).toBe('写了一半')
  // A reload keeps the draft, but cancelling is a decision and must clear it.
  await page.getByRole('button', { name: '取消' }).tap()
  await ask()
  await expect.poll(() => field.inputValue()).toBe('')
})

walk('a name that nobody could store stays in its question', async ({ phone }) => {
  const page = await phone(people.first, '/pages/myAssemblyLine/index')
  await page.getByRole('button', { name: '+ 创建定理' }).tap()
  const field = page.getByRole('dialog').getByRole('textbox')
  await field.fill('三步把难事说清')
  // The line goes after the question is open and filled, so storing the name is the one step that
  // fails.
  await page.context().setOffline(true)
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('网络不通，请稍后再试').waitFor()
  expect(await field.inputValue()).toBe('三步把难事说清')
  await page.context().setOffline(false)
  // The name is not typed again; the same question, still open, is simply confirmed once more.
  await page.getByRole('button', { name: '确定' }).tap()
  await page.waitForURL('**/pages/think/tuopu*')
})

walk('without a network a question to the AI and the way to WeChat say so', async ({ phone }) => {
  const page = await phone(people.first, '/pages/my/index')
  await page.getByText('绑定微信').waitFor()
  await untilKept(page)
  await page.goto('/pages/aichat/chat')
  const field = page.getByRole('textbox', { name: '问题' })
  await field.fill('地铁里问一句')
  // Another page has been opened since the first wait, so keeping is awaited again before the line
  // is cut.
  await untilKept(page)
  await page.context().setOffline(true)
  await page.reload()
  // Nothing is typed after the reload: the draft must have survived it, and the failed sending
  // must leave it in the field.
  await page.getByRole('button', { name: '发送' }).tap()
  await page.getByText('网络不通，请稍后再试').waitFor()
  expect(await field.inputValue()).toBe('地铁里问一句')
  await page.goto('/pages/my/index')
  await page.getByText('绑定微信').tap()
  await page.getByText('网络不通，请稍后再试').waitFor()
})
