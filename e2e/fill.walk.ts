/*
 * Checks how the AI writes into documents: single answers, runs over several sheets, and what
 * happens when they are left, stopped, cut off or undone. Most walks make a document, note the
 * points, start the AI and wait for its closing message before they compare points and cells.
 * `textAt` reads the stored cells and not the screen, so it is polled wherever a save may still be
 * on its way. Two rules return throughout: an answer costs one point, and the AI does not replace
 * what people have just written unless they ask for it.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { purseOf, spendTo } from './parts/accounts'
import { saved, write } from './parts/cells'
import { articleOf, newDocument, newSpiral, sharedDocument, storedCells } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

/** Ways of thinking with eight steps for the AI, and with two. */
const deep = 172434
const reading = 198417

const points = async (page: Page) => (await purseOf(page)).score

/** The text of a stored cell, by the part of its key behind the sheet's own number. */
async function textAt(page: Page, part: string): Promise<string> {
  // Compares what follows the first underscore: 100000_0_td1_300000_200000 is found as
  // 0_td1_300000_200000. The part in front differs between documents, so the walks leave it out.
  const cell = (await storedCells(page)).find(({ k }) => k.slice(k.indexOf('_') + 1) === part)
  // A cell that was never stored gives an empty string, just like an emptied one, so a check for
  // '' covers both.
  return cell?.text.replace(/<[^>]*>/g, '') ?? ''
}
/**
 * Takes the last match, because a dialog may repeat the name of a button on the page below, as
 * AI归纳 does.
 */
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).last().click()

/** A new document for a text that the AI takes apart; gives the points there were before. */
async function takeApart(page: Page, title: string, text: string) {
  await newDocument(page, reading, title)
  // Read after the document exists and before the run is ordered, so that the difference later is
  // the price of the run alone.
  const before = await points(page)
  await tap(page, 'AI全自动解构')
  await page.locator('.ql-editor').fill(text)
  await tap(page, '确定')
  return before
}

walk('the AI fills a table for a point, and takes its answer back', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, deep, '怎样早起')
  // Starts from a known purse: one answer must leave exactly 1.
  await spendTo(page, 2)
  const fill = async () => {
    await page.getByRole('button', { name: 'AI归纳' }).first().click()
    await page.getByText('选择一种归纳方式').waitFor()
    await tap(page, 'AI归纳')
  }
  await fill()
  await page.getByText('AI每回答一次使用1积分。').waitFor()
  await tap(page, '开始')
  await page.getByText('AI正在写').waitFor()
  // Going back and the page's own button are two ways out, and both must ask first. Cancelling has
  // to leave the answer running.
  await page.goBack()
  await page.getByText('AI还在生成中').waitFor()
  await tap(page, '取消')
  await tap(page, '返回')
  await page.getByText('AI还在生成中').waitFor()
  await tap(page, '取消')
  await page.getByText('AI写好了').waitFor()
  expect(await points(page)).toBe(1)
  const cell = '0_td1_200000_200000'
  await expect.poll(() => textAt(page, cell)).toContain('1. ')
  // The page followed the writing, and shows where it begins in the end.
  const top = async () => (await page.locator(`[data-k$="${cell}"]`).first().boundingBox())!.y
  // A cell scrolled out of sight above would have a small or negative position, so this waits
  // until its top is back below the head of the page.
  await expect.poll(top).toBeGreaterThan(100)
  await tap(page, '撤销')
  // Undoing has to reach the store as well, not only the screen.
  await expect.poll(() => textAt(page, cell)).toBe('')

  await spendTo(page, 0)
  await fill()
  await page.getByText('当前可用积分为0。是否充值？').waitFor()
  await tap(page, '确定')
  await page.getByRole('tab', { name: '购买积分' }).waitFor()
})

walk(
  'routes and spirals open nothing in place of what the AI writes unasked',
  async ({ phone }) => {
    const page = await phone(people.first)
    // Starts an answer and presses `name` while it is being written; that must bring the question
    // and not leave the page or open something else.
    const asksBefore = async (name: string) => {
      await tap(page, 'AI思考')
      await tap(page, 'AI三量流水')
      // The price may or may not be told first, so either text ends the wait. `isVisible` below
      // answers at once and would be wrong without it.
      await page.getByText('AI正在写').or(page.getByText('AI每回答一次')).waitFor()
      if (await page.getByText('AI每回答一次').isVisible()) await tap(page, '开始')
      await page.getByText('AI正在写').waitFor()
      await tap(page, name)
      await page.getByText('AI还在生成中').waitFor()
      await tap(page, '取消')
      await page.getByText('AI写好了').waitFor()
    }
    await newDocument(page, 199051, '换工作')
    await asksBefore('添加')
    await newSpiral(page, 179706, '练字')
    await tap(page, '流水说')
    await asksBefore('返回')
  },
)

walk('a table of a conversation is written on while it is folded', async ({ phone }) => {
  const page = await phone(people.first, '/pages/flow/flow?cateId=300311')
  await page.getByLabel('想说的话').fill('想换工作。')
  await tap(page, '发送')
  await tap(page, '编辑')
  await write(page, page.locator('[data-k]').first(), '换工作')
  await tap(page, 'AI思考')
  await tap(page, '是')
  await tap(page, 'AI三量流水')
  await tap(page, '开始')
  await page.getByText('AI正在写').waitFor()
  await tap(page, '折叠')
  // The table stays folded for a moment while the answer keeps coming; the writing must still
  // reach its end.
  await page.waitForTimeout(300)
  await tap(page, '展开')
  await page.getByText('AI写好了').waitFor()
})

walk('a text to read is taken apart in two sheets, one after the other', async ({ phone }) => {
  const page = await phone(people.second)
  const before = await takeApart(page, '习惯的力量', '习惯由提示、惯常行为和奖赏组成。')
  await page.getByText('2张表都填好了').waitFor()
  // Two sheets are two answers, hence two points.
  expect(await points(page)).toBe(before - 2)
  const heads = async () => Promise.all([7, 8, 9].map((column) => textAt(page, `1_th_${column}`)))
  await expect.poll(heads).toEqual(['基础代码', '编织原理', '编织过程'])
  // 部分1 is what the cell must no longer say once the AI has named the part.
  await expect.poll(() => textAt(page, '0_td1_200000_100000')).not.toBe('部分1')
  await page.reload()
  await page.getByText('编织过程').first().waitFor()
})

walk('a line that breaks leaves what was written, and the document is free', async ({ phone }) => {
  const page = await phone(people.second)
  // The walk counts on this text to make the first answer break off before the second sheet
  // begins.
  const before = await takeApart(page, '习惯', '习惯 CutLine')
  await page.getByText('停在第1步，共2步').waitFor()
  await page.getByText('写好的都在').waitFor()
  // The broken answer is paid, the second one was never ordered: one point, not two.
  expect(await points(page)).toBe(before - 1)
  await expect.poll(() => textAt(page, '0_td1_200000_200000')).toContain('1. ')

  // A phone that throws the page away shows where the AI stands.
  await page.reload()
  await page.getByText('停在第1步，共2步').waitFor()

  // The document can be edited, and what is written now stays.
  await page.locator('.ls-pro .flows .cell').first().tap()
  await page.keyboard.type('我自己的话')
  await expect.poll(() => textAt(page, '1_td1_1')).toBe('我自己的话')
  await page.getByRole('button', { name: '关闭' }).first().click()
})

walk('a run through a whole method begins at the chosen step', async ({ phone }) => {
  const page = await phone(people.admin)
  await newDocument(page, deep, '换不换工作')
  const before = await points(page)
  await tap(page, 'AI全自动生成')
  await page.getByLabel('描述', { exact: true }).fill('现在的工作稳定，可是没有成长。')
  // A finger beside the panel takes nothing away; closed on purpose, and after a reload,
  // it shows again what was typed.
  await page.touchscreen.tap(200, 30)
  await tap(page, '取消')
  await page.getByLabel('描述', { exact: true }).waitFor({ state: 'hidden' })
  await page.reload()
  await tap(page, 'AI全自动生成')
  expect(await page.getByLabel('描述', { exact: true }).inputValue()).toBe(
    '现在的工作稳定，可是没有成长。',
  )
  await page
    .getByRole('button', { name: /开始步骤/ })
    .first()
    .click()
  // The method has eight steps and six are charged, so the run begins at the third and passes over
  // two.
  await page.getByText('三量流水', { exact: true }).last().click()
  await page.getByText('消耗6积分').waitFor()
  await tap(page, '确定')
  await page.getByText('6张表都填好了').waitFor({ timeout: 60_000 })
  expect(await points(page)).toBe(before - 6)
  await expect.poll(() => textAt(page, '2_th_9')).toContain('创新增量3')
  // The first sheet belongs to a step that was passed over and must stay empty, while the last one
  // is filled.
  expect(await textAt(page, '0_td1_200000_200000')).toBe('')
  await expect.poll(() => textAt(page, '8_td1_200000_200000')).toContain('1. ')
})

walk(
  'a run that is stopped leaves what people wrote and goes on when they want',
  async ({ phone }) => {
    const page = await phone(people.admin)
    // The first answer stalls on its way, the next ones arrive.
    let lines = 0
    // Has to be set before the AI is asked, since Playwright routes only sockets opened
    // afterwards.
    await page.routeWebSocket(/.*/, (line) => {
      const isFirst = ++lines === 1
      let pieces = 0
      const relay = line.connectToServer()
      // Once this handler is set, messages from the server are passed on only by `line.send`. The
      // first socket lets 59 through and swallows the rest, so the answer hangs until it is
      // stopped; later sockets pass everything.
      relay.onMessage((message) => {
        if (!isFirst || ++pieces < 60) line.send(message)
      })
    })
    await takeApart(page, '专注', '一次只做一件事。')
    await page.getByRole('button', { name: '停止' }).click()
    await page.getByText('停在第1步，共2步').waitFor()
    const flow = page.locator('.ls-pro .flows .cell').first()
    await flow.tap()
    // Written into a cell that the second step would fill, to see whether the continued run spares
    // it.
    await page.keyboard.type('我先写一句')
    await page.getByRole('button', { name: '完成' }).click()
    await tap(page, '继续')
    await page.getByText('2张表都填好了').waitFor()

    expect(await flow.innerText()).toContain('我先写一句')
    await page.getByText('刚写过的1格没有动').waitFor()
    // Only this choice lets the AI's text take the place of the person's; the store must then show
    // it.
    await tap(page, '换成AI的')
    await expect.poll(() => textAt(page, '1_td1_1')).toContain('1. ')
  },
)

walk('the AI leaves what a friend wrote since this phone last heard', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone, 300132)
  const place = '100000_0_td1_300000_200000'
  await write(theirs, theirs.locator(`[data-k="${place}"]`), '我陪你练一遍')
  // The friend's words must be stored before the AI is asked, or there would be nothing for it to
  // spare.
  await saved(theirs, '我陪你练一遍')
  await mine.getByRole('button', { name: 'AI归纳' }).first().click()
  await mine.getByText('选择一种归纳方式').waitFor()
  await tap(mine, 'AI归纳')
  await tap(mine, '开始')
  await mine.getByText('刚写过的1格没有动').waitFor()
  expect(await mine.locator(`[data-k="${place}"]`).innerText()).toBe('我陪你练一遍')
})

walk('leaving the page ends the run', async ({ phone }) => {
  const page = await phone(people.admin)
  await newDocument(page, deep, '学游泳')
  const before = await points(page)
  await tap(page, 'AI全自动生成')
  await page.getByLabel('描述', { exact: true }).fill('怕水。')
  await tap(page, '确定')
  // Leaves in the middle of the run, with at least one step behind it and several still to come.
  await page.getByText('第2步，共8步').waitFor()
  await page.getByRole('button', { name: '返回' }).last().click()
  await page.getByText('AI还在生成中').waitFor()
  await tap(page, '确定')
  await page.getByLabel('思考主题').waitFor()
  const paid = await points(page)
  // At most three points may be gone; a whole run would cost eight.
  expect(before - paid).toBeLessThan(4)
  // In the time that another document's answer takes, the run would order its next ones.
  await page.getByLabel('思考主题').fill('学游泳的第二天')
  await tap(page, '流水说')
  await page.getByRole('button', { name: 'AI归纳' }).first().click()
  await page.getByText('选择一种归纳方式').waitFor()
  await tap(page, 'AI归纳')
  // An order whose answer never began is used now, and no price is told.
  const done = page.getByText('AI写好了')
  await page.getByRole('button', { name: '开始', exact: true }).or(done).first().click()
  await done.waitFor()
  // At most one point for the new document's answer. More would mean that the run that was left is
  // still ordering.
  expect(paid - (await points(page))).toBeLessThan(2)
})

walk('the AI writes a single cell, and talks beside the document', async ({ phone }) => {
  const page = await phone(people.second)
  await newDocument(page, reading, '聊聊')
  const cells = page.locator('.ls-pro .heads .cell')
  await cells.first().tap()
  await page.keyboard.type('怎么读得更慢')
  await page.getByTitle('AI', { exact: true }).click()
  await page.getByText('AI直接生成内容').click()
  await tap(page, '开始')
  await page.getByText('AI写好了').waitFor()
  // The length stands in for the wording, which is not fixed here; 20 characters are more than a
  // heading or a stray mark.
  await expect.poll(async () => (await textAt(page, '1_td1_1')).length).toBeGreaterThan(20)

  await page.getByRole('button', { name: 'AI对话' }).click()
  await page.getByLabel('问题').fill('从哪里开始读？')
  await page.getByRole('button', { name: '发送' }).click()
  await page.getByText('AI生成').waitFor()
  const record = async () => JSON.stringify((await articleOf(page)).extJson)
  // The talk is kept in the document's `extJson`, and it must be there before the reload that
  // shows it again.
  await expect.poll(record).toContain('从哪里开始读')
  await page.reload()
  await page.getByRole('button', { name: 'AI对话' }).click()
  await page.getByText('从哪里开始读？').waitFor()
})

walk('heads of a flow sheet bring a card, and an idea of the AI that stays', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 107005, '怎样少生气')
  await tap(page, 'AI思考')
  await tap(page, 'AI开心思考')
  await expect.poll(() => textAt(page, '0_th_4')).toBe('开心卡牌')
  await page.getByRole('button', { name: '选主题' }).waitFor()
  const head = (name: string) => page.locator('.ls-pro .heads .cell', { hasText: name }).tap()
  await head('开心卡牌')
  await page.getByLabel('启发').locator('img').waitFor()
  await tap(page, '关闭')

  await spendTo(page, 1)
  await head('增量AI')
  await tap(page, '确定')
  const idea = page.getByLabel('启发').getByText('总结').last()
  // Either the price is told first or the idea is already coming. Without the second choice the
  // walk would hang whenever no price is shown.
  await page.getByRole('button', { name: '开始', exact: true }).or(idea).first().click()
  await idea.waitFor()
  await expect.poll(() => points(page)).toBe(0)
  const another = page.getByRole('button', { name: '换一个' })
  // The button is free again only after the answer has ended, so closing does not cut the idea
  // off.
  await expect.poll(() => another.isEnabled()).toBe(true)
  await tap(page, '关闭')
  await head('增量AI')
  // The purse is at 0, so the idea shown now has to be the one that was kept and not a new answer.
  await idea.waitFor()
})

walk(
  "a wide sheet leads back to where the answer begins, and to one's own words",
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, 107005, '要不要换城市')
    const first = page.locator('.ls-pro .flows .cell').first()
    await first.tap()
    await page.keyboard.type('我自己写的')
    // Who chooses nothing goes on where the caret was.
    await tap(page, 'AI思考')
    await tap(page, '是')
    await tap(page, '关闭')
    // Typed without tapping a cell again: the caret must have returned to the end of the earlier
    // words.
    await page.keyboard.type('一句话')
    await page.getByRole('button', { name: '完成' }).click()
    await tap(page, 'AI思考')
    await tap(page, '是')
    await tap(page, 'AI三量流水')
    await tap(page, '开始')
    const left = () =>
      page
        .locator('.ls-pro .body')
        .first()
        .evaluate(({ scrollLeft }) => scrollLeft)
    // While the AI writes, the sheet has moved to columns further right; afterwards it must return
    // to the left edge.
    await expect.poll(left).toBeGreaterThan(300)
    await page.getByText('AI写好了').waitFor()
    await expect.poll(left).toBe(0)
    await tap(page, '撤销')
    await page.getByText('原来的内容回来了').waitFor()
    // Undoing brings back both pieces as one text, 我自己写的 followed by 一句话, which also proves where
    // the caret was.
    expect(await first.innerText()).toContain('我自己写的一句话')
  },
)
