import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callServer, people, sessionOf, type Stand } from './stand'
import { walk } from './walk'

const pointsOf = async (page: Page, stand: Stand) => {
  const { token } = await sessionOf(page)
  const path = '/kestweb/user/amount'
  return (await callServer<{ score: number }>(stand.url, path, { token: token! })).data.score
}

walk('a described picture is paid once, drawn in its size and shown', async ({ phone, stand }) => {
  const page = await phone(people.first, '/pages/ai/aidraw')
  const before = await pointsOf(page, stand)
  await page.getByPlaceholder('输入描述词').fill('一只看书的猫')
  await page.getByRole('button', { name: '1:1' }).click()
  await page.getByRole('button', { name: '2K' }).click()
  // A second press comes too late.
  await page.getByRole('button', { name: '生成图片8积分' }).dblclick()
  await page.getByText('正在生成中').waitFor()
  await page.getByText('生成完成').waitFor()
  expect(await pointsOf(page, stand)).toBe(before - 8)
  await page.getByRole('dialog').getByRole('button', { name: '查看图片' }).click()
  const sizes = () =>
    page
      .locator('img')
      .evaluateAll((all) => all.map((one) => (one as HTMLImageElement).naturalWidth))
  await expect.poll(sizes).toContain(2048)
})
