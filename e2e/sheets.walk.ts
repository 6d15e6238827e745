/*
 * Walks through editing in sheets: rows, columns, layers and petals, the keyboard and
 * half-composed words, the clipboard, undoing, and two people in one document. Most walks make a
 * new document from a template number, write with `write`, work through menus with `choose`, and
 * wait with `saved` before they reload or look at the store. `rows` turns the first sheet into
 * lines of text, so a change can be compared as a whole. With two people, `mine` and `theirs` are
 * two pages on the same document, and the order of their steps is the point.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import {
  choose,
  copyBoth,
  copyTable,
  endSeen,
  key,
  phoneKeyboard,
  saved,
  write,
} from './parts/cells'
import { newDocument, sharedDocument, storedCells } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

const single = 300102 // five classes and a closing row
const twoLevels = 300113 // two big columns with two small ones each
const layered = 300142 // two big layers with three rows each
const spiral = 300103

/**
 * A document may hold several sheets; the helpers here look at the first one.
 */
const sheet = (page: Page) => page.locator('.fc-pro').first()
/**
 * Rows are counted from zero through the whole sheet, across its layers: in `layered`, row 3 is
 * the first row of the second layer. Columns leave out the label.
 */
const cell = (page: Page, row: number, col: number) =>
  sheet(page).locator('.cells > .cell-line').nth(row).locator('.cell').nth(col)
const label = (page: Page, row: number) => sheet(page).locator('.row-heads .cell').nth(row)
const head = (page: Page, text: string) =>
  sheet(page).locator('.heads .cell').getByText(text, { exact: true })

/** The rows as one reads them, each after its label. */
async function rows(page: Page): Promise<string[]> {
  const labels = await sheet(page).locator('.row-heads .cell').allInnerTexts()
  const lines = await sheet(page).locator('.cells > .cell-line').all()
  const texts = await Promise.all(lines.map((line) => line.locator('.cell').allInnerTexts()))
  // Labels and lines are paired by position, so each label needs its line of cells. A row of four
  // empty cells reads as the label and four bars.
  return labels.map((name, at) => [name, ...texts[at]!].map((text) => text.trim()).join('|'))
}

async function reload(page: Page) {
  await page.reload()
  // Waits for a cell in a row, which a sheet of circles may not have; its walk waits for a petal
  // instead.
  await cell(page, 0, 0).waitFor()
}

walk('rows come and columns move, and each text stays under its head', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, twoLevels)
  for (const [at, text] of ['塞车', '迟到', '赖床', '怕人说'].entries()) {
    await write(page, cell(page, 0, at), text)
  }
  await saved(page, '怕人说')
  await choose(page, label(page, 0), '增加行', '增加3行')
  // Five rows and three new ones.
  await expect.poll(() => sheet(page).locator('.row-heads .cell').count()).toBe(8)

  // There and back, again and again: places between two neighbours get narrower each time.
  for (let round = 0; round < 4; round++) {
    // Moving the second column forward swaps it with the first; doing the same to the other one
    // restores the order. The texts must follow each time.
    await choose(page, head(page, '影响'), '前移')
    await expect.poll(async () => (await rows(page))[0]).toBe('小问题一|迟到|塞车|赖床|怕人说')
    await choose(page, head(page, '现象'), '前移')
    await expect.poll(async () => (await rows(page))[0]).toBe('小问题一|塞车|迟到|赖床|怕人说')
  }
  // One move more, so that the order compared after the reload isn't the one the sheet began with.
  await choose(page, head(page, '影响'), '前移')
  await expect.poll(async () => (await rows(page))[0]).toBe('小问题一|迟到|塞车|赖床|怕人说')
  const before = await rows(page)
  await reload(page)
  expect(await rows(page)).toEqual(before)
  expect(before).toHaveLength(8)
  const heads = await sheet(page).locator('.heads .cell').allInnerTexts()
  // The big column is named before its two small ones, which now stand in the new order.
  expect(heads.slice(0, 3)).toEqual(['看得见的', '影响', '现象'])
})

walk(
  'cells deleted in two layers leave all rows whole; a row changes its layer',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, layered)
    for (const [row, text] of [
      [0, '一'],
      [3, '二'],
    ] as const) {
      // Fills the first row of each layer with three texts, such as 一0, 一1 and 一2.
      for (let col = 0; col < 3; col++) await write(page, cell(page, row, col), `${text}${col}`)
    }
    await saved(page, '二2')
    for (const [row, text] of [
      [0, '一'],
      [3, '二'],
    ] as const) {
      await choose(page, cell(page, row, 0), '删除')
      await page.getByRole('button', { name: '确定' }).click()
      // The cells after the deleted one move left, so the text with 1 is now first and the last
      // cell is empty. Waiting for it keeps the second deletion from starting too early.
      await expect.poll(() => cell(page, row, 0).innerText()).toBe(`${text}1`)
    }
    // The row goes to the end of the other layer: of six rows, the first layer keeps two and the
    // second has four.
    await choose(page, label(page, 0), '移至', '对方那边')
    const expected = [
      '感受|||',
      '需要|||',
      '看到的事|二1|二2|',
      '感受|||',
      '需要|||',
      '看到的事|一1|一2|',
    ]
    await expect.poll(() => rows(page)).toEqual(expected)
    await reload(page)
    expect(await rows(page)).toEqual(expected)
  },
)

walk('a sheet changes its kind and keeps its texts', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  await choose(page, label(page, 4), '增加行', '增加1行')
  await choose(page, label(page, 4), '增加行', '增加1行')
  await expect.poll(() => sheet(page).locator('.row-heads .cell').count()).toBe(8)
  // Seven of the eight rows get a text in their second column; the closing row stays empty.
  for (let row = 0; row < 7; row++) await write(page, cell(page, row, 1), `第${row}格`)
  await saved(page, '第6格')

  const change = async (kind: string) => {
    await page.getByRole('button', { name: '表格操作' }).first().click()
    await page.getByRole('menuitem', { name: '切换表格样式' }).click()
    await page.getByRole('menuitem', { name: kind }).click()
  }
  // Part 0 is the label and part 1 the first column, so part 2 is the column that was filled.
  const texts = async () => (await rows(page)).map((line) => line.split('|')[2])
  const wanted = Array.from({ length: 7 }, (_, row) => `第${row}格`)
  await change('双层表')
  await sheet(page).getByText('大层3').waitFor()
  const lines = sheet(page).locator('.row-heads')
  const sizes = await lines.evaluateAll((all) => all.map((one) => one.childElementCount))
  // Seven rows in layers of three leave one for the third layer. The empty closing row isn't among
  // them.
  expect(sizes).toEqual([3, 3, 1])
  expect(await texts()).toEqual(wanted)

  await change('双列表')
  await sheet(page).getByText('大标题1').waitFor()
  // Counted before the reload, to see that the change of kind leaves no sheet that turns up or
  // vanishes later.
  const count = await page.locator('.fc-pro').count()
  await reload(page)
  // The new kind may have further rows, so the first seven are compared.
  expect((await texts()).slice(0, 7)).toEqual(wanted)
  expect(await page.locator('.fc-pro').count()).toBe(count)
})

walk('six cells are emptied, brought back and emptied again', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  for (let at = 0; at < 6; at++) {
    // Two cells to a row: 5 becomes row 2, column 1.
    await write(page, cell(page, at >> 1, at & 1), `旧事${at}`)
  }
  await saved(page, '旧事5')
  const filled = (await rows(page)).slice(0, 3)
  // Asks the store and not the screen, and looks just for the texts written here, as the template
  // has texts of its own.
  const stored = async () => (await storedCells(page)).filter(({ text }) => text.includes('旧事'))
  const before = await stored()

  await choose(page, cell(page, 0, 0), '多选')
  // The first cell and this one are opposite corners: three rows by two columns make the six
  // cells.
  await cell(page, 2, 1).tap()
  await page.getByText('6格').waitFor()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('删除成功').waitFor()
  // Asked once, without polling: when the notice shows, the store has to be up to date already.
  expect((await stored()).length).toBe(0)
  await page.getByRole('button', { name: '撤消' }).click()
  await page.getByText('撤销成功').waitFor()
  expect((await rows(page)).slice(0, 3)).toEqual(filled)
  // Texts and their order must be as before.
  expect((await stored()).map(({ text }) => text)).toEqual(before.map(({ text }) => text))
  await page.getByRole('button', { name: '恢复' }).click()
  await page.getByText('恢复成功').waitFor()
  expect((await stored()).length).toBe(0)
})

walk('with a keyboard one goes from cell to cell, and out of the table', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, twoLevels)
  await write(page, cell(page, 0, 2), '一')
  for (const text of ['二', '三']) {
    // The first Tab goes to the fourth and last column, the second on to the first cell of the
    // next row.
    await page.keyboard.press('Tab')
    await page.keyboard.type(text)
  }
  // Back to the cell with 二, with the caret behind its text, so the next letter is added and
  // nothing is replaced.
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.type('又')
  await page.keyboard.press('Control+z')
  // Undoing takes back the one letter typed here, not what was written in the cell before.
  await expect.poll(async () => (await rows(page))[0]).toBe('小问题一|||一|二')
  await page.keyboard.press('Control+y')
  await page.keyboard.press('Escape')
  // Escape closes the cell and keeps what was typed; the texts are compared after that.
  await expect.poll(() => page.locator('.cell.open').count()).toBe(0)
  expect((await rows(page)).slice(0, 2)).toEqual(['小问题一|||一|二又', '小问题二|三|||'])

  await write(page, label(page, 1), '堵车')
  // From a label, Tab leads to the first cell of its row, where writing goes on behind 三.
  await page.keyboard.press('Tab')
  await page.keyboard.type('绕路')
  await expect.poll(async () => (await rows(page))[1]).toBe('堵车|三绕路|||')
})

walk('copied cells are pasted where the finger tapped last', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  await write(page, cell(page, 0, 0), '左')
  await write(page, cell(page, 0, 1), '右')
  await choose(page, cell(page, 0, 0), '多选')
  await cell(page, 0, 1).tap()
  await page.getByText('2格').waitFor()
  await key(page, '复制').tap()
  await page.getByText('复制成功').waitFor()
  // Two taps in a row: the second replaces the first as the target, so the count says one cell,
  // not two.
  await cell(page, 1, 1).tap()
  await cell(page, 2, 0).tap()
  await page.getByText('1格').waitFor()
  await key(page, '粘贴').tap()
  // Pasting begins at the chosen cell and runs to the right as it was copied, so the second text
  // lands in column 1.
  await expect.poll(() => cell(page, 2, 1).innerText()).toBe('右')
  expect(await cell(page, 2, 0).innerText()).toBe('左')
  expect(await cell(page, 0, 0).innerText()).toBe('左')
  // The cell that was tapped and left again has got nothing.
  expect(await cell(page, 1, 1).innerText()).toBe('')
})

walk(
  'a tap puts the caret where the finger came down, and the next cell is one tap away',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, single)
    const first = cell(page, 0, 0)
    await write(page, first, '一二三四五六')
    // Writing here closes the first cell, so the tap below has to open it and place the caret at
    // once.
    await write(page, cell(page, 1, 0), '下一格')
    // Measured at the paragraph, not the cell, so that padding doesn't count. The tap at 49 is one
    // pixel beyond three letters, 3 × 16 = 48.
    const text = (await first.locator('p').boundingBox())!
    // Three letters of 16 px from the start.
    await page.touchscreen.tap(text.x + 49, text.y + text.height / 2)
    await page.locator('.cell.open').getByText('一二三四五六').waitFor()
    await page.keyboard.type('，')
    await expect.poll(() => first.innerText()).toBe('一二三，四五六')
    await saved(page, '一二三，四五六')
    // Opening the upper cell has left the lower one as it was.
    expect(await cell(page, 1, 0).innerText()).toBe('下一格')
  },
)

walk('the caret comes down where the finger did, and is seen', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  const line = '一二三四五六七八九'
  // 27 letters, which wrap into several lines in the narrow cell.
  await write(page, cell(page, 1, 0), line.repeat(3))
  await write(page, cell(page, 0, 0), '先')
  const { compose } = await phoneKeyboard(page)
  // Long enough to make the upper row higher once it is set down, and still unfinished when the
  // finger comes.
  await compose('yi ge hen chang hen chang de ci')
  // The word is done with this tap: its row grows and pushes the next one down.
  const text = (await cell(page, 1, 0).locator('p').boundingBox())!
  // Eight pixels above the bottom is in the last line, and 49 from the left is after its third
  // letter: the comma belongs behind letter 21, which is 2 × 9 + 3.
  await page.touchscreen.tap(text.x + 49, text.y + text.height - 8)
  await page.locator('.cell.open').getByText(line).waitFor()
  await page.keyboard.type('，')
  await expect
    .poll(() => cell(page, 1, 0).innerText())
    .toBe(`${line.repeat(2)}一二三，四五六七八九`)

  // Forty lines are more than the window holds, so the page must scroll to where the caret ends
  // up.
  const lines = Array.from({ length: 40 }, (_, at) => `第${at}行`).join('\n')
  await page.evaluate((pasted) => navigator.clipboard.writeText(pasted), lines)
  await cell(page, 2, 0).tap()
  await page.keyboard.press('ControlOrMeta+v')
  const end = page.locator('.cell.open').getByText('第39行')
  const bar = (await page.getByRole('toolbar').boundingBox())!
  await expect
    .poll(async () => {
      const box = (await end.boundingBox())!
      // The last line has to be wholly between the top of the window and the toolbar, which would
      // otherwise cover it.
      return box.y > 0 && box.y + box.height <= bar.y
    })
    .toBe(true)
})

walk(
  'a long text in a petal stays above the keys, and so does what takes it back',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, spiral)
    const petal = page.locator('.petal .cell').first()
    await petal.tap()
    await page.locator('.cell.open').waitFor()
    // The window gets lower, as it does when a phone's keys come up.
    await page.setViewportSize({ width: 390, height: 500 })
    const lines = Array.from({ length: 40 }, (_, at) => `第${at}行`).join('\n')
    await page.evaluate((pasted) => navigator.clipboard.writeText(pasted), lines)
    await page.keyboard.press('ControlOrMeta+v')
    const isSeen = () => endSeen(page)
    await expect.poll(isSeen).toBe(true)
    const undo = (await key(page, '撤消').boundingBox())!
    // The one button must end before the other begins, or it would lie under it and couldn't be
    // tapped.
    expect(undo.x + undo.width).toBeLessThanOrEqual((await key(page, '完成').boundingBox())!.x)
    await page.setViewportSize({ width: 844, height: 190 }) // the phone is turned
    // With 190 px of height there is little left for the text, and its end must still be seen.
    await expect.poll(isSeen).toBe(true)
  },
)

walk(
  'at a desk one goes on writing after selecting with the mouse, and in a smaller window',
  async ({ phone }) => {
    const page = await phone(people.first)
    await page.setViewportSize({ width: 1280, height: 800 })
    await newDocument(page, single)
    await write(page, cell(page, 0, 3), '一二三')
    const open = page.locator('.cell.open')
    const box = (await open.boundingBox())!
    const middle = box.y + box.height / 2
    // The drag starts inside the cell at its right and ends 80 px beyond its left edge, so the
    // button is let go outside the cell. The selection has to hold and the cell to stay open.
    await page.mouse.move(box.x + box.width - 20, middle)
    await page.mouse.down()
    await page.mouse.move(box.x - 80, middle, { steps: 4 })
    await page.mouse.up()
    await page.keyboard.type('四')
    // The typed letter replaces the selected text, which shows that the keys still go to this
    // cell.
    await expect.poll(() => open.innerText()).toBe('四')
    await page.setViewportSize({ width: 600, height: 800 })
    // The cell in the fourth column lay far to the right in the wide window; in one of 600 px it
    // has to come into view without being tapped again.
    await expect.poll(async () => (await open.boundingBox())!.x).toBeLessThan(500)
  },
)

walk('who types goes on in the same place while others delete rows', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone, single)
  // From here on, what the other person changes is shown on this page by itself.
  await mine.getByRole('button', { name: '实时同步' }).click()
  await write(mine, cell(mine, 1, 0), '早上先去跑步，')
  const remove = async () => {
    await choose(theirs, label(theirs, 0), '删除行', '删除当前行')
    await theirs.getByRole('button', { name: '确定' }).click()
  }
  const labels = sheet(mine).locator('.row-heads .cell')
  await remove()
  // Six rows less one. The cell being written in has moved from row 1 to row 0, and the caret with
  // it.
  await expect.poll(() => labels.count()).toBe(5)
  await mine.keyboard.type('再吃早饭')
  await saved(mine, '早上先去跑步，再吃早饭')
  // Row 0 is now the very row that is being written in.
  await remove()
  // They hadn't seen what was written there.
  await theirs.getByRole('button', { name: '删除', exact: true }).click()
  // With its row gone the cell can't stay open, so its tools go as well.
  await mine.getByRole('toolbar').waitFor({ state: 'detached' })
})

walk('where one writes stays under the finger while others add rows', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone, single)
  // Small enough that the added rows don't fit and the page has to scroll to make up for them.
  await mine.setViewportSize({ width: 320, height: 400 })
  await mine.getByRole('button', { name: '实时同步' }).click()
  await write(mine, cell(mine, 2, 0), '早上')
  // Rounded, since scrolling can leave fractions of a pixel.
  const top = async () => Math.round((await mine.locator('.cell.open').boundingBox())!.y)
  const before = await top()
  await choose(theirs, label(theirs, 0), '增加行', '增加3行')
  // The three rows come in above the open cell, making nine. Without a correction the cell would
  // be pushed down by their height.
  await expect.poll(() => sheet(mine).locator('.row-heads .cell').count()).toBe(9)
  expect(await top()).toBe(before)
})

walk('a question that opens by itself waits until the cell is closed', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone, single)
  await write(mine, cell(mine, 0, 0), '昨晚没睡好')
  // Has to be stored before the network goes, so that the other person deletes a row with a known
  // text in it.
  await saved(mine, '昨晚没睡好')
  await mine.context().setOffline(true)
  await choose(theirs, label(theirs, 0), '删除行', '删除当前行')
  await theirs.getByRole('button', { name: '确定' }).click()
  await theirs.getByText('这里刚有人写了').waitFor()
  await theirs.getByRole('button', { name: '删除', exact: true }).click()
  // Another cell is opened before the news of the deletion can arrive.
  await write(mine, cell(mine, 2, 0), '今天')
  await mine.context().setOffline(false)
  // The deletion is carried out at once, while the question about the lost text is held back.
  await expect.poll(() => sheet(mine).locator('.row-heads .cell').count()).toBe(5)
  await mine.keyboard.type('早点睡')
  await saved(mine, '今天早点睡')
  // Checked after typing and saving: a dialog would have taken the keys away from the cell.
  expect(await mine.getByText('这一格已经不在了').count()).toBe(0)
  await key(mine, '完成').tap()
  await mine.getByText('这一格已经不在了').waitFor()
})

walk('circles grow, and petals keep what was written', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, spiral)
  const circles = sheet(page).locator('.circle')
  const petals = circles.first().locator('.petal')
  // Both counts depend on the template, so they are taken first and compared as one more.
  const count = await petals.count()
  const all = await circles.count()
  await write(page, petals.first(), '先睡够')
  // In the open cell a long press selects text, as everywhere.
  await page.getByRole('button', { name: '单元格操作' }).tap()
  await page.getByRole('menuitem', { name: '增加旋瓣' }).click()
  await expect.poll(() => petals.count()).toBe(count + 1)
  await choose(page, circles.first().locator('.theme'), '增加圈')
  await expect.poll(() => circles.count()).toBe(all + 1)
  await saved(page, '先睡够')
  await page.reload()
  await petals.first().waitFor()
  // After the reload the text is in the same petal, and the new petal is still there besides the
  // new circle.
  expect(await petals.first().innerText()).toBe('先睡够')
  expect(await petals.count()).toBe(count + 1)
  expect(await circles.count()).toBe(all + 1)

  await petals.first().tap()
  await page.keyboard.press('Control+a')
  // Emptied through the keyboard and then closed, so the petal has no text left to give it a size.
  await page.keyboard.press('Backspace')
  await key(page, '完成').tap()
  await write(page, petals.first(), '再说') // an empty petal is tapped like any other
})

walk('the address of a page in a cell leads there', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  // Built from the page's own address, so that it leads to the same site wherever the walk runs.
  await write(page, cell(page, 0, 0), new URL('/pages/login/login', page.url()).href)
  await key(page, '完成').tap()
  // Two cells are left selected on purpose when the link is followed.
  await choose(page, cell(page, 1, 0), '多选')
  await cell(page, 1, 1).tap()
  await page.getByRole('link', { name: '打开关联的思考' }).tap()
  await page.waitForURL('**/pages/login/login')
  // Keys pressed there aren't for the cells chosen here.
  await page.keyboard.press('Delete')
  // Something that must not appear can't be waited for, so it's given a moment to do so.
  await page.waitForTimeout(300)
  expect(await page.getByText('确定要删除选中内容吗？').count()).toBe(0)
})

walk('what others write redraws one cell, and who types is not disturbed', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone, single)
  await mine.getByRole('button', { name: '实时同步' }).click()
  await write(mine, cell(mine, 0, 0), '我在写')
  // My own text has to be settled before the watching starts, or its redrawing would be counted
  // too.
  await saved(mine, '我在写')

  await mine.evaluate(() => {
    const changed = new Set<string>()
    // Hung on the window, where the later call can find it again.
    Object.assign(window, { changed })
    const note = (node: Node) => {
      // A text node has no `closest`, so the search starts from its parent.
      const cell =
        (node as Element).closest?.('[data-k]') ?? node.parentElement?.closest('[data-k]')
      // A change outside of a cell is noted by the name of its node, so that a redraw of the whole
      // sheet shows up in the comparison as well.
      changed.add((cell as HTMLElement | null)?.dataset.k ?? node.nodeName)
    }
    const observer = new MutationObserver((records) =>
      records.forEach(({ target }) => note(target)),
    )
    // Nodes added or taken away are noted, at whatever depth; changed attributes and letters
    // changed in place are not.
    observer.observe(document.querySelector('.fc-pro')!, { childList: true, subtree: true })
  })
  await write(theirs, cell(theirs, 2, 1), '我也在写')
  await cell(mine, 2, 1).getByText('我也在写').waitFor()
  const key = await cell(mine, 2, 1).getAttribute('data-k')
  // A set doesn't come out of the browser as such, so it is turned into a list.
  const changed = await mine.evaluate(() => [
    ...(window as unknown as { changed: Set<string> }).changed,
  ])
  // Exactly the one cell the other person wrote in. My open cell isn't in the list either, so it
  // wasn't drawn anew.
  expect(changed).toEqual([key])
  await mine.keyboard.type('，还没完')
  await expect.poll(() => cell(mine, 0, 0).innerText()).toBe('我在写，还没完')
})

walk('formats are kept, and text from elsewhere comes in clean', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  const tool = (name: string) => key(page, name)
  await write(page, cell(page, 0, 0), '平常')
  // No text is selected: the tool works on what is typed next, so 平常 stays plain.
  await tool('加粗').tap()
  await page.keyboard.type('要紧')
  // Added to the bold that is still on, so the last word is both.
  await tool('标红').tap()
  await page.keyboard.type('很急')
  await page.keyboard.press('Enter')
  await tool('序号').tap()
  await page.keyboard.type('先打电话')
  await saved(page, '先打电话')

  await page.evaluate(() => {
    // Foreign colours, a picture with a handler and a script stand around a few words. The words,
    // the bold and the picture are to be kept, the rest dropped.
    const html =
      '<p style="color:#999;background:#fff;font-size:40px">外面的<b>文字</b>' +
      '<img src="x" onerror="document.title=\'坏\'"><script>document.title="坏"</script></p>'
    return navigator.clipboard.write([
      new ClipboardItem({ 'text/html': new Blob([html], { type: 'text/html' }) }),
    ])
  })
  await cell(page, 1, 0).tap()
  await page.keyboard.press('ControlOrMeta+v')
  await saved(page, '外面的')

  // By the menu, too: an answer of the AI shows no marks.
  await copyBoth(
    page,
    '<p><b>先看</b><img src="https://example.com/1.png"></p><ol><li>再睡</li></ol>',
    '**先看**\n\n1. 再睡',
  )
  await choose(page, cell(page, 2, 0), '粘贴')
  await saved(page, '再睡')

  const stored = await storedCells(page)
  // Finds the stored cell by a piece of its text, or gives undefined, which fails the comparison.
  const html = (text: string) => stored.find((one) => one.text.includes(text))?.text
  expect(html('先打电话')).toBe(
    '<p>平常<strong>要紧</strong><strong style="color: rgb(192, 0, 0);">很急</strong></p>' +
      "<ol><li style='margin-bottom:0.3em'>先打电话</li></ol>",
  )
  // The picture's address begins with a slash once it is stored.
  expect(html('外面的')).toContain('外面的<strong>文字</strong><img src="/')
  expect(html('外面的')).not.toMatch(/style|script|onerror|<br>/)
  // The pattern is tied to both ends, so neither the picture nor the asterisks of the plain
  // version can be left in. A style on the list item is allowed.
  expect(html('再睡')).toMatch(/^<p><strong>先看<\/strong><\/p><ol><li[^>]*>再睡<\/li><\/ol>$/)
  await reload(page)
  // The last bold piece is the inner one, with the colour.
  expect(await cell(page, 0, 0).locator('strong').last().innerText()).toBe('很急')
  await cell(page, 0, 0).tap()
  await page.keyboard.type('！')
  await saved(page, '！')
  // The cell was read back, opened and changed once more; the bold around the old word must have
  // survived that.
  expect((await storedCells(page)).find((one) => one.text.includes('！'))?.text).toContain(
    '很急</strong>',
  )
})

walk('words that are half composed stay when the cell closes', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  const { accept, compose } = await phoneKeyboard(page)
  await write(page, cell(page, 0, 0), '先')
  await compose('shui')
  // A further state of the same word, not a second one: it takes the place of 「shui」.
  await compose('shuijiao')
  // The cell is closed while the word is still being composed, and its letters must stay as they
  // are, once and not twice.
  await key(page, '完成').tap()
  await expect.poll(() => cell(page, 0, 0).innerText()).toBe('先shuijiao')

  await cell(page, 1, 0).tap()
  await sheet(page).locator('.cell.open').waitFor()
  await compose('zaoqi')
  // This time the tap on another cell ends the word, and the next text must go to the new cell.
  await cell(page, 2, 0).tap()
  await expect.poll(() => cell(page, 1, 0).innerText()).toBe('zaoqi')
  await page.keyboard.type('散步')
  // The three cells were closed in different ways, and each text has to reach the store.
  await saved(page, '散步')
  await saved(page, 'zaoqi')
  await saved(page, 'shuijiao')

  // What is written after the tap is private, however the word before it ended.
  await compose('hello')
  await key(page, '设为私密').tap()
  await page.keyboard.type('悄悄话')
  const own = sheet(page).locator('.cell.open s')
  // Private text stands in an `s`. The word composed before the tap isn't in it.
  await expect.poll(() => own.allInnerTexts()).toEqual(['悄悄话'])
  // Also when all of it was deleted, letter by letter or to be composed anew.
  for (let left = 3; left; left--) await page.keyboard.press('Backspace')
  await compose('n')
  // Composing is given up and begun again, with nothing in between to hold the mark.
  await compose('')
  await compose('ni')
  await accept('你')
  await expect.poll(() => own.allInnerTexts()).toEqual(['你'])
})

walk(
  'cells, rows and sheets are copied and pasted, pieces of a spreadsheet too',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, single)
    // The first four rows and their first two cells, without labels: the part this walk changes.
    const body = async () =>
      (await rows(page)).slice(0, 4).map((line) => line.split('|').slice(1, 3))
    const at = (row: number, col = 0) => cell(page, row, col)
    await write(page, at(0), '甲')
    await write(page, at(0, 1), '乙')
    await choose(page, at(0), '剪切')
    // The text leaves its old cell when it is pasted, and 乙 beside it doesn't move up.
    await choose(page, at(2), '粘贴')
    await expect.poll(body).toEqual([
      ['', '乙'],
      ['', ''],
      ['甲', ''],
      ['', ''],
    ])
    await choose(page, at(0, 1), '复制')
    // Inserting makes room: 甲 moves one cell to the right, where pasting would have replaced it.
    await choose(page, at(2), '插入')
    await expect.poll(body).toEqual([
      ['', '乙'],
      ['', ''],
      ['乙', '甲'],
      ['', ''],
    ])
    await choose(page, label(page, 2), '复制行')
    await choose(page, label(page, 3), '粘贴行')
    // A whole row is replaced, so the page asks first.
    await page.getByRole('button', { name: '确定' }).click()
    await expect.poll(body).toEqual([
      ['', '乙'],
      ['', ''],
      ['乙', '甲'],
      ['乙', '甲'],
    ])
    // Tabs part the columns and line breaks the rows, which makes two by two cells. The tags are
    // plain text here and must be shown as letters, not turn into bold.
    await page.evaluate(() => navigator.clipboard.writeText('1\t2\n3\t<b>4</b>'))
    await choose(page, at(0), '粘贴')
    const pasted = [
      ['1', '2'],
      ['3', '<b>4</b>'],
      ['乙', '甲'],
      ['乙', '甲'],
    ]
    await expect.poll(body).toEqual(pasted)

    const ofSheet = async (name: string) => {
      await page.getByRole('button', { name: '表格操作' }).first().click()
      await page.getByRole('menuitem', { name, exact: true }).click()
    }
    // The copy looks the same as the original, so the text can't tell when the paste is done. A
    // pasted sheet has new keys, and the first one is watched for that.
    const title = await sheet(page).locator('[data-k]').first().getAttribute('data-k')
    await ofSheet('复制')
    await ofSheet('粘贴')
    await page.getByRole('button', { name: '确定' }).click()
    await expect
      .poll(() => sheet(page).locator('[data-k]').first().getAttribute('data-k'))
      .not.toBe(title)
    expect(await body()).toEqual(pasted)
  },
)

walk('a cut cell waits until it has found its place', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  const column = async () => (await rows(page)).slice(0, 4).map((line) => line.split('|')[1])
  const at = (row: number) => cell(page, row, 0)
  // Overwrites the clipboard from outside, as copying in another app would.
  const copyElsewhere = () => page.evaluate(() => navigator.clipboard.writeText('别处的话'))
  await write(page, at(0), '只在这里')
  await page.getByRole('button', { name: '完成' }).click()
  await choose(page, at(0), '剪切')
  await copyElsewhere()
  await choose(page, at(1), '粘贴')
  await choose(page, at(2), '插入')
  // Pasting takes the newer text from the clipboard, while inserting still finds the cell that was
  // cut. It has left row 0 and is nowhere twice.
  await expect.poll(column).toEqual(['', '别处的话', '只在这里', ''])
  await at(2).click({ button: 'right' })
  // The menu must be open before one can say that an entry is missing from it. With the cut cell
  // put down, there is nothing left to insert.
  await page.getByRole('menuitem', { name: '剪切' }).waitFor()
  expect(await page.getByRole('menuitem', { name: '插入' }).count()).toBe(0)
  await page.keyboard.press('Escape')

  // A column of a spreadsheet fills the cells downwards.
  await copyTable(page, [['一'], ['二'], ['三']])
  // Starts in row 1, so the three texts fill rows 1 to 3 and replace both that were there.
  await at(1).tap()
  await page.locator('.cell.open').waitFor()
  await page.keyboard.press('Control+V')
  await expect.poll(column).toEqual(['', '一', '二', '三'])
})

walk('a piece of a spreadsheet is pasted, taken back and pasted again', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, single)
  await write(page, cell(page, 0, 0), '旧的一格')
  // Makes a cell of two lines, so that undoing has to bring back more than a single line of text.
  await page.keyboard.press('Enter')
  await page.keyboard.type('第二行')
  await saved(page, '第二行')
  // Key and text together, sorted, so that the order in which the store lists the cells plays no
  // part.
  const stored = async () => (await storedCells(page)).map(({ k, text }) => `${k} ${text}`).sort()
  const before = await stored()

  await copyTable(page, [
    ['早餐', '12'],
    ['午餐', '30'],
    ['晚餐', '25'],
  ])
  // Pasted while the cell is open: the piece isn't put into its text but spread over three rows
  // and two columns from there.
  await page.keyboard.press('Control+V')
  const filled = ['早餐|12', '午餐|30', '晚餐|25']
  const shown = async () =>
    (await rows(page)).slice(0, 3).map((line) => line.split('|').slice(1, 3).join('|'))
  await expect.poll(shown).toEqual(filled)
  await saved(page, '晚餐')

  await page.getByRole('button', { name: '撤消' }).click()
  await page.getByText('撤销成功').waitFor()
  // One step back undoes the whole paste. The store must again hold the same texts under the same
  // keys, with no empty cells left over.
  await expect.poll(stored).toEqual(before)
  await page.getByRole('button', { name: '恢复' }).click()
  await page.getByText('恢复成功').waitFor()
  await expect.poll(shown).toEqual(filled)
})

walk('cells are chosen in one sheet at a time, and labels keep their colour', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, twoLevels)
  // The second sheet of the document, while `cell` and `label` go on meaning the first.
  const other = page.locator('.fc-pro').nth(1)
  const cells = other.locator('.cells > .cell-line').first().locator('.cell')
  const name = other.locator('.row-heads .cell').first()
  // The colour as it is drawn, whatever rule it comes from.
  const ground = () => name.evaluate((label) => getComputedStyle(label).backgroundColor)
  const before = { name: await name.innerText(), ground: await ground() }
  await write(page, cells.first(), '急')
  await key(page, '完成').tap()
  // Leaves a cell open in the first sheet while the selection is made in the second.
  await write(page, cell(page, 2, 0), '还开着')

  // The open cell closes, and its tools leave room for those of the selection.
  await choose(page, cells.first(), '多选')
  // A label can be chosen together with cells and counts as one.
  await name.tap()
  await page.getByText('2格').waitFor()
  await key(page, '剪切').tap()
  await expect.poll(() => name.innerText()).toBe('')
  // Cutting takes the label's text, not its colour.
  expect(await ground()).toBe(before.ground)
  await key(page, '撤消').tap()
  await expect.poll(() => name.innerText()).toBe(before.name)
  expect(await cells.first().innerText()).toBe('急')
  // Neither cutting nor undoing in the second sheet has touched the cell that was open in the
  // first.
  expect(await cell(page, 2, 0).innerText()).toBe('还开着')
})
