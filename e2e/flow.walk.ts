import { expect } from 'vitest'
import type { Locator, Page } from 'playwright-core'
import { newDocument, sessionOf, storedCells } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

const steps = 300111 // nine titled columns
const chain = 300101

const sheet = (page: Page) => page.locator('.ls-pro').first()
const row = (page: Page, name: 'heads' | 'flows' | 'totals') =>
  sheet(page).locator(`.${name} .cell`)

async function write(page: Page, cell: Locator, text: string) {
  await cell.tap()
  await sheet(page).locator('.cell.open').waitFor()
  await page.keyboard.type(text)
}

/** A long press, and then an entry of the menu it opens. */
async function choose(page: Page, place: Locator, entry: string) {
  await place.click({ button: 'right' })
  await page.getByRole('menuitem', { name: entry, exact: true }).click()
}

/** Heads with what stands below them. */
async function columns(page: Page): Promise<string[]> {
  const heads = await row(page, 'heads').allInnerTexts()
  const flows = await row(page, 'flows').allInnerTexts()
  const totals = await row(page, 'totals').allInnerTexts()
  return heads.map((head, at) =>
    [head, flows[at], totals[at]].map((text) => text!.trim()).join('|'),
  )
}

const saved = (page: Page, text: string) =>
  expect
    .poll(async () => (await storedCells(page)).some((cell) => cell.text.includes(text)))
    .toBe(true)

walk(
  'columns are filled, added, moved and deleted, and each text stays under its head',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, steps)
    const before = await columns(page)
    expect(before).toHaveLength(9)

    // The next cell is one tap away.
    for (const [at, text] of ['早上的电话', '她说腰疼', '我答应周末回去'].entries()) {
      await write(page, row(page, 'flows').nth(at), text)
      await write(page, row(page, 'totals').nth(at), `第${at + 1}段`)
    }
    await saved(page, '第3段')
    const heads = before.map((column) => column.split('|')[0]!)
    const filled = [
      `${heads[0]}|早上的电话|第1段`,
      `${heads[1]}|她说腰疼|第2段`,
      `${heads[2]}|我答应周末回去|第3段`,
    ]
    expect((await columns(page)).slice(0, 3)).toEqual(filled)

    const head = (at: number) => row(page, 'heads').nth(at)
    await choose(page, head(0), '增加列')
    await expect.poll(() => row(page, 'heads').count()).toBe(10)
    await write(page, head(1), '后来')
    await choose(page, head(3), '前移')
    await expect.poll(async () => (await columns(page))[2]).toBe(filled[2])
    await choose(page, head(3), '删除列')
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('已删除').waitFor()

    const expected = [filled[0], '后来||', filled[2], `${heads[3]}||`]
    expect((await columns(page)).slice(0, 4)).toEqual(expected)
    await saved(page, '后来')
    await page.reload()
    await row(page, 'flows').first().waitFor()
    expect((await columns(page)).slice(0, 4)).toEqual(expected)
    expect(await row(page, 'heads').count()).toBe(9)
  },
)

walk('cells, rows and whole sheets are copied and pasted', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, steps)
  const flow = (at: number) => row(page, 'flows').nth(at)
  await write(page, flow(0), '她说："别担心"')
  await write(page, flow(1), '第二格')
  await choose(page, flow(0), '复制')
  await choose(page, flow(2), '粘贴')
  await expect.poll(() => flow(2).innerText()).toBe('她说："别担心"')

  await choose(page, flow(1), '单元格交换位置')
  await choose(page, flow(0), '和"第二格"交换位置')
  await expect.poll(() => flow(0).innerText()).toBe('第二格')
  expect(await flow(1).innerText()).toBe('她说："别担心"')

  await choose(page, sheet(page).getByText('流水', { exact: true }), '复制行')
  await choose(page, sheet(page).getByText('单列总结', { exact: true }), '粘贴行')
  await expect.poll(() => row(page, 'totals').nth(2).innerText()).toBe('她说："别担心"')

  const copied = await columns(page)
  const menu = (at: number) => page.getByRole('button', { name: '表格操作' }).nth(at)
  await menu(0).click()
  await page.getByRole('menuitem', { name: '复制' }).click()
  await page.getByRole('button', { name: '增加表格' }).first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => page.locator('.ls-pro').count()).toBeGreaterThan(1)
  await menu(0).click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(async () => (await columns(page))[0]).not.toBe(copied[0])
  await menu(0).click()
  await page.getByRole('menuitem', { name: '粘贴' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => columns(page)).toEqual(copied)
  await page.reload()
  await row(page, 'flows').first().waitFor()
  expect(await columns(page)).toEqual(copied)
})

walk('a chain grows by rings and keeps its texts', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, chain)
  const rings = sheet(page).locator('.ring')
  const count = await rings.count()
  await write(page, sheet(page).locator('.stock .cell'), '手上有两万块')
  await write(page, sheet(page).locator('.variable .cell').first(), '房租涨了')
  await write(page, sheet(page).locator('.new .cell').first(), '搬去郊区')
  await rings.first().click({ button: 'right' })
  await page.getByText('后移', { exact: true }).click()
  await expect.poll(() => sheet(page).locator('.new .cell').nth(1).innerText()).toBe('搬去郊区')
  await page.getByRole('button', { name: '增加一环' }).first().click()
  await expect.poll(() => rings.count()).toBe(count + 1)
  await saved(page, '搬去郊区')
  await page.reload()
  await rings.first().waitFor()
  expect(await rings.count()).toBe(count + 1)
  expect(await sheet(page).locator('.variable .cell').nth(1).innerText()).toBe('房租涨了')
  expect(await sheet(page).locator('.stock .cell').innerText()).toBe('手上有两万块')
})
