import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { documentId, newDocument } from './parts/documents'
import { people, sessionOf } from './stand'
import { walk } from './walk'

const DIARY = 127699

const flows = (page: Page) => page.locator('.ls-sht .flows .cell')

async function write(page: Page, at: number, text: string) {
  await flows(page).nth(at).tap()
  await page.locator('.cell.open').waitFor()
  await page.keyboard.type(text)
}

/** The document's text as the back end has it. */
async function stored(page: Page, id = documentId(page)) {
  const { token = '' } = await sessionOf(page)
  const path = `/10001/cms/news/detail/v2?id=${id}&token=${token}`
  const answer = await fetch(new URL(path, page.url()))
  return ((await answer.json()) as { data: { info: { content: string } } }).data.info.content
}

const saved = (page: Page, text: string) =>
  expect.poll(() => stored(page), { timeout: 10_000 }).toContain(text)

walk('a document kept whole is filled, and a second phone writes on in it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, DIARY, '今天')
  await write(page, 0, '没睡好')
  await saved(page, '没睡好')
  await page.reload()
  await page.getByText('没睡好').waitFor()

  const { pathname, search } = new URL(page.url())
  const other = await phone(people.first, pathname + search)
  await other.getByText('没睡好').waitFor()
  await write(other, 1, '想请假')
  await saved(other, '想请假')
  await write(page, 2, '其实很累')
  await page.getByText('数据已同步').waitFor()
  await page.getByText('想请假').waitFor()
  await saved(page, '其实很累')
  expect(await stored(page)).toContain('想请假')
})
