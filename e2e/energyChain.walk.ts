/*
 * Follows games that turn a feeling or a text into stored documents: a chain on two phones, a
 * polished text, a drawn mascot and a structure of several chains. Each walk types or lets the AI
 * write, then leaves, reloads or opens another phone and looks for the same words. `stored` tells
 * when a document has reached the server, which has to come before another page relies on it;
 * `note` asks for a small value kept under a key.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { write } from './parts/cells'
import { button, playOf, stored } from './parts/plays'
import { people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * Fetches from inside the page, so the relative path goes to the page's own host. Only `code` is
 * typed, because the caller needs to know no more than whether the key was found.
 */
const note = async (page: Page, key: string) => {
  const { token = '' } = await sessionOf(page)
  const path = `/kestweb/tempData/get?key=${key}&token=${token}`
  return page.evaluate((url) => fetch(url).then((found) => found.json()), path) as Promise<{
    code: number
  }>
}

walk('a feeling becomes a chain, on two phones', async ({ phone }) => {
  const page = await phone(people.first)
  await page.getByText('一个感觉两面看').tap()
  await button(page, '开始游戏').tap()
  await button(page, 'AI主观看法').tap()
  await page.getByRole('textbox', { name: '主观看法' }).fill('他就是看我好说话')
  await page.reload() // what was typed is still there
  await button(page, 'AI主观看法').tap()
  await button(page, '确定').tap()
  await button(page, '开始').tap()
  await page.getByText('AI写好了').waitFor()

  const id = playOf(page)
  // The AI's text must be stored, not just shown, before the second phone opens the document.
  await expect.poll(async () => (await stored(page, id)).content).toContain('找准关键')

  const address = page.url().replace(/^https?:\/\/[^/]+/, '')
  const other = await phone(people.first, address)
  await other.getByText('找准关键').first().waitFor()
  const topic = page.getByRole('textbox', { name: '主题' })
  await topic.fill('又把活推给我')

  // What was thought through in eight steps comes back into the circle.
  await button(page, 'AI客观认知').tap()
  // Writes in a sheet of the longer document; going back must carry the words into the circle
  // without a reload.
  const flow = page.locator('#sheet-5-0 .flows .cell').first()
  await write(page, flow, '分工表三个月没有更新')
  await page.goBack()
  await page.getByText('分工表三个月没有更新').waitFor()
  await expect.poll(() => page.getByText('基础代码').count()).toBeGreaterThan(0)
  await page.reload()
  await page.getByText('分工表三个月没有更新').waitFor()

  // The other phone takes it in before it writes, and keeps how it was.
  await other.locator('.circle .cell[data-k]').nth(12).tap()
  await other.getByText('数据已同步').waitFor()
  await other.getByText('分工表三个月没有更新').waitFor()
  // The earlier state is looked up under the document's id with a 1 behind it, so document 57 has
  // the key 571.
  expect((await note(other, `${id}1`)).code).toBe(0)
})

walk('a text is polished, and costs a point', async ({ phone }) => {
  const page = await phone(people.first, '/pages/game/index?name=express')
  await button(page, '开始游戏').tap()
  await button(page, '表达').tap()
  await page.getByRole('textbox', { name: '表达' }).fill('嗯，今天我很高兴。我先开口了')
  await button(page, 'AI润色').tap()
  await button(page, '开始').tap()
  await page.getByText('AI润色完成').waitFor()
  const polished = page.getByRole('textbox', { name: '润色后的文字' })
  expect(await polished.inputValue()).toBe('今天我高兴得想哼歌。我先开口了。')
  // Leaves time for the polished text to be saved, since the reload would otherwise drop it.
  await page.waitForTimeout(1500)
  await page.reload()
  await expect.poll(() => polished.inputValue()).toContain('哼歌')
})

walk('a mascot that was drawn keeps its name', async ({ phone }) => {
  const page = await phone(people.first, '/pages/game/index?name=express')
  await button(page, '开始游戏').tap()
  await button(page, '吉祥物').tap()
  await button(page, '转一转').tap()
  await button(page, '读给我听').waitFor()
  // The name comes from chance, so it is read here and compared exactly after the reload.
  const name = await page.getByRole('dialog').getByRole('heading').innerText()
  await button(page, '关闭').last().tap()
  await button(page, '看吉祥物').waitFor()
  await page.reload()
  await button(page, '看吉祥物').tap()
  await page.getByRole('dialog').getByRole('heading', { name, exact: true }).waitFor()
})

walk('the last chain of a structure begins with what the others came to', async ({ phone }) => {
  const page = await phone(people.first, '/pages/game/index?name=wjg-energyjiegou')
  await button(page, '开始游戏').tap()
  await page.getByText('开始：能量链1').tap()
  await write(page, page.locator('[data-k="s0-0c0_zong"]'), '先睡够再说')
  // Takes the second part of the `at` parameter, split at hyphens: a value of 0-57 gives 57, the
  // document of the chain just opened.
  const id = new URL(page.url()).searchParams.get('at')!.split('-')[1]!
  // The last chain collects what the others have stored, so the words have to arrive before going
  // back.
  await expect.poll(async () => (await stored(page, id)).content).toContain('先睡够再说')
  await page.goBack()
  await page.getByText('合一', { exact: true }).tap()
  await button(page, 'AI主观看法').tap()
  await page.getByText('主观看法：先睡够再说').waitFor()
  await button(page, '使用Moravel模型').tap()
  await page.waitForURL('**/pages/think/zuhe?*')
  await page.getByText('主观看法：先睡够再说').waitFor()
})
