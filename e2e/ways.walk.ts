/*
 * Drives the ways of thinking from the outside: as documents made over the server's interface, as
 * a locked one, beside a text, in an album and read aloud. The ways to try are taken from the
 * server's own catalogue when the module loads, so the first walk follows the catalogue without a
 * list of its own. The walks wait for a visible sign, such as an open cell or a message, before
 * the next step, since keys and instant counts don't wait by themselves.
 */
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { articleOf, documentId, newDocument, textSaved } from './parts/documents'
import { giveVoice } from './parts/voice'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * Built from this directory, so the run may start anywhere. The catalogue's lines go by position:
 * name second, id fourth, pid fifth, kind sixth, counted between commas.
 */
const content = resolve(import.meta.dirname, '../server/content/pages')
/** What the catalogue offers of this kind. */
const ways = ['31-tools.txt', '6-tools.txt']
  .flatMap((name) => readFileSync(resolve(content, name), 'utf8').split('\n'))
  .map((line) => line.split(','))
  .filter(([, , , , , kind]) => kind === 'zuhe')
  .map(([, name = '', , id, pid]) => ({ name, id: Number(id), pid: Number(pid) }))

/**
 * Makes the document by a direct call and then opens it by link, which spares the clicks through
 * the catalogue. The page must already be signed in and on the server's address, because both the
 * token and the origin are taken from it.
 */
async function tryWay(page: Page, { id, pid, name }: (typeof ways)[number]) {
  const { token = '' } = await sessionOf(page)
  const made = { token, categoryId: 102500, title: `试试${name}`, content: ' ', descript: '更新' }
  // Id and pid go into the audio field here and into the link below, and the two must agree. For
  // id 300203 and pid 122322 the field reads zuhe,300203,122322,0.
  const { data } = await callServer<{ id: number }>(
    new URL(page.url()).origin,
    '/10001/cms/news/put',
    { ...made, audio: `zuhe,${id},${pid},0`, isDraft: 'true' },
  )
  await page.goto(`/pages/think/zuhe?id=${data.id}&cateId=${id}&pid=${pid}`)
  if (id === 137515) {
    // The AI looks for heads first, and shows them.
    await page.getByRole('button', { name: '开始', exact: true }).click()
    // The cells are left alone until the answer has come.
    await page.getByText('AI写好了').waitFor()
  }
  // Sheets come in two layouts with different markup; whichever the way has, its first cell is
  // taken.
  await page.locator('.ls-sht .flows .cell, .fc-sht .cells .cell').first().tap()
  // Keys go to whatever has the focus, so typing has to wait for the open cell.
  await page.locator('.cell.open').waitFor()
  await page.keyboard.type(`写进${name}`)
  // The way's name is part of the text, so another way's text can't be mistaken for it.
  await textSaved(page, `写进${name}`)
}

walk('every way of thinking in steps opens, is filled and keeps it', async ({ phone }) => {
  // Had the filter found nothing, the loops below would pass without trying a single way. At least
  // eight also gives each of the four phones two or more.
  expect(ways.length).toBeGreaterThan(7)
  // Saving takes its time, so four phones share the work.
  const hands = Array.from({ length: 4 }, async (_, hand) => {
    const page = await phone(people.first)
    // Ways are dealt out by remainder: of nine, the first phone gets numbers 0, 4 and 8, the
    // second 1 and 5. One phone takes its ways in turn, since each of them moves its page.
    for (const way of ways.filter((_way, at) => at % 4 === hand)) await tryWay(page, way)
  })
  await Promise.all(hands)
})

walk(
  'a private way of thinking asks for its password, whatever the link says',
  async ({ phone }) => {
    const page = await phone(people.first)
    await page.goto('/pages/modeIndex/index?modeId=127699&cateId=122322')
    await page.getByRole('button', { name: '设置密码' }).click()
    await page.getByPlaceholder('请输入密码').fill('只有我知道')
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('已设置').waitFor()
    await page.getByLabel('思考主题').fill('心里话')
    await page.getByRole('button', { name: '流水说', exact: true }).click()
    await page.getByPlaceholder('请输入密码').fill('猜一个')
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('密码错误').waitFor()
    // A count is taken at once and doesn't wait, so it stands after the message that shows the
    // guess was answered.
    expect(await page.locator('.ls-sht').count()).toBe(0)
    await page.getByPlaceholder('请输入密码').fill('只有我知道')
    await page.getByRole('button', { name: '确定' }).click()
    await page.locator('.ls-sht').waitFor()
    // A link that names another way of thinking opens it no sooner.
    await page.goto(`/pages/think/zuhe?id=${documentId(page)}&cateId=300203&pid=122322`)
    // The document was made under 127699, while the link claims 300203. The password accepted a
    // moment ago doesn't count after the new load either.
    await page.getByPlaceholder('请输入密码').waitFor()
    expect(await page.locator('.ls-sht').count()).toBe(0)
  },
)

walk(
  'a document is read beside a text, goes on with its summary, and is rated',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, 300204, '这一周')
    await page.locator('#sheet-1-0').getByText('一句总结').waitFor()
    // The key is matched by its ending, so whatever stands before it may change.
    await page.locator('#sheet-1-0 [data-k$="_zong"]').tap()
    await page.locator('.cell.open').waitFor()
    await page.keyboard.type('晒太阳最管用')
    // The summary of the second sheet becomes the title of the third without anybody typing there;
    // it may take a moment, hence the poll.
    await expect
      .poll(() => page.locator('#sheet-2-0 [data-k$="_biaoti"]').innerText())
      .toContain('晒太阳最管用')
    await textSaved(page, '晒太阳最管用')

    // Joined with an ampersand because the address already has a query with the document's id.
    await page.goto(`${page.url()}&from=study&lsid=3900301`)
    await page.locator('.study').first().waitFor()
    await page.getByRole('button', { name: '步骤' }).click()
    await page.getByRole('button', { name: '评分' }).click()
    // Row 0 gets three stars, row 1 four and row 2 five. Different numbers would show rows that
    // were swapped when stored.
    for (const [row, stars] of [3, 4, 5].entries()) {
      await page.getByRole('dialog').locator('.rate').nth(row).getByLabel(String(stars)).click()
    }
    await page.getByRole('button', { name: '确认' }).click()
    await page.getByText('已评分').waitFor()
    await expect.poll(async () => (await articleOf(page)).extJson.rate).toEqual([3, 4, 5])
  },
)

walk('whoever has no album is led to where they are made', async ({ phone }) => {
  // This story needs somebody who has no album on the fresh server.
  const page = await phone(people.second)
  await newDocument(page, 300203, '出远门')
  await page.getByRole('button', { name: '添加到专辑' }).click()
  await page.getByText('当前没有专辑，请先去我的空间新建专辑?').waitFor()
  await page.getByRole('button', { name: '是', exact: true }).click()
  await page.getByText('还没有专辑').waitFor()
})

walk(
  'a sheet is read aloud cell by cell, and a card stays until another is drawn',
  async ({ phone }) => {
    const page = await phone(people.first)
    const heard = await giveVoice(page)
    await newDocument(page, 300203, '停电')
    const flows = page.locator('#sheet-0-0 .flows .cell')
    for (const [at, text] of ['冰箱', '电梯'].entries()) {
      await flows.nth(at).tap()
      await page.locator('.cell.open').waitFor()
      await page.keyboard.type(text)
    }
    await page.getByRole('button', { name: '完成' }).click()
    await page.getByRole('button', { name: '表格操作' }).first().click()
    await page.getByRole('menuitem', { name: '朗读' }).click()
    await page.getByText('播报结束').waitFor()
    // The title comes first, then a head followed by its own cell, and so on. What is read after
    // the second column is left open.
    expect((await heard()).slice(0, 5)).toEqual(['停电', '最可能的', '冰箱', '最麻烦的', '电梯'])

    await page.locator('#sheet-0-0 .heads .cell').first().tap()
    await page.locator('.cell.open').waitFor()
    // Selects the old head first, so that the new words replace it and don't join it.
    await page.keyboard.press('ControlOrMeta+a')
    await page.keyboard.type('开心卡牌')
    await page.getByRole('button', { name: '完成' }).click()
    const head = page.locator('#sheet-0-0 .heads .cell').first()
    // Opens the card, reads its markup and closes it again, so that the next tap reaches the head
    // and not the dialog.
    const drawn = async () => {
      await head.tap()
      const card = page.getByRole('dialog', { name: '启发' })
      const text = await card.locator('.safe-html').innerHTML()
      await card.getByRole('button', { name: '关闭' }).click()
      return text
    }
    const first = await drawn()
    expect(await drawn()).toBe(first)
  },
)
