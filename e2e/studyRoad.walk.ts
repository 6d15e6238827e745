/*
 * Follows reading into a person's own work: a chapter becomes a document, a reading opens beside
 * one, and a line from the square joins one's own axis. The walks act on the page and judge by
 * addresses, visible texts and, for the new document, the server's list. Each does its main step a
 * second time or under other conditions, since the result then depends on what was kept from
 * before.
 */
import { expect } from 'vitest'
import { key, saved, write } from './parts/cells'
import { newDocument } from './parts/documents'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

interface Study {
  id: number
  title: string
  audio: string
  isDraft: boolean
}

walk(
  'from a chapter into a document of one’s own, and on with it the next time',
  async ({ phone, stand }) => {
    const page = await phone(people.first, '/pages/mybooks/index')
    await page.getByRole('button', { name: '创新素养锦囊' }).click()
    await page.getByRole('listitem').getByRole('button', { name: '认识自己' }).click()
    // Opens the chapter in the given way and gives back the id from the address, so that two
    // visits can be compared. It has to start with the chapter's list in view.
    const digest = async (way: string) => {
      await page.getByRole('button', { name: '把担心交给纸' }).click()
      // One label begins with the other, so only an exact match tells a new start from going on.
      await page.getByText(way, { exact: true }).click()
      await page.waitForURL('**/pages/think/zuhe*')
      // The chapter stands above the sheet.
      await page.locator('.page.shown .study').waitFor()
      return new URL(page.url()).searchParams.get('id')
    }
    const first = await digest('消化模式')
    const { token, uid } = await sessionOf(page)
    const query = { token: token!, uid: uid!, keywords: '锦囊:认识自己' }
    const list = await callServer<{ result: Study[] }>(stand.url, '/10001/cms/news/list/v2', query)
    // An array must match in length too, so a second draft for this chapter would fail here.
    expect(list.data.result).toMatchObject([
      { title: '把担心交给纸', audio: 'liushui,151706,106691,3900304', isDraft: true },
    ])
    await page.goBack()
    expect(await digest('消化模式（继续上次学习）')).toBe(first)

    // One that was thrown away isn't gone on with.
    await page.goto('/pages/myAllThinks/index')
    await page.getByRole('button', { name: '把担心交给纸的菜单' }).click()
    await page.getByText('删除', { exact: true }).click()
    await page.getByRole('button', { name: '确定' }).click()
    // Waits until the deletion shows before leaving, as the next visit depends on it.
    await page.getByRole('button', { name: '把担心交给纸的菜单' }).waitFor({ state: 'detached' })
    await page.goto('/pages/mybooks/index')
    await page.getByRole('button', { name: '创新素养锦囊' }).click()
    await page.getByRole('listitem').getByRole('button', { name: '认识自己' }).click()
    // The plain label has to be back for this click to find it, and the id must be a new one.
    expect(await digest('消化模式')).not.toBe(first)
  },
)

walk('a reading chosen by hand opens in the document that asked for it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '换个角度')
  await page.locator('[data-k*="_0_td1_2"]').first().tap()
  await key(page, '标尺').click()
  await page.getByText('手动选择').click()
  await page.getByRole('button', { name: '和人相处' }).click()
  await page.getByRole('button', { name: '听完再说' }).click()
  await page
    .getByRole('dialog', { name: '随机阅读' })
    .getByRole('heading', { name: '听完再说' })
    .waitFor()
  // The reading came up as a dialog, so the address is still that of the document.
  expect(page.url()).toContain('/pages/think/')

  // It lies beside the page: with the keyboard up, too, one sees what one writes and ends it by its key.
  const size = page.viewportSize()!
  // A lower window of the same width stands in for the keyboard that takes up the rest of the
  // screen.
  await page.setViewportSize({ ...size, height: 500 })
  await write(page, page.locator('[data-k*="_0_td1_2"]').first(), '先听')
  await key(page, '完成').tap()
  await saved(page, '先听')
})

walk('a line of the square is taken into one’s own axis, once', async ({ phone }) => {
  const page = await phone(people.first, '/pages/lawSquare/index?cateId=203229')
  await page.getByRole('tab', { name: '生活' }).click()
  await page.getByRole('button', { name: '心情' }).click()
  // The row's menu button begins with the same words, so the first match is taken.
  await page
    .getByRole('button', { name: /^说出名字，它就小一号/ })
    .first()
    .click()
  await page.getByText('心情不好').waitFor()
  await page.getByRole('button', { name: '+ 添加到我的流水线' }).click()
  await page.getByText('已添加到流水线').waitFor()
  await page.goBack()
  await page.getByRole('button', { name: '说出名字，它就小一号的菜单' }).click()
  await page.getByText('添加到我的流水线', { exact: true }).click()
  // The line was added from its own page before; adding it again from the list must be noticed as
  // the same one.
  await page.getByText('重复添加').waitFor()
})
