/*
 * Talks to the AI as a user would and checks three places against each other: the page, the stored
 * conversations and the points. Questions go in through ask, records and purseOf read the server's
 * side, and relayRequests listens to what leaves over the websocket. Saving and charging happen
 * beside the display, so values that may lag are polled. Some questions hold a word that makes the
 * conversation fail in a certain way, such as CutLine.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callAs, purseOf, spendTo } from './parts/accounts'
import { showPart } from './parts/buildPart'
import { demoPassword, people } from './stand'
import { plainWalk, walk } from './walk'

const chatPage = '/pages/aichat/chat'

async function ask(page: Page, text: string) {
  // Chat pages can lie on top of one another, each with a question field, so only the visible one
  // is filled.
  await page.locator('[aria-label=问题]:visible').fill(text)
  await page.getByRole('button', { name: '发送' }).click()
}

/** The stored conversations, newest first. */
const records = async (page: Page) =>
  (
    await callAs<{ result: { title: string; content: string }[] }>(
      page,
      '/10001/cms/news/list/v2',
      {
        keywordsLike: 'AI对话记录',
        hasContent: 'true',
      },
    )
  ).result

/** What the app sends to the AI, one entry for each answer. */
function relayRequests(page: Page) {
  // The array is returned empty and grows as frames are sent. Call this before the first question,
  // because sockets opened earlier are not seen.
  const requests: { messages: { role: string; content: string }[] }[] = []
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => {
      // Each frame has to be JSON with a data member; other text would throw here.
      requests.push((JSON.parse(String(payload)) as { data: (typeof requests)[number] }).data)
    }),
  )
  return requests
}

plainWalk('a conversation costs a point an answer, is kept and continued', async ({ phone }) => {
  const page = await phone(people.first, chatPage)
  const before = (await purseOf(page)).score
  await page.getByText('每次回答使用1积分').waitFor()
  await ask(page, '怎么开始早起？')
  await page.getByText('AI生成').waitFor()
  // The price is checked on the label: with 100 points before, the button must read 99 after one
  // answer.
  await page.getByRole('button', { name: `积分 ${before - 1}，充值` }).waitFor()

  await page.getByRole('button', { name: '历史记录' }).click()
  await page
    .getByRole('button', { name: /怎么开始早起/ })
    .first()
    .click()
  await page.getByText('AI生成').last().waitFor()
  await ask(page, '第一天做什么？')
  // Hidden elements count too. The page underneath and the reopened conversation show one mark
  // each, so a third means that the new answer has come.
  await expect.poll(() => page.getByText('AI生成').count()).toBeGreaterThan(2)

  // The conversation is stored after the answer is shown, hence the poll; its length is meaningful
  // only afterwards.
  await expect.poll(async () => (await records(page))[0]!.content).toContain('第一天做什么')
  // Continuing from the history must extend the stored record, not add a second.
  expect(await records(page)).toHaveLength(1)

  // The page below shows the same conversation and goes on with it.
  await page.getByRole('button', { name: '返回' }).last().click()
  await page.getByRole('button', { name: '返回' }).last().click()
  await page.getByText('第一天做什么？').waitFor()
  await ask(page, '第二天呢？')
  await expect.poll(async () => (await records(page))[0]!.content).toContain('第二天呢')
  // The lower page was opened before the second question was asked above it; saving from there
  // must not put its older text over the longer one.
  expect((await records(page))[0]!.content).toContain('第一天做什么')
  expect(await records(page)).toHaveLength(1)

  // A sheet that it is pasted into shows no marks.
  await page.getByRole('button', { name: '复制' }).last().click()
  await page.getByText('已复制到粘贴板').waitFor()
  const copied = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read()
    return (await item!.getType('text/html')).text()
  })
  // The clipboard is read in its HTML form, which must start with a paragraph and contain no
  // asterisk up to its end.
  expect(copied).toMatch(/^<p>[^*]+$/)
})

walk('a question outlives the login it needs, and its answer a reload', async ({ phone }) => {
  const page = await phone(undefined, chatPage)
  await ask(page, '怎么开始早起？')
  await page.getByRole('button', { name: '去登录' }).click()
  await page.getByPlaceholder('输入手机号码').fill(people.first)
  await page.getByPlaceholder('输入密码').fill(demoPassword)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  // The question comes back into the field but isn't sent by itself; sending remains the user's
  // step.
  await expect.poll(() => page.getByLabel('问题').inputValue()).toBe('怎么开始早起？')
  await page.getByRole('button', { name: '发送' }).click()
  await page.getByText('AI生成').waitFor()
  const { score } = await purseOf(page)
  // The answer must be on the server before the reload, or there would be nothing to show again.
  await expect.poll(async () => (await records(page))[0]!.content).toContain('AI生成')
  await page.reload()
  await page.getByText('可以从三件小事开始').waitFor()
  // An equal score proves that the reload fetched the stored answer and didn't order a new one.
  expect((await purseOf(page)).score).toBe(score)
})

walk('without points nothing is ordered and the points panel opens', async ({ phone }) => {
  const page = await phone(people.second, chatPage)
  await spendTo(page, 0)
  // The points were spent behind the page's back, and the reload makes it read the new balance.
  await page.reload()
  await ask(page, '怎么开始早起？')
  await page.getByText('当前可用积分为0。是否充值？').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('tab', { name: '购买积分' }).waitFor()
  // A single article shows that the refused question brought no answer into the conversation.
  expect(await page.locator('article').count()).toBe(1)

  await page.getByRole('tab', { name: '购买积分' }).click()
  await page.getByRole('button', { name: '签到领积分' }).click()
  await page.getByText('已领取，请明日再来').waitFor()
  await expect.poll(async () => (await purseOf(page)).score).toBeGreaterThan(0)
})

walk('the AI plays the role that it is given', async ({ phone }) => {
  const page = await phone(people.first, chatPage)
  const requests = relayRequests(page)
  await page.getByPlaceholder('角色名称').fill('我的老师')
  // The role is turned to face the user: 我的老师 becomes 你的老师. The same sentence is the greeting on
  // the page and the system message sent first.
  const hello = '你好，接下来我会尝试扮演【你的老师】来回答你的问题。'
  await page.getByText(hello).waitFor()
  await ask(page, '今天学什么？')
  await page.getByText('AI生成').waitFor()
  expect(requests[0]!.messages[0]).toEqual({ role: 'system', content: hello })
})

walk('a conversation that is too long goes on after a deletion', async ({ phone }) => {
  const page = await phone(people.first, chatPage)
  await ask(page, '早起')
  await page.getByText('AI生成').waitFor()
  await ask(page, 'ReachMaxLen')
  const limit = page.getByText('已达到最大长度限制')
  const closeNotice = () => page.getByRole('button', { name: '确定' }).click()
  await limit.waitFor()
  await closeNotice()
  // An ordinary question now meets the limit as well, so it belongs to the conversation and not to
  // one text.
  await ask(page, '还能问吗？')
  await limit.waitFor()
  await closeNotice()
  await page.getByRole('button', { name: '删除' }).last().click()
  // Nothing is typed again: the refused question must still be in the field for this tap to send
  // it.
  await page.getByRole('button', { name: '发送' }).click()
  await expect.poll(() => page.getByText('AI生成').count()).toBe(1)
})

walk('a cut line leaves what arrived and offers to ask again', async ({ phone }) => {
  const page = await phone(people.first, chatPage)
  const before = (await purseOf(page)).score
  await page.getByLabel('问题').fill('怎么早起 CutLine')
  // An impatient second tap costs nothing.
  await page.getByRole('button', { name: '发送' }).dblclick()
  await page.getByRole('button', { name: /回答中断了，请重试/ }).waitFor()
  await page.getByText('可以从三件小事开始').waitFor()
  // Two taps and a broken answer together cost one point, so the second tap was ignored and the
  // interrupted answer still counts.
  expect((await purseOf(page)).score).toBe(before - 1)
  await page.getByLabel('问题').fill('换一个问题')
  expect(await page.getByRole('button', { name: '发送' }).isEnabled()).toBe(true)
})

walk('points are bought through the payment page behind the code', async ({ phone }) => {
  const page = await phone(people.first, chatPage)
  const before = (await purseOf(page)).score
  await page.getByRole('button', { name: /充值/ }).click()
  await page.getByRole('button', { name: /^2200积分/ }).click()
  await page.getByRole('button', { name: '确认' }).click()
  // The popup is awaited from before the tap, as its event could otherwise pass unheard; the
  // closing below is handled likewise.
  const opened = page.waitForEvent('popup')
  await page.getByRole('link', { name: '在这部手机上支付' }).click()
  const payment = await opened
  await payment.getByRole('button', { name: '确认支付' }).click()
  const closed = payment.waitForEvent('close')
  await payment.getByRole('link', { name: '回到 Moravel' }).click()
  await closed
  // With 100 points before, both the notice and the label must say 2300, without a reload of the
  // chat.
  await page.getByText(`购买成功，现有${before + 2200}积分`).waitFor()
  await page.getByRole('button', { name: `积分 ${before + 2200}，充值` }).waitFor()
})

walk('a conversation beside a document stays in the document', async ({ phone }) => {
  const page = await phone(people.first, chatPage)
  await showPart(page, 'chat')
  const panel = page.getByRole('region', { name: 'AI对话' })
  await panel.getByLabel('问题').fill('这份文档还缺什么？')
  await page.reload()
  // The panel is not open after a reload, so it is shown anew each time before its contents are
  // checked.
  await showPart(page, 'chat')
  expect(await panel.getByLabel('问题').inputValue()).toBe('这份文档还缺什么？')
  await panel.getByRole('button', { name: '发送' }).click()
  await panel.getByText('AI生成').waitFor()
  // The answer has to reach the stored document before the next reload, which would otherwise lose
  // it.
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('document') ?? ''))
    .toContain('AI生成')
  await page.reload()
  await showPart(page, 'chat')
  await panel.getByText('这份文档还缺什么？').waitFor()
})

walk('a speech is written from a template with a blank left empty', async ({ phone }) => {
  const page = await phone(people.first, chatPage)
  const requests = relayRequests(page)
  await showPart(page, 'writing')
  await page.getByRole('button', { name: /发言稿/ }).click()
  await page.getByRole('button', { name: 'AI创作' }).click()
  await page.getByRole('button', { name: '复制内容' }).click()
  await page.getByText('已复制').waitFor()
  // No field was filled in, so the occasion named here comes from the template itself.
  expect(requests[0]!.messages[0]!.content).toContain('场合是部门例会')
  const copied = await page.evaluate(() => navigator.clipboard.readText())
  // The copy must be at least 20 characters long and free of the marks for headings and emphasis.
  expect(copied).toMatch(/^[^#*]{20,}$/)
})
