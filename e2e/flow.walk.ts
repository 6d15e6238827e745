/*
 * Drives the sheets of a document in a browser the way one or two phones would, and compares what
 * the cells show afterwards. A walk usually makes a new document, writes and picks menu entries
 * through the cell helpers, and reads the rows back as text. Locators are looked up anew at each
 * use, so a cell taken by its index means whatever column stands there at that moment, and the
 * expected values follow each move. Changes reach screen and store with a delay, which is why
 * results are polled, and why a walk waits for the saved text before it reloads or lets a second
 * phone read.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { choose, key, phoneKeyboard, saved, write } from './parts/cells'
import { linkTo, newDocument, sharedDocument, storedCells, storedText } from './parts/documents'
import { people } from './stand'
import { plainWalk, walk } from './walk'

const steps = 300111 // nine titled columns
const chain = 300101

/**
 * Means the first sheet on the page at the moment of use. When the copying walk deletes that one,
 * the same call finds the sheet that is left.
 */
const sheet = (page: Page) => page.locator('.ls-pro').first()
/**
 * Yields all cells of one row, so nth(2) is the third column, and the same index in heads, flows
 * and totals belongs together.
 */
const row = (page: Page, name: 'heads' | 'flows' | 'totals') =>
  sheet(page).locator(`.${name} .cell`)

/** Heads with what stands below them. */
async function columns(page: Page): Promise<string[]> {
  // The three rows are read one after another and not as one snapshot. A column that moves in
  // between would mix old and new, so callers wait or poll first.
  const heads = await row(page, 'heads').allInnerTexts()
  const flows = await row(page, 'flows').allInnerTexts()
  const totals = await row(page, 'totals').allInnerTexts()
  // A column with the head A and nothing below it becomes 'A||'. If a row had fewer cells than
  // there are heads, trim would throw here and the walk would fail, not compare a shortened text.
  return heads.map((head, at) =>
    [head, flows[at], totals[at]].map((text) => text!.trim()).join('|'),
  )
}

plainWalk(
  'columns are filled, added, moved and deleted, and each text stays under its head',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, steps)
    const before = await columns(page)
    // The later counts start from this nine: one column added makes 10, one deleted makes 9 again.
    expect(before).toHaveLength(9)

    // The next cell is one tap away.
    for (const [at, text] of ['早上的电话', '她说腰疼', '我答应周末回去'].entries()) {
      // Indexes run from 0 while the summaries count from 1, so column 0 gets 第1段 and column 2
      // gets 第3段, the text that is waited for below.
      await write(page, row(page, 'flows').nth(at), text)
      await write(page, row(page, 'totals').nth(at), `第${at + 1}段`)
    }
    await saved(page, '第3段')
    // The heads come from the template and are taken as they stand, so the walk doesn't depend on
    // their wording.
    const heads = before.map((column) => column.split('|')[0]!)
    const filled = [
      `${heads[0]}|早上的电话|第1段`,
      `${heads[1]}|她说腰疼|第2段`,
      `${heads[2]}|我答应周末回去|第3段`,
    ]
    expect((await columns(page)).slice(0, 3)).toEqual(filled)

    const head = (at: number) => row(page, 'heads').nth(at)
    // The new column comes in to the right of the chosen one, at index 1. What stood at 1 and 2 is
    // now at 2 and 3.
    await choose(page, head(0), '增加列')
    await expect.poll(() => row(page, 'heads').count()).toBe(10)
    await write(page, head(1), '后来')
    // Index 3 holds the third filled column by now. Moving it forward puts it at 2 and pushes the
    // second one to 3, which is the column deleted next.
    await choose(page, head(3), '前移')
    await expect.poll(async () => (await columns(page))[2]).toBe(filled[2])
    await choose(page, head(3), '删除列')
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('已删除').waitFor()

    // Traced by index: 0 was never touched, 1 is the new column with nothing below its head, 2 is
    // the third filled one. The fourth head of the template went to 4 with the addition and came
    // back to 3 with the deletion.
    const expected = [filled[0], '后来||', filled[2], `${heads[3]}||`]
    expect((await columns(page)).slice(0, 4)).toEqual(expected)
    await saved(page, '后来')
    await page.reload()
    // Reading all texts of a locator doesn't wait for elements. Without this line the comparison
    // could meet a page that has no cells yet.
    await row(page, 'flows').first().waitFor()
    expect((await columns(page)).slice(0, 4)).toEqual(expected)
    expect(await row(page, 'heads').count()).toBe(9)
  },
)

walk('words come out as the keyboard of a phone gave them', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, steps)
  const { compose, accept } = await phoneKeyboard(page)
  // Long enough for each word to come back from the store before the next.
  const pause = () => page.waitForTimeout(80)
  // Both rows get the same input and must end with the same text.
  for (const name of ['flows', 'totals'] as const) {
    const cell = row(page, name).first()
    await write(page, cell, 'I am ')
    for (const word of ['今天', '早上']) {
      await compose(word)
      await pause()
      await accept(word)
      await pause()
    }
    // A string is walked character by character: a blank, o, k and a blank, each with its own
    // pause. The blanks matter, because each of them stands at the end of the text for a moment,
    // where it is easily lost.
    for (const sign of ' ok ') {
      await page.keyboard.type(sign)
      await pause()
    }
    // These letters are a word still being composed. The final text must hold 出门 in their place
    // and no trace of them, although the event below comes in between.
    await compose('chu')
    // Whoever looks something up elsewhere goes on with the word.
    await page.evaluate(() =>
      document.dispatchEvent(new Event('visibilitychange', { bubbles: true })),
    )
    await accept('出门')
    await pause()
    await compose('走了') // still open when the cell closes
    await key(page, '完成').tap()
    // The parts in order: 'I am ', the two accepted words, ' ok ', the word that was interrupted,
    // and the one that was still open when the cell closed.
    await expect.poll(() => cell.innerText()).toBe('I am 今天早上 ok 出门走了')
  }
})

walk('cells, rows and whole sheets are copied and pasted', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, steps)
  const flow = (at: number) => row(page, 'flows').nth(at)
  // The quotation marks are part of the check. Table text on a clipboard commonly doubles or wraps
  // them, so they show whether the plain characters come back.
  await write(page, flow(0), '她说："别担心"')
  await write(page, flow(1), '第二格')
  await choose(page, flow(0), '复制')
  await choose(page, flow(2), '粘贴')
  await expect.poll(() => flow(2).innerText()).toBe('她说："别担心"')

  // The phone's own paste gives the same text, not the form in which it travels.
  await write(page, flow(3), '昨天')
  // The cell is still open after writing, so the paste goes in behind 昨天 and doesn't replace it.
  await page.keyboard.press('Control+v')
  await expect.poll(() => flow(3).innerText()).toContain('昨天她说："别担心"')
  // A tab parts columns and a line break parts rows. Pasted at flow 5, the first line fills flows
  // 5 and 6 with 甲 and 乙, and the second fills the totals below them with 丙 and 丁.
  await page.evaluate(() => navigator.clipboard.writeText('甲\t乙\n丙\t丁'))
  await flow(5).tap()
  await page.keyboard.press('Control+v')
  await expect.poll(() => flow(6).innerText()).toBe('乙')
  // The head comes from the template, so the pattern fixes just the end of the column: flow 甲,
  // total 丙.
  expect((await columns(page))[5]).toMatch(/甲\|丙$/)

  // A swap takes two menus: the first marks this cell, the second is opened on the partner and
  // names the marked cell by its text. Afterwards the texts of flows 0 and 1 have changed places.
  await choose(page, flow(1), '单元格交换位置')
  await choose(page, flow(0), '和"第二格"交换位置')
  await expect.poll(() => flow(0).innerText()).toBe('第二格')
  expect(await flow(1).innerText()).toBe('她说："别担心"')

  // The label at the side stands for its whole row. Pasting on the other label replaces the
  // totals, so total 2 must show what was pasted into flow 2 further up.
  await choose(page, sheet(page).getByText('流水', { exact: true }), '复制行')
  await choose(page, sheet(page).getByText('单列总结', { exact: true }), '粘贴行')
  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => row(page, 'totals').nth(2).innerText()).toBe('她说："别担心"')

  // Taken after the last change to the cells. Both the pasted sheet and the reloaded page are
  // compared with it.
  const copied = await columns(page)
  const menu = (at: number) => page.getByRole('button', { name: '表格操作' }).nth(at)
  await menu(0).click()
  await page.getByRole('menuitem', { name: '复制' }).click()
  // A second sheet is added before the first is deleted, so that there is one left to paste into.
  await page.getByRole('button', { name: '增加表格' }).first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => page.locator('.ls-pro').count()).toBeGreaterThan(1)
  await menu(0).click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // With the first sheet gone, the row helper finds the remaining one, whose first column differs
  // from the copy. Waiting for that keeps the paste from being aimed at the sheet that is about to
  // vanish, and keeps the next comparison from passing on the old one.
  await expect.poll(async () => (await columns(page))[0]).not.toBe(copied[0])
  await menu(0).click()
  await page.getByRole('menuitem', { name: '粘贴' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => columns(page)).toEqual(copied)
  await page.reload()
  await row(page, 'flows').first().waitFor()
  expect(await columns(page)).toEqual(copied)
})

walk(
  'a finger that rests on a cell opens its menu, and chooses nothing when it lifts',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, steps)
    // A normal tap presses and lifts in one go. Raw touch events through the DevTools protocol,
    // which Chromium offers, let the finger stay down.
    const finger = await page.context().newCDPSession(page)
    const { x, y } = (await row(page, 'flows').first().boundingBox())!
    const touchPoints = [{ x: x + 60, y: y + 60 }]
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
    await page.getByRole('menuitem', { name: '复制' }).waitFor()
    // The end of a touch is sent with an empty list of points, as no finger is left. The menu has
    // opened by now, so this lift could wrongly count as a tap on one of its entries.
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    // Gives a wrong choice time to happen. If the lift had chosen something, the menu would be
    // closed and the tap on its entry below would find nothing.
    await page.waitForTimeout(200)
    await page.getByRole('menuitem', { name: '复制' }).tap()
    await page.getByText('已复制').waitFor()
  },
)

walk('a chain grows by rings and keeps its texts', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, chain)
  const rings = sheet(page).locator('.ring')
  // The number of rings comes from the template, so later counts are compared with this one.
  const count = await rings.count()
  await write(page, sheet(page).locator('.stock .cell'), '手上有两万块')
  await write(page, sheet(page).locator('.variable .cell').first(), '房租涨了')
  await write(page, sheet(page).locator('.new .cell').first(), '搬去郊区')
  // Opens the menu of the ring at index 0. 后移 then moves that ring to index 1 together with the
  // texts written into it.
  await rings.first().click({ button: 'right' })
  await page.getByText('后移', { exact: true }).click()
  await expect.poll(() => sheet(page).locator('.new .cell').nth(1).innerText()).toBe('搬去郊区')
  await page.getByRole('button', { name: '增加一环' }).first().click()
  await expect.poll(() => rings.count()).toBe(count + 1)
  await saved(page, '搬去郊区')
  await page.reload()
  await rings.first().waitFor()
  expect(await rings.count()).toBe(count + 1)
  // Both texts of the moved ring are found at index 1, one before the reload and this one after
  // it. The stock stands once for the sheet and isn't moved with a ring.
  expect(await sheet(page).locator('.variable .cell').nth(1).innerText()).toBe('房租涨了')
  expect(await sheet(page).locator('.stock .cell').innerText()).toBe('手上有两万块')
})

walk('what is marked private shows to its author only', async ({ phone }) => {
  const mine = await phone(people.first)
  await newDocument(mine, steps)
  const flow = row(mine, 'flows').first()
  await write(mine, flow, '我很好')
  await key(mine, '设为私密').tap()
  // What stands there already stays open to everybody.
  await mine.getByText('已写的先选中').waitFor()
  // Typed after the mark was set, so this part is private while the text before it stays public.
  // The author sees both run together as one text.
  await mine.keyboard.type('其实很累')
  await saved(mine, '其实很累')
  await key(mine, '完成').tap()
  expect(await flow.innerText()).toBe('我很好其实很累')

  // The record of the document repeats the summary for lists, where anybody reads it.
  await write(mine, sheet(mine).locator('.long .cell').nth(1), '忙完了')
  await key(mine, '设为私密').tap()
  await mine.keyboard.type('想辞职')
  // The stored summary keeps the public words and puts an asterisk where the private ones stood.
  // Comparing the whole string makes the walk fail if any of the private words get into it.
  await expect.poll(() => storedText(mine)).toBe('<br /><p>忙完了*</p>')

  const theirs = await phone(people.second, await linkTo(mine))
  const seen = row(theirs, 'flows').first()
  await expect.poll(() => seen.innerText()).toBe('我很好*')
  await seen.tap()
  await theirs.getByText('不能修改其他人的内容').waitFor()
  // Checked after the notice has appeared, since a count doesn't wait and would be zero right
  // after the tap in any case.
  expect(await theirs.locator('.cell.open').count()).toBe(0)
  // A copy takes what this reader can see: the pasted text carries the asterisk and not the words
  // behind it.
  await choose(theirs, seen, '复制')
  await choose(theirs, row(theirs, 'flows').nth(1), '粘贴')
  await expect.poll(() => row(theirs, 'flows').nth(1).innerText()).toBe('我很好*')
})

/** What was typed is told once it shows. */
const shown = (page: Page) =>
  page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 20))))

walk('two texts for the same cell meet, and none is lost', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone)
  await write(mine, row(mine, 'flows').first(), '她先开口的')
  await saved(mine, '她先开口的')
  await write(theirs, row(theirs, 'flows').first(), '我先道的歉')
  await saved(theirs, '我先道的歉')
  // Returns an expectation that polls, so callers add the matcher and await it. Empty lines are
  // dropped, which leaves one entry for each text that shares the cell.
  const lines = (page: Page, name: 'heads' | 'flows') =>
    expect.poll(async () => {
      const text = await row(page, name).first().innerText()
      return text.split('\n').filter(Boolean)
    })
  await mine.reload()
  await lines(mine, 'flows').toEqual(['她先开口的', '我先道的歉'])

  // Who has the last word about the same words is for people to say. One of them hears nothing meanwhile.
  await theirs.context().setOffline(true)
  await write(mine, row(mine, 'heads').first(), '开头')
  await mine.keyboard.press('Control+a')
  await mine.keyboard.type('那天晚上')
  await saved(mine, '那天晚上')
  // From here their phone works offline on the old head: everything in the cell is selected and
  // replaced, just as on the other phone. Both have now changed the same words, which can't be
  // joined without asking.
  await write(theirs, row(theirs, 'heads').first(), '')
  await theirs.keyboard.press('Control+a')
  await theirs.keyboard.type('起')
  await shown(theirs)
  // Set up before the line comes back. Started afterwards, it could miss a response that arrives
  // at once, and the walk would hang.
  const heard = theirs.waitForResponse('**/newsExtField/**')
  await theirs.context().setOffline(false)
  await heard
  await theirs.keyboard.type('因') // in the same word, whatever stands there by now
  await key(theirs, '完成').tap() // the question waits for that
  await theirs.getByText('两段都留下').tap()
  await saved(theirs, '起因')
  // Keeping both puts the text that was stored first on the first line and their finished word on
  // the second, with both of its characters together.
  await lines(theirs, 'heads').toEqual(['那天晚上', '起因'])
})

walk(
  'who writes goes on writing while others move columns and write there too',
  async ({ phone }) => {
    const { mine, theirs } = await sharedDocument(phone)
    for (const page of [mine, theirs])
      await page.getByRole('button', { name: /同步/ }).first().tap()
    await write(mine, row(mine, 'flows').nth(2), '')
    // While the cell in column 2 is open on one phone, the other moves column 1 behind it. The
    // open cell now stands at index 1, and that is where the other phone writes later.
    await choose(theirs, row(theirs, 'heads').nth(1), '后移')
    // Forty different words, from '0，' to '39，'. Each can be looked for by itself later, and the
    // pauses spread them over at least four seconds, so changes from the other phone fall between
    // them.
    const words = Array.from({ length: 40 }, (_, at) => `${at}，`)
    for (const [at, word] of words.entries()) {
      await mine.keyboard.type(word)
      await mine.waitForTimeout(100)
      if (at === 20) await write(theirs, row(theirs, 'flows').nth(1), '我也在')
    }
    await saved(theirs, '39，')
    await saved(theirs, '我也在')
    const stored = (await storedCells(mine)).map(({ text }) => text).join('')
    // One occurrence splits the text into exactly two parts; one part means the word was lost,
    // three that it came twice. The look-behind keeps '9，' from being found inside '19，'.
    for (const word of words) expect(stored.split(new RegExp(`(?<!\\d)${word}`))).toHaveLength(2)
  },
)

walk('a member is mentioned from a cell, and the message leads there', async ({ phone }) => {
  const inCompany = async (mobile: string) => {
    const page = await phone(mobile, '/pages/home/index')
    const company = page.locator('.companies li', { hasText: '晨光读书会' })
    await company.getByText('切换').tap()
    // Waits until the company is marked as the current one. Leaving earlier could make the
    // document under the previous one.
    await company.getByText('当前').waitFor()
    return page
  }
  const mine = await inCompany(people.first)
  await newDocument(mine, steps, '一起想')
  const cell = row(mine, 'flows').nth(6)
  await write(mine, cell, '问问@周')
  await mine.getByRole('button', { name: '周一鸣' }).tap()
  await saved(mine, '问问@周一鸣')
  // Trimmed, because choosing a name may leave a blank behind it.
  expect((await cell.innerText()).trim()).toBe('问问@周一鸣')

  expect(await mine.locator('.mentions').count()).toBe(0)

  // Of what one writes for oneself nobody is told: the message would name it, and lead nowhere.
  await mine.goto('/pages/private/index')
  await mine.getByRole('button', { name: '流水说', exact: true }).tap()
  await mine.waitForURL('**/pages/think/*')
  await write(mine, row(mine, 'flows').nth(6), '别问@周')
  // Waiting for the save gives a list of names time to appear. Counting right after the typing
  // would give zero even if one was on its way.
  await saved(mine, '别问@周')
  expect(await mine.locator('.mentions').count()).toBe(0)
  // Messages belong to an organisation: the colleague hears of it once they work in the same one.
  const theirs = await inCompany(people.second)
  await theirs.getByText('林小满 【一起想】中@了你。').waitFor()
  await theirs.getByText('去处理').tap()
  const seen = row(theirs, 'flows').nth(6)
  await seen.waitFor()
  // Column 6 is the seventh of nine and lies outside a narrow screen at first. Its right edge gets
  // within 390 pixels when the sheet has been scrolled to it.
  await expect
    .poll(() => seen.evaluate((one) => one.getBoundingClientRect().right))
    .toBeLessThan(390)
})

walk('a slip of the thumb is undone', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, steps)
  const flow = row(page, 'flows').first()
  await write(page, flow, '留下')
  await page.waitForTimeout(1100) // the editor takes what follows within a second as one step
  await page.keyboard.type('多余')
  await key(page, '撤消').tap()
  await expect.poll(() => flow.innerText()).toBe('留下')
  await key(page, '恢复').tap()
  await expect.poll(() => flow.innerText()).toBe('留下多余')

  // A cell that was emptied and closed gets its text back.
  await page.keyboard.press('Control+a')
  await page.keyboard.press('Backspace')
  await key(page, '完成').tap()
  // Opens the cell again. The undo that follows has to reach back over the closing, to the moment
  // before the text was deleted.
  await flow.tap()
  await key(page, '撤消').tap()
  await expect.poll(() => flow.innerText()).toBe('留下多余')

  // What a paste took the place of comes back too.
  await key(page, '完成').tap()
  await page.evaluate(() => navigator.clipboard.writeText('别的'))
  // The cell is closed here, so the paste replaces its whole content, unlike a paste into an open
  // cell.
  await choose(page, flow, '粘贴')
  await expect.poll(() => flow.innerText()).toBe('别的')
  await page.getByRole('button', { name: '撤消' }).tap() // at hand without opening a cell
  await expect.poll(() => flow.innerText()).toBe('留下多余')
  await page.getByRole('button', { name: '恢复' }).tap()
  await expect.poll(() => flow.innerText()).toBe('别的')
  // Another cell is opened, in which nothing was written. Undo there still takes back the paste in
  // the first cell, so the steps belong to the sheet and not to the cell that is open.
  await row(page, 'flows').nth(1).tap()
  await key(page, '撤消').tap()
  await expect.poll(() => flow.innerText()).toBe('留下多余')
})

walk('a picture shows the whole sheet until it is tapped', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, steps)
  await page.getByRole('button', { name: '表格操作' }).first().click()
  await page.getByRole('menuitem', { name: '导出为图片' }).click()
  const picture = page.getByRole('dialog').locator('img')
  // The natural width is 0 until the image has loaded, so the poll waits for that as well. Nine
  // columns of 180 pixels make 1620, far more than a phone shows at once.
  await expect
    .poll(() => picture.evaluate((one: HTMLImageElement) => one.naturalWidth))
    .toBeGreaterThan(9 * 180)
  await page.waitForTimeout(700) // so soon it would be the second tap on what opened it
  await picture.tap()
  await picture.waitFor({ state: 'detached' })
})
