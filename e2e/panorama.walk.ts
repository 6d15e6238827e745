import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { documentId, newDocument } from './parts/documents'
import { people, sessionOf } from './stand'
import { walk } from './walk'

const LIFE = 300211

const decisions = (page: Page) => page.locator('#sheet-0-0')
const layers = (page: Page) => page.locator('#sheet-1-0')

/** The document's text as the back end has it. */
async function stored(page: Page) {
  const { token = '' } = await sessionOf(page)
  const path = `/10001/cms/news/detail/v2?id=${documentId(page)}&token=${token}`
  const answer = await fetch(new URL(path, page.url()))
  return ((await answer.json()) as { data: { info: { content: string } } }).data.info.content
}

const saved = (page: Page, text: string) =>
  expect.poll(() => stored(page), { timeout: 10_000 }).toContain(text)

walk(
  'a first panorama: two tables, one word, and it is there after a reload',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, LIFE, '要不要搬家')
    await page.getByText('决策表', { exact: true }).waitFor()
    await page.getByText('分层分类表', { exact: true }).waitFor()
    expect(await page.getByText('要不要搬家').count()).toBe(2)
    const change = page.getByRole('button', { name: '切换模式' })
    await change.waitFor()
    await decisions(page).locator('.flows .cell').first().tap()
    await page.locator('.cell.open').waitFor()
    await page.keyboard.type('房租涨了')
    await change.waitFor({ state: 'hidden' })
    await saved(page, '房租涨了')
    const [first, second, end] = (await stored(page)).split('||||')
    expect([JSON.parse(first!), JSON.parse(second!)].map((list: unknown[]) => list.length)).toEqual(
      [1, 1],
    )
    expect(end).toBe('567')
    await page.reload()
    await decisions(page).getByText('房租涨了').waitFor()
    await layers(page).getByText('单列总结').waitFor()
  },
)
