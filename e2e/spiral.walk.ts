/*
 * Plays four walks through a spiral of habits in a real browser, from weaving its petals to
 * checking in and coming back. Each walk gets its page from `phone`, makes a fresh document with
 * `newSpiral` and then works by the names a user sees. The order inside a walk matters, because a
 * petal is checked in after the spiral was started, and later figures count what earlier steps
 * did. Values that change after a tap are polled, while a bare `count()` stands behind a wait or a
 * poll.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { linkTo, newSpiral } from './parts/documents'
import { people } from './stand'
import { plainWalk, walk } from './walk'

/**
 * The name has to match whole, and the first match is taken, because Playwright refuses to tap
 * when a locator finds several buttons.
 */
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).first().tap()
/**
 * Finds the row by its label and gives back the text beside it, so figures are compared as '1' and
 * not as a number.
 */
const figure = (page: Page, name: string) =>
  page.locator('dl').first().locator('div', { hasText: name }).locator('dd').textContent()

plainWalk('a habit is woven, started and checked in by two people', async ({ phone }) => {
  const mine = await phone(people.first)
  await newSpiral(mine, 179706, '早睡早起')
  await mine.getByRole('button', { name: '早睡', exact: true }).click({ button: 'right' })
  await mine.getByRole('menuitem', { name: '编织螺旋' }).tap()
  await mine.getByRole('tab', { name: '旋瓣3' }).tap()
  await tap(mine, '删除')
  await tap(mine, '确定')
  // With the third petal gone, this goes into the petal that is open now; after the reload it is
  // looked for under 旋瓣2.
  await mine.getByPlaceholder('请输入主题...').fill('关灯')
  await mine.goBack() // a slip of the finger
  await mine.getByText('改过的旋瓣还没有保存').waitFor()
  await mine.goBack() // it closes the question, too
  await mine.getByText('改过的旋瓣还没有保存').waitFor({ state: 'hidden' })
  await expect.poll(() => mine.getByPlaceholder('请输入主题...').inputValue()).toBe('关灯')
  await mine.reload() // what was woven so far waits on the phone
  await mine.getByRole('button', { name: '早睡', exact: true }).click({ button: 'right' })
  await mine.getByRole('menuitem', { name: '编织螺旋' }).tap()
  await mine.getByRole('tab', { name: '旋瓣2' }).tap()
  await expect.poll(() => mine.getByPlaceholder('请输入主题...').inputValue()).toBe('关灯')
  // `count()` doesn't wait, so it comes after the poll that shows the editor is filled again.
  expect(await mine.getByRole('tab', { name: '旋瓣3' }).count()).toBe(0)
  await tap(mine, '确认')
  await tap(mine, '开始螺旋')
  await tap(mine, '确定')
  await mine.getByRole('button', { name: '早起还没有打开' }).waitFor()

  const theirs = await phone(people.second, await linkTo(mine))
  // Two people do two different petals. The next ring stays closed until both are done, so neither
  // check-in would open it alone.
  for (const [page, petal] of [
    [mine, '放下手机'],
    [theirs, '关灯'],
  ] as const) {
    await tap(page, petal)
    await tap(page, '开始打卡')
    await tap(page, '确定')
    await expect.poll(() => figure(page, '今日次数')).toBe('1')
    // The button and the browser's own way back must both end at the spiral.
    await (page === mine ? tap(page, '返回螺旋') : page.goBack())
  }
  // The first ring is done: the next one opens for both, and one day has passed.
  for (const page of [mine, theirs]) {
    // `mine` went back before the second person checked in and isn't reloaded here, so it has to
    // learn of that check-in by itself.
    await page.getByRole('button', { name: '早起还没有打开' }).waitFor({ state: 'detached' })
    await page.getByText('进度 1 / 21 天').waitFor()
  }
  await mine.reload()
  await tap(mine, '关灯')
  // This phone never checked in 关灯; the 1 comes from the other person, so the total counts both.
  expect(await figure(mine, '累计次数')).toBe('1')
  await tap(mine, '下一个')
  await mine.getByText('总共21天，您已经坚持1天').waitFor()
  // The same page goes round twice, so that the record is opened a second time; the count below
  // expects a single title after that.
  for (const page of [mine, mine]) {
    await tap(page, '变化记录表')
    await page.locator('[data-k]').first().waitFor()
    await page.getByRole('heading', { name: '阶段分析' }).waitFor()
    await tap(page, '上一个')
    await tap(page, '下一个')
  }
  await mine.getByText(/-记录变化/).waitFor()
  expect(await mine.getByText(/-记录变化/).count()).toBe(1)
})

walk(
  'a petal is green on the day it was done, and blue again the next morning',
  async ({ phone }) => {
    const page = await phone(people.first)
    // Ten minutes before midnight, with the offset written out so that the machine's own time zone
    // doesn't matter.
    await page.clock.install({ time: new Date('2027-01-05T23:50:00+08:00') })
    await newSpiral(page, 179706, '早睡')
    await tap(page, '开始螺旋')
    await tap(page, '确定')
    const green = page.locator('path.done')
    await tap(page, '放下手机')
    await tap(page, '开始打卡')
    await tap(page, '确定')
    await expect.poll(() => figure(page, '今日次数')).toBe('1')
    // Read as minutes and seconds: 23:50 and 15 minutes make 00:05 on the next day, so today's
    // figure falls to 0 while the total keeps its 1.
    await page.clock.fastForward('15:00')
    await expect.poll(() => figure(page, '今日次数')).toBe('0')
    expect(await figure(page, '累计次数')).toBe('1')
    await tap(page, '返回螺旋')
    expect(await green.count()).toBe(0)
    await tap(page, '放下手机')
    await tap(page, '开始打卡')
    await tap(page, '确定')
    await tap(page, '返回螺旋')
    // One green petal now also shows that the locator does find them, which gives the 0 above its
    // meaning.
    await expect.poll(() => green.count()).toBe(1)
  },
)

walk('nine themes of daily life wind out of the middle', async ({ phone }) => {
  const page = await phone(people.first)
  await newSpiral(page, 300191, '过日子')
  const cells = page.locator('.grid .cell')
  await cells.first().getByRole('button').first().tap()
  await page.getByLabel('主题3').fill('早起')
  await cells.nth(4).getByRole('button').first().tap()
  await page.getByLabel('主题1').fill('吃饭')
  await tap(page, '进入螺旋')
  await page.getByRole('button', { name: '早起', exact: true }).waitFor()
  await page.reload()
  const texts = () => cells.locator('.text').allTextContents()
  // The cells are read three to a row. Theme 1 lies in the middle, 2 to its left, 3 above that,
  // and the rest go round clockwise to 9 at the lower left: 3 4 5, 2 1 6, 9 8 7. That is why the
  // first cell was filled as 主题3 and the fifth as 主题1.
  await expect
    .poll(async () => (await texts()).map((text) => text.trim()))
    .toEqual(['早起', '4.', '5.', '2.', '吃饭', '6.', '9.', '8.', '7.'])
})

walk('a play that belongs to a petal leads back to it', async ({ phone }) => {
  const page = await phone(people.first)
  await newSpiral(page, 179706, '晚上')
  await page.getByRole('button', { name: '早睡', exact: true }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: '编织螺旋' }).tap()
  await tap(page, '选择工具')
  await page.getByPlaceholder('搜索').fill('心理松弛')
  await tap(page, '心理松弛')
  await tap(page, '确认')
  await tap(page, '开始螺旋')
  await tap(page, '确定')
  // The petal now goes by the name of the tool that was chosen for it.
  await tap(page, '心理松弛')
  await tap(page, '开始 (心理松弛)')
  await tap(page, '确定')
  await page.waitForURL('**/pages/game/index?name=relax&gameId=*')
  await page.goBack()
  // Nobody tapped 开始打卡 here: starting the play counted as the check-in.
  await expect.poll(() => figure(page, '今日次数')).toBe('1')
  await page.goBack()
  await page.getByText('进度 1 / 21 天').waitFor()
})
