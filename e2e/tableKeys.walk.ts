/*
 * Tries the keys and menus of tables in three places: a circle in a play, a talk and a document.
 * Cells are filled with `write`, then the AI or a menu entry changes the table and the walk reads
 * it back. What the AI writes can't be foreseen, so those checks ask for some text and not for a
 * certain one.
 */
import { expect } from 'vitest'
import { choose, endSeen, key, saved, write } from './parts/cells'
import { newDocument } from './parts/documents'
import { button } from './parts/plays'
import { people } from './stand'
import { walk } from './walk'

walk('the table in a circle is summed up by the AI, and changes places', async ({ phone }) => {
  const page = await phone(people.first)
  await page.getByText('一个感觉两面看').tap()
  await button(page, '开始游戏').tap()
  const circle = page.locator('article.circle').first()
  await write(page, circle.locator('.cells .cell').nth(1), '他总把活推给我')
  await key(page, 'AI').tap()
  await page.getByRole('button', { name: '生成一句总结' }).tap()
  await button(page, '开始').tap()
  await page.getByText('AI写好了').waitFor()
  await expect.poll(() => circle.locator('.summary').innerText()).toBeTruthy()

  // Gives one entry for each circle in page order, with an empty text where there is no summary.
  // Moving the first table down must therefore bring its summary to index 1.
  const names = () =>
    page
      .locator('article.circle')
      .evaluateAll((all) => all.map((one) => one.querySelector('.summary')?.textContent ?? ''))
  expect((await names())[0]).toBeTruthy()
  await circle.getByRole('button', { name: '表格操作' }).tap()
  await page.getByRole('menuitem', { name: '下移' }).click()
  await expect.poll(async () => (await names())[1]).toBeTruthy()
})

walk('in a table of a talk the AI writes, and no key is without an answer', async ({ phone }) => {
  const page = await phone(people.first, '/pages/flow/flow?cateId=300311')
  await page.getByLabel('想说的话').fill('先写一句：换工作的事。')
  await button(page, '发送').last().tap()
  const table = page.locator('section.table').last()
  await table.getByRole('button', { name: '编辑' }).tap()
  // The keyboard comes up: the list stays where one writes, not at its end.
  const upright = page.viewportSize()!
  await page.setViewportSize({ width: 320, height: 568 })
  await write(page, table.locator('.cell').last(), '睡够了再说')
  // The height falls from 568 to 310 at the same width, as when a keyboard opens; the pause after
  // it lets the list settle before it is measured.
  await page.setViewportSize({ width: 320, height: 310 })
  await page.waitForTimeout(300)
  expect(await endSeen(page)).toBe(true)
  await page.setViewportSize(upright)
  await write(page, table.locator('.title .cell').first(), '换工作')
  await write(page, table.locator('.heads .cell').nth(1), '最坏会怎样')
  await key(page, 'AI').tap()
  await page.getByRole('button', { name: 'AI直接生成内容' }).waitFor()
  // `count()` doesn't wait, so the entry that must be there is awaited first; otherwise a menu not
  // yet drawn would also give 0. The check for 上移 below is ordered the same way.
  expect(await page.getByRole('button', { name: '打开AI对话窗口' }).count()).toBe(0)
  await page.getByRole('button', { name: 'AI直接生成内容' }).tap()
  await button(page, '开始').tap()
  await page.getByText('AI写好了').waitFor()
  await expect.poll(() => table.locator('.flows .cell').nth(1).innerText()).toBeTruthy()
  await table.getByRole('button', { name: '表格操作' }).tap()
  await page.getByRole('menuitem', { name: '复制' }).waitFor()
  expect(await page.getByRole('menuitem', { name: '上移' }).count()).toBe(0)
})

walk('a head that became a key gets another name', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '换工作')
  const head = page.locator('.heads .cell').nth(1)
  // Needs an open cell, which both callers wait for. Selecting everything first makes the new name
  // replace the old one; without it the two would run together.
  const rename = async (name: string) => {
    await page.keyboard.press('Control+a')
    await page.keyboard.type(name)
    await key(page, '完成').tap()
    await saved(page, name)
  }
  await head.tap()
  await page.locator('.cell.open').waitFor()
  await rename('抽牌')
  // The first name was given after a plain tap; now that the head has one, it is opened for
  // writing through its menu.
  await choose(page, head, '改标题')
  await page.locator('.cell.open').waitFor()
  await rename('谁帮得上')
  expect(await head.innerText()).toBe('谁帮得上')
})
