/*
 * Browser tests that follow a tool through its whole use, often with several people on phones of
 * their own: questionnaires, day records, drawn texts, pictures of a birthday, published lines and
 * the search. Small helpers narrow a lookup to the page in front or to the last dialog, so that
 * what lies behind doesn't answer. Mostly the tests act through the screen. They call the server
 * with somebody's token to buy goods, to store a record, or to try what a stranger may read.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { callAs, signIn } from './parts/accounts'
import { playOf, stored } from './parts/plays'
import { callServer, logIn, people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * Pages left behind may still be in the document with buttons of the same name, and a locator that
 * matches two elements fails on a click.
 */
const front = (page: Page) => page.locator('.page.shown')
const button = (page: Page, name: string | RegExp) => front(page).getByRole('button', { name })
const dialog = (page: Page) => page.getByRole('dialog').last()
const copied = async (page: Page) => {
  // Only path and query are returned, so that another phone can open the link on the server of
  // this test whatever host it names. A clipboard without a full address makes this throw.
  const link = new URL(await page.evaluate(() => navigator.clipboard.readText()))
  return link.pathname + link.search
}

walk(
  'a questionnaire from its template to the first answer, a pause and a new start',
  async ({ phone, stand }) => {
    const owner = await phone(people.first, '/pages/viewer/index')
    await button(owner, '新建').click()
    await button(owner, '选择模板').click()
    await dialog(owner).getByRole('button', { name: '约个时间' }).click()
    // What isn't published yet outlives a reload.
    await owner.getByPlaceholder('请输入问卷标题').fill('外婆生日哪天聚')
    await owner.reload()
    await expect
      .poll(() => owner.getByPlaceholder('请输入问卷标题').inputValue())
      .toBe('外婆生日哪天聚')
    // The undo has to bring everything back: the card is looked up by the title typed before.
    await button(owner, '清空重置').click()
    await button(owner, '撤销刚才的删除').click()
    await button(owner, '发布问卷').click()
    // A locator searches anew at each use, so this one still fits after the owner has left the
    // list and come back to it.
    const card = front(owner).getByRole('listitem').filter({ hasText: '外婆生日哪天聚' })
    await card.getByRole('button', { name: '数据' }).click()
    await owner.waitForURL('**/dashboard?id=*')
    const id = new URL(owner.url()).searchParams.get('id')!
    await owner.getByText('还没有人回答。').waitFor()

    // With no person given, the phone is a guest's, without a login.
    const guest = await phone(undefined, `/pages/viewer/fillin?id=${id}`)
    // Sent empty on purpose: the question that needs an answer has to stop it.
    await button(guest, '提交问卷').click()
    await guest.getByText('请填写：哪些时间你能来？').waitFor()
    await guest.getByLabel('周日上午').check()
    await guest.getByLabel('你的名字').fill('小舅')
    await guest.reload()
    await expect.poll(() => guest.getByLabel('周日上午').isChecked()).toBe(true)
    await button(guest, '提交问卷').click()
    await guest.getByText('问卷已提交').waitFor()

    // This guest opens the form before the pause and sends it afterwards, so the refusal has to
    // come from the sending and not from the opening.
    const late = await phone(undefined, `/pages/viewer/fillin?id=${id}`)
    await late.getByLabel('你的名字').fill('表姐')
    await late.getByLabel('周五晚上').check()

    await owner.reload()
    // One vote is the whole: what the late guest has ticked but not sent doesn't count.
    await owner.getByText('1票 (100%)').waitFor()
    await owner.getByRole('switch', { name: '接收数据' }).click()
    await owner.getByText('已暂停', { exact: true }).waitFor()
    await button(late, '提交问卷').click()
    await late.getByText('问卷已暂停收集').waitFor()
    await dialog(late).getByRole('button').click()
    // Who opens it now is told at once, and finds what was filled in.
    await late.reload()
    await late.getByText('这份问卷已暂停收集').waitFor()
    expect(await late.getByLabel('你的名字').inputValue()).toBe('表姐')

    await owner.goBack()
    await card.getByText('已暂停').waitFor()
    await card.getByRole('button', { name: '更多' }).click()
    await owner.getByText('编辑问卷').click()
    // Publishing again ends the pause. The late guest's answers have outlasted two reloads by now
    // and are sent without being typed again.
    await button(owner, '发布问卷').click()
    await card.getByText('收集中').waitFor()
    await late.reload()
    await button(late, '提交问卷').click()
    await late.getByText('问卷已提交').waitFor()

    // Nobody else reads the answers.
    const { token } = await logIn(stand.url, people.second)
    const body = new URLSearchParams({ id, subMain: 'kestweb', token })
    const stranger = await fetch(`${stand.url}/getYuYueLists`, { method: 'POST', body })
    // The id is right and the token comes from a proper login, so what is refused is this person's
    // reading of somebody else's answers.
    expect(await stranger.json()).toMatchObject({ message: { code: 10000 } })

    // From far down the charts, the list begins with the newest sheet.
    await owner.goto('/pages/viewer/index')
    const busy = front(owner).getByRole('listitem').filter({ hasText: '周末晨读会' })
    await busy.getByRole('button', { name: '数据' }).click()
    await button(owner, '查看详情').last().scrollIntoViewIfNeeded()
    await front(owner).getByRole('tab', { name: '详细列表' }).click()
    const newest = button(owner, '删除').first()
    // If the list took over the scroll position of the charts, its first button would lie above
    // the visible part, with a small or negative distance from the top.
    await expect.poll(async () => (await newest.boundingBox())!.y).toBeGreaterThan(80)
  },
)

walk('a person, a past day, and what many days say together', async ({ phone }) => {
  const page = await phone(people.first, '/pages/largedata/index')
  // The check on the first cell below counts on this height of 640.
  await page.setViewportSize({ width: 360, height: 640 })
  await button(page, '创建人群数据').click()
  await page.getByLabel('1.姓名').fill('外公')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await button(page, /^外公/).first().click()
  const cell = page.locator('[data-k]').first()
  await cell.waitFor()
  await button(page, /有记录/).waitFor()

  // A tapped day asks first, and then shows its first cell without scrolling.
  const other = button(page, /^\d{4}-\d\d-\d\d$/).first()
  // The date is read before the click, because the dialog has to name this very day.
  const wanted = (await other.getAttribute('aria-label'))!
  await other.click()
  await dialog(page).getByText(`${wanted}没有外公的记录`).waitFor()
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await page.getByText('创建成功').waitFor()
  // The top 40 pixels of the cell must lie within the window: at 599 it passes, at 600 no longer.
  // While the cell has no box, 999 takes its place and the poll goes on.
  await expect.poll(async () => ((await cell.boundingBox())?.y ?? 999) + 40).toBeLessThan(640)

  // Without a sex, too, a person comes back from the bin with all days.
  await page.goBack()
  await page.getByLabel('外公的菜单').click()
  await page.getByText('删除', { exact: true }).click()
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await page.getByText('已删除').waitFor()
  await page.goto('/pages/cycle/index')
  await page.getByLabel('外公的菜单').click()
  await page.getByText('恢复', { exact: true }).click()
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await page.getByText('已恢复').waitFor()
  await page.goto('/pages/largedata/index')
  await button(page, /^外公/).first().click()
  // Two days have a record: the one that was there when the person was first opened, and the one
  // made by tapping a past day.
  await expect
    .poll(() =>
      front(page)
        .getByRole('button', { name: /有记录/ })
        .count(),
    )
    .toBe(2)

  await page.goto('/pages/largedata/index')
  await page.getByRole('tab', { name: '人群大数据分析' }).click()
  await front(page).getByRole('button', { name: '人群大数据分析' }).last().click()
  await button(page, /^新的人群大数据分析/)
    .first()
    .click()
  await button(page, '选择人生周期').click()
  await page.getByText('学龄期（7-12岁）').click()
  await button(page, '查询').click()
  await page.getByText('查询结果：20条').waitFor()
  await page.getByText('肚子疼，原来是饿。').waitFor()
  // The result has to come back without another press on the query button.
  await page.reload()
  await page.getByText('肚子疼，原来是饿。').waitFor()
})

walk(
  'three numbers draw a hexagram; all its lines are for who bought the book',
  async ({ phone, stand }) => {
    const page = await phone(people.first, '/pages/yijing/index')
    // The same numbers give the same result each time: 2 is the lower trigram, the lake, 1 the
    // upper, heaven, and 3 the line. So the second call differs from the first only in what the
    // buyer is offered.
    const drawByNumbers = async () => {
      await button(page, '数字卦').click()
      for (const [place, number] of ['2', '1', '3'].entries())
        await dialog(page).getByRole('textbox').nth(place).fill(number)
      await dialog(page).getByRole('button', { name: '确定' }).click()
      await dialog(page).getByText('履 · 上天下泽 第3爻').waitFor()
      await dialog(page).getByRole('tab', { name: '爻辞' }).click()
      await dialog(page).getByText('一只眼看不清，就别装作都看见了。').waitFor()
    }
    await drawByNumbers()
    // A count doesn't wait, but the text of the line is already on the same tab by now, so the
    // button would be there, too.
    expect(await dialog(page).getByText('查看全部爻辞').count()).toBe(0)

    const { token = '' } = await sessionOf(page)
    // Orders one piece and pays for it, past the page. Paying needs the id that the order returns,
    // and code 0 means that it went through. Without a buyer given, the person on the first phone
    // pays.
    const buy = async (goodsId: number, buyer = token) => {
      const goodsJsonStr = JSON.stringify([{ goodsId, number: 1 }])
      const order = await callServer<{ id: number }>(stand.url, '/kestweb/order/create', {
        token: buyer,
        goodsJsonStr,
      })
      const paid = { token: buyer, orderId: order.data.id }
      expect((await callServer(stand.url, '/kestweb/order/pay', paid)).code).toBe(0)
    }
    await buy(1531030)
    // The purchase was made behind the page's back, so the page is loaded anew before the lines
    // are drawn again.
    await page.reload()
    await drawByNumbers()
    await dialog(page).getByRole('button', { name: '查看全部爻辞' }).click()
    await dialog(page).getByText('走完回头看看脚印').waitFor()
    await dialog(page).getByRole('button', { name: '说一说' }).click()
    await page.waitForURL('**/pages/think/**')
    await front(page).getByText('踩到老虎尾巴').waitFor()
    await front(page).getByText('一只眼看不清').waitFor()

    // The site's own page weighs each order by its item.
    await buy(1402268)
    await buy(1402764)
    const admin = await phone(people.admin, '/pages/alltool/tongji')
    await buy(1428156, (await sessionOf(admin)).token)
    // The Swedish format is year, month and day with hyphens, which is what a date field takes.
    // The browser works it out, so its own time zone decides which day it is.
    const today = await admin.evaluate(() => new Date().toLocaleDateString('sv'))
    await admin.getByLabel('选择日期').fill(today)
    await button(admin, '开始统计').first().click()
    await admin.getByRole('status').getByText('111').waitFor()
  },
)

walk('what a guest drew is there again after the login', async ({ phone }) => {
  const page = await phone(undefined, '/pages/modeIndex/createAnswer')
  await page.getByPlaceholder('输入你的问题').fill('要不要养狗')
  await button(page, '选一选').click()
  const text = dialog(page).locator('.safe-html')
  // Remembered from before the login, so that the text found afterwards can be told from a newly
  // drawn one.
  const drawn = await text.textContent()
  await dialog(page).getByRole('button', { name: '说一说' }).click()
  await page.getByText('去登录').click()
  await signIn(page, people.first)
  expect(await text.textContent()).toBe(drawn)
  await dialog(page).getByRole('button', { name: '说一说' }).click()
  await page.waitForURL('**/pages/think/**')
  await expect.poll(() => page.getByLabel('标题').last().inputValue()).toBe('要不要养狗')
})

walk('a birthday becomes a picture, kept once and written about', async ({ phone }) => {
  const page = await phone(people.first, '/pages/wuxing/index')
  await page.getByLabel('姓名').fill('小思')
  await button(page, '测一测').click()
  // No date was entered, only a name: this is the day the form starts with.
  await dialog(page).getByText('1980-01-01 (己未年十一月十四)').waitFor()
  await dialog(page).getByRole('button', { name: '完成' }).click()
  await page.waitForURL('**/pages/wuxing/result?id=*')
  await front(page)
    .getByRole('img', { name: /五行性格分析模型/ })
    .waitFor()
  const result = page.url()

  const records = '/pages/kaiwei/detail?id=0&title=五行测试&wuxing=1&showbook=1'
  await page.goto(records)
  await page.getByText('小思｜1980-01-01').waitFor()
  await page.goto(result)
  await front(page).getByText('解读说明：').waitFor()
  await page.getByRole('tab', { name: '思维训练' }).click()
  await page.waitForURL('**/pages/think/**')
  await page.locator('[data-k]').first().waitFor()
  await page.goto(records)
  await page.getByText('小思｜1980-01-01').waitFor()
  // The result has been opened a second time and written about, and still there must be a single
  // record. The wait before matters, as a count taken too early would be 0.
  expect(await page.getByText('小思｜1980-01-01').count()).toBe(1)
})

walk(
  "a line of one's own is published, and a friend begins with its first tool",
  async ({ phone }) => {
    const maker = await phone(people.first, '/pages/myAssemblyLine/index')
    await button(maker, '+ 创建定理').click()
    await maker.getByPlaceholder('请输入定理名称').fill('晨间定理')
    await dialog(maker).getByRole('button', { name: '确定' }).click()
    await maker.waitForURL('**/pages/think/tuopu*')
    const note = front(maker).locator('.ql-editor')
    await note.fill('醒来先写三件好事。')
    await front(maker).getByRole('switch').click()
    await button(maker, '保存我的定理').click()
    await front(maker).getByText('醒来先写三件好事。').waitFor()

    await maker.goto('/pages/myAssemblyLine/index')
    await maker.getByLabel('晨间定理的菜单').click()
    await maker.getByText('发布', { exact: true }).click()
    await dialog(maker).getByRole('button', { name: '学习' }).click()
    await dialog(maker).getByRole('button', { name: '考试' }).click()
    await dialog(maker).getByRole('button', { name: '确定' }).click()
    // The label lists both places chosen in the dialog, one after the other.
    await front(maker).getByText('公共广场-学习-考试').waitFor()
    await maker.getByLabel('晨间定理的菜单').click()
    await maker.getByText('分享', { exact: true }).click()
    await maker.getByText('链接已复制').waitFor()

    // The friend begins from the copied link, as somebody who was sent it would.
    const friend = await phone(people.second, await copied(maker))
    await friend.getByText('醒来先写三件好事。').waitFor()
    const add = button(friend, '+ 添加到我的流水线')
    await add.click()
    await friend.getByText('已添加到流水线').waitFor()
    // The second press must be answered as a repetition instead of adding the line twice.
    await add.click()
    await friend.getByText('重复添加').waitFor()
    await button(friend, '菜单').click()
    await button(friend, '晨间定理').first().click()
    await button(friend, /方法工具/).click()
    await button(friend, '流水说').click()
    await friend.waitForURL('**/pages/think/tuopu*')
    await friend.locator('[data-k]').first().waitFor()

    await maker.getByLabel('晨间定理的菜单').click()
    await maker.getByText('删除', { exact: true }).click()
    await dialog(maker).getByRole('button', { name: '确定' }).click()
    await maker.getByText('已删除').waitFor()
    // The count below takes the list as it stands, so the requests of the page have to come to
    // rest first.
    await friend.goto('/pages/index/index', { waitUntil: 'networkidle' })
    // Only the friend's own document still bears its name.
    await button(friend, '晨间定理').first().waitFor()
    // A second button would mean that the deleted line is still offered to the friend.
    expect(await button(friend, '晨间定理').count()).toBe(1)
  },
)

walk('what was searched is found, opens, and is remembered for its kind', async ({ phone }) => {
  const page = await phone(people.first, '/pages/searchtool/index')
  // The kind is chosen first, as the search goes to the page that its tab brings up. Filling the
  // field also gives it the focus, so Enter lands there.
  const search = async (kind: string, text: string) => {
    await page.getByRole('tab', { name: kind }).click()
    await front(page).getByRole('searchbox').fill(text)
    await page.keyboard.press('Enter')
  }
  await search('工具', '流水')
  await front(page).getByText('所属圈子：四种工具类型').first().waitFor()
  // What one kind lacks another may have: that is never told as "nothing found".
  await search('工具', '妈妈的电话')
  await front(page).getByText('未找到相关内容').waitFor()
  await page.getByRole('tab', { name: '我的思考' }).click()
  // Changing the kind keeps the text but doesn't search by itself: the page offers to do it.
  await button(page, /在“我的思考”里搜索/).waitFor()
  expect(await front(page).getByText('未找到相关内容').count()).toBe(0)
  // A check-in has no page of its own.
  await callAs(page, '/10001/cms/news/put', {
    title: '妈妈打卡',
    audio: 'false',
    categoryId: 102512,
  })
  await search('我的思考', '妈妈')
  await front(page).getByText('所在工具：四种工具类型—心事流水').waitFor()
  // The title of the check-in contains the word as well, so it would match. The wait above makes
  // sure that results are on the page before they are counted.
  expect(await button(page, /^妈妈打卡/).count()).toBe(0)
  await button(page, /^昨天和妈妈的那通电话/).click()
  await page.waitForURL('**/pages/think/project*')

  await page.goto('/pages/searchtool/index')
  await page.getByRole('tab', { name: '工具' }).click()
  await button(page, /^流水/).first().waitFor()
  // The word was searched among one's own documents and mustn't be offered among the tools. The
  // match is exact because a longer text beginning with it was searched under this kind and may be
  // listed.
  expect(await front(page).getByText('妈妈', { exact: true }).count()).toBe(0)

  // The list of games leads here, too.
  await page.goto('/pages/game/index?name=hope')
  await button(page, '开始游戏').click()
  await page.getByPlaceholder('这一次，想许什么愿？').fill('周末去海边')
  // The search can find the wish only once it is stored, so the test waits for the server's copy
  // and not for the field.
  await expect.poll(async () => (await stored(page, playOf(page))).title).toBe('周末去海边')
  await page.goto('/pages/searchtool/index')
  await search('我的思考', '海边')
  await button(page, /^周末去海边/).click()
  await page.waitForURL('**/pages/game/index?name=hope&gameId=*')
})
