/*
 * Plays the board game from the home page through its opening steps to turns in which parties
 * speak, alone and on two phones. `toBoard` and `hurryToBoard` lead to the board; `newTurn` and
 * `say` then work its dialogs. `playOf` gives the id of the play a page is on, and `stored` reads
 * the record behind an id: the play's `keywords` leads to the record that holds the speeches, and
 * its `descript` lists the topics. Those records, not the screen, show whether two phones
 * overwrote each other.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { linkTo } from './parts/documents'
import { button, playOf, stored } from './parts/plays'
import { callServer, loseAnswers, people, sessionOf } from './stand'
import { plainWalk, walk } from './walk'

/** From the home page to the board; the page is loaded again at each step on the way. */
async function toBoard(page: Page) {
  await page.getByText('能量大富翁').first().tap()
  await button(page, '开始游戏').waitFor()
  await page.reload()
  await button(page, '开始游戏').tap()
  await button(page, '睡眠').waitFor()
  await page.reload()
  await button(page, '睡眠').tap()
  await page.getByText('保存图片').waitFor()
  // Leaves the view with the picture, so that the choice can be confirmed on the page below it.
  await page.goBack()
  await button(page, '确定').tap()
  await page.getByText('请选择能量等级').waitFor()
  await button(page, '会睡').tap()
  await button(page, '确定').tap()
  await button(page, '转一转').waitFor()
  await page.reload()
  await button(page, '转一转').tap()
  // Whoever writes something down meanwhile sees the mascot when they are back.
  await button(page, 'Moravel').tap()
  await page.waitForURL('**/pages/think/project?*')
  await page.getByText('大富翁Moravel').first().waitFor()
  await page.goBack()
  await button(page, '关闭').last().tap()
  await button(page, '下一步').tap()
  await button(page, '主题').waitFor()
  await page.reload()
  await button(page, '主题').waitFor()
}

/** The same on the shortest way. */
async function hurryToBoard(page: Page) {
  await page.getByText('能量大富翁').first().tap()
  await button(page, '开始游戏').tap()
  await button(page, '能量圈').tap()
  await button(page, '自在').tap()
  await button(page, '确定').tap()
  await button(page, '下一步').tap()
  await button(page, '主题').waitFor()
}

async function newTurn(page: Page, topic: string) {
  await page.getByLabel('问题主题').fill(topic)
  await button(page, '确定').tap()
  // The dialog has to be gone before the next step, or a later tap could land on it.
  await page.getByLabel('问题主题').waitFor({ state: 'detached' })
}

/**
 * Does not wait for the speech to be taken, because one with a listed word is refused. Callers
 * wait for the outcome they expect.
 */
async function say(page: Page, party: string, text: string) {
  await button(page, party).tap()
  await page.getByRole('textbox', { name: `${party}发言` }).fill(text)
  await button(page, '确定').tap()
}

plainWalk(
  'an evening goes from a colour over a mascot to the board, and back',
  async ({ phone }) => {
    const page = await phone(people.first)
    await toBoard(page)
    const play = await stored(page, playOf(page))
    expect(play).toMatchObject({ income: '#ffc000', status2: 2 })
    expect(play.video).toContain('-card.svg')
    expect(play.pic).toBeTruthy()

    // The steps in reverse order: each step back must land on the one before and not skip it or
    // repeat it.
    for (const below of ['转一转', '睡眠', '开始游戏']) {
      await page.goBack()
      await button(page, below).waitFor()
    }
    // Today's play goes on where it was left.
    await button(page, '今日能大').tap()
    await button(page, '主题').waitFor()
  },
)

walk('three parties speak, and no word is lost', async ({ phone }) => {
  const page = await phone(people.first)
  await page.getByText('能量大富翁').first().waitFor()
  await hurryToBoard(page)
  // Only where somebody reads along are words refused.
  const friend = await phone(people.second, await linkTo(page))
  // The friend has to be on the board before the first speech, as the refusal below depends on a
  // reader.
  await button(friend, '主题').waitFor()
  await button(page, '主题').tap()
  await page.getByLabel('问题主题').fill('周末去哪')
  await page.getByRole('textbox', { name: '主动方' }).fill('阿青，想看海')
  await page.reload() // what was typed is still there
  await button(page, '主题').tap()
  await page.getByLabel('第三方使用AI').tap()
  await button(page, '确定').tap()
  await button(page, '1. 周末去哪').waitFor()
  await button(friend, '1. 周末去哪').waitFor() // which had opened the board before

  // A listed word brings the speech back to its dialog; without it the speech is taken.
  await say(page, '主动方', '我要去看海，带上测试违禁词')
  await page.getByRole('heading', { name: '违禁词' }).waitFor()
  await page.getByRole('dialog', { name: '违禁词' }).getByRole('button').tap()
  await page.getByRole('textbox', { name: '主动方发言' }).fill('我要去看海')
  // Its answer is lost: said again, it still stands once.
  await loseAnswers(page, '**/cms/news/put', () =>
    button(page, '确定')
      .tap()
      .then(() => page.waitForTimeout(1500)),
  )
  // Says the same words again while the dialog is still open; the exact list of roles below shows
  // whether they were stored twice.
  await button(page, '确定').tap()
  await page.getByRole('textbox', { name: '主动方发言' }).waitFor({ state: 'detached' })
  await friend.getByText('我要去看海').waitFor()

  await button(page, '第三方').tap()
  await page.getByRole('button', { name: '开始' }).tap()
  await page.getByText('我不站在哪一边').or(page.getByText('近了一步')).first().waitFor()

  const { keywords, tags } = await stored(page, playOf(page))
  // Five characters are enough to compare: 我要去看海 fits exactly, 我带帐篷 has four and stays whole, and
  // the long AI text is cut.
  const speeches = async () =>
    (JSON.parse((await stored(page, keywords)).content) as { role: string; content: string }[]).map(
      ({ role, content }) => [role, content.slice(0, 5)],
    )
  await expect
    .poll(async () => (await speeches()).map(([role]) => role))
    .toEqual(['主动方', '第三方'])
  // The first read may come before the number is written. An empty or zero value counts as false
  // there, so the play is read once more.
  expect(Number(tags) || Number((await stored(page, playOf(page))).tags)).toBeGreaterThan(0)

  // A colleague's link leads straight to the board, also when nobody drew a mascot.
  const other = await phone(people.second, `/pages/energy/index?gameId=${playOf(page)}`)
  await say(other, '被动方', '我带帐篷')
  await expect.poll(async () => (await speeches()).at(-1)).toEqual(['被动方', '我带帐篷'])

  await page.reload()
  await button(page, '全部发言').tap()
  await page.getByText('我要去看海').first().waitFor()
})

walk('two phones speak in one turn, and add turns to one play', async ({ phone }) => {
  const mine = await phone(people.first)
  await hurryToBoard(mine)
  await button(mine, '主题').tap()
  await newTurn(mine, '谁做饭')
  const path = mine.url().replace(/^https?:\/\/[^/]+/, '')
  const other = await phone(people.first, path)
  await button(other, '1. 谁做饭').waitFor()

  // This dialog stays open while the other phone speaks, so the speech confirmed afterwards comes
  // from a page that started from an older state. Both must be stored.
  await button(mine, '主动方').tap()
  await mine.getByRole('textbox', { name: '主动方发言' }).fill('我做')
  await say(other, '被动方', '我洗碗')
  await button(mine, '确定').tap()
  const { keywords } = await stored(mine, playOf(mine))
  await expect.poll(async () => JSON.parse((await stored(mine, keywords)).content).length).toBe(2)

  // The phones take turns. The second one must add its topic to the list that already holds the
  // first one's, which the joined string below checks along with the order.
  for (const [page, topic] of [
    [mine, '几点吃'],
    [other, '吃什么'],
  ] as const) {
    await button(page, '谁做饭').tap()
    await page.getByText('新建主题').tap()
    await newTurn(page, topic)
  }
  expect((await stored(mine, playOf(mine))).descript).toBe('谁做饭|几点吃|吃什么')
})

walk('the calendar shows the colours of one’s days', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await page.getByText('能量大富翁').first().tap()
  await button(page, '游戏记录').tap()
  // Matches days with one to nine plays: ，3次游戏 fits, ，0次游戏 does not.
  const day = page.getByRole('button', { name: /，[1-9]次游戏/ })
  // At the beginning of a month the last one has more to show.
  await page.waitForTimeout(500)
  // `count()` does not wait, hence the pause above: without it an unfinished calendar would look
  // like an empty month.
  if (!(await day.count())) await button(page, '上个月').tap()
  await day.last().tap()
  await button(page, '读取').first().waitFor()
  const before = await day.count()
  expect(before).toBeGreaterThan(0)
  await button(page, '读取').first().tap()
  await page.getByLabel(/^能量卡/).waitFor()
  const id = playOf(page)
  await page.goBack()
  await day.last().tap()
  await button(page, '删除').first().tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('已删除').waitFor()
  const { token = '' } = await sessionOf(page)
  const answer = await callServer(stand.url, '/10001/cms/news/del', { token, id })
  // The play was already deleted through the page, so deleting it again must be answered with a
  // code other than 0.
  expect(answer.code).not.toBe(0)
})
