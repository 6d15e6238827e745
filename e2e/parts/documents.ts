import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { people, sessionOf } from '../stand'
import { callAs } from './accounts'

/** One stored cell of a document. */
export interface StoredCell {
  k: string
  version: number
  uidLast: number
  text: string
}

export const documentId = (page: Page) => new URL(page.url()).searchParams.get('id')!

/** The cells of a document as the back end has them; by default of the one that the page shows. */
export async function storedCells(page: Page, id = documentId(page)): Promise<StoredCell[]> {
  const { token = '' } = await sessionOf(page)
  const path = `/10001/newsExtField/extFields?token=${token}&organizeId=0&newsId=${id}`
  const answer = await fetch(new URL(path, page.url()))
  const { data } = (await answer.json()) as {
    data?: { extFields: (StoredCell & { content: string })[] }
  }
  return (data?.extFields ?? []).map(({ content, ...cell }) => ({
    ...cell,
    text: (JSON.parse(content) as { data?: string }).data ?? '',
  }))
}

interface StoredArticle {
  info: Record<'title' | 'video' | 'content' | 'income' | 'tags' | 'audio' | 'keywords', string> & {
    organizeId: number
    isDraft: boolean
  }
  extJson: Record<string, unknown>
}

/** The article behind a document as the back end has it; by default of the one that the page shows. */
export const articleOf = (page: Page, id = documentId(page)) =>
  callAs<StoredArticle>(page, '/10001/cms/news/detail/v2', { id })

export const storedText = async (page: Page, id?: string) =>
  (await articleOf(page, id)).info.content

/** Waits until a text has reached a document that is kept whole. */
export const textSaved = (page: Page, text: string, id?: string) =>
  expect.poll(() => storedText(page, id), { timeout: 10_000 }).toContain(text)

/** Starts a document the way people do: choose a way of thinking, leave or type the title, begin. */
export async function newDocument(page: Page, modeId: number, title = '') {
  await page.goto(`/pages/modeIndex/index?modeId=${modeId}&cateId=122322`)
  if (title) await page.getByLabel('思考主题').fill(title)
  await page.getByRole('button', { name: '流水说', exact: true }).click()
  await page.waitForURL('**/pages/think/*')
  await page.locator('[data-k]').first().waitFor()
}

export async function newSpiral(page: Page, modeId: number, title: string) {
  await page.goto(`/pages/modeIndex/index?modeId=${modeId}&cateId=122322`)
  await page.getByLabel('思考主题').fill(title)
  await page.getByRole('button', { name: '流水说', exact: true }).tap()
  await page.waitForURL('**/pages/think/luoxuan*')
}

/** The link that the open share sheet hands out. */
export async function handedOut(page: Page): Promise<string> {
  await page.getByText('分享到微信').tap()
  const dialog = page.getByRole('dialog').filter({ hasText: '复制链接' })
  const link = new URL(await dialog.locator('.content').innerText())
  await dialog.getByRole('button', { name: '关闭' }).tap()
  return link.pathname + link.search
}

/** Where somebody else opens the document of this page. */
export async function linkTo(page: Page): Promise<string> {
  await page.getByRole('button', { name: '分享', exact: true }).first().tap()
  // Some documents ask first who may read them.
  const confirm = page.getByRole('dialog').getByRole('button', { name: '分享', exact: true })
  await confirm.or(page.getByText('分享到微信')).first().waitFor()
  if (await confirm.isVisible()) await confirm.tap()
  return handedOut(page)
}

/** Opens a document to others, with the private one that it leads to; gives its link. */
export async function openWithLinked(page: Page): Promise<string> {
  await page.getByRole('button', { name: '分享', exact: true }).first().tap()
  await page.getByRole('switch').tap()
  await page.getByText('这里还关联了1份别的文档，也一起公开吗').waitFor()
  await page.getByRole('button', { name: '确定', exact: true }).tap()
  await page.getByText('表格已设为公开').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '分享', exact: true }).tap()
  return handedOut(page)
}

/** A document of the first person, open on the phones of both. */
export async function sharedDocument(
  phone: (mobile?: string, path?: string) => Promise<Page>,
  mode = 300111,
) {
  const mine = await phone(people.first)
  await newDocument(mine, mode, '一起想')
  const theirs = await phone(people.second, await linkTo(mine))
  await theirs.locator('[data-k]').first().waitFor()
  return { mine, theirs }
}

/** Begins a talk with friends as people do; gives the link that they are sent. */
export async function newTalk(page: Page, topic: string): Promise<string> {
  await page.goto('/pages/modeIndex/homechat?modeId=115097&cateId=112392')
  await page.getByLabel('思考主题').fill(topic)
  await page.getByRole('button', { name: '流水说', exact: true }).tap()
  await page.waitForURL('**/pages/think/coflow*')
  await page.locator('[data-k="jipo_0_td1_1"]').first().waitFor()
  await page.getByRole('button', { name: '协同', exact: true }).tap()
  await page.getByRole('button', { name: '复制链接' }).tap()
  await page.getByText('协同链接已复制').waitFor()
  const link = new URL(await page.evaluate(() => navigator.clipboard.readText()))
  return link.pathname + link.search
}
