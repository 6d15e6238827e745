/*
 * Two browser tests in which the app itself offers something to begin with: a theme picked from a
 * canvas page, and heads and an article put into the cells of a flow. Both start from a new
 * document, press what the page offers, and compare what it then shows or has saved.
 */
import { expect } from 'vitest'
import { key } from './parts/cells'
import { newDocument, textSaved } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

walk('a theme is chosen on the radar', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 198372, '聊一聊')
  await page.getByRole('button', { name: '选主题' }).click()
  await page.locator('canvas').waitFor()
  await page.getByRole('button', { name: '开始' }).click()
  const word = page.locator('.person').first()
  await word.waitFor()
  // The words are read before the click: the theme is whichever comes first, and both checks below
  // need it.
  const theme = (await word.textContent())!.trim()
  await word.click()
  await page.getByText(`已选主题：${theme}`).waitFor()
  await textSaved(page, theme)
})

walk('heads out of nowhere and an article of the library come into a flow', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '换个角度')
  const cell = (part: string) => page.locator(`[data-k*="_0_${part}"]`).first()
  await cell('biaoti').tap()
  await key(page, 'AI').click()
  await page.getByRole('button', { name: '生成9个无相关标题' }).click()
  const heads = page.locator('[data-k*="_0_th_"]')
  await expect.poll(async () => (await heads.allTextContents()).join()).not.toContain('发生了什么')

  await cell('td1_2').tap()
  await key(page, '标尺').click()
  await page.getByRole('button', { name: '自动填写' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '是', exact: true }).click() // the head that stands there goes, too
  // Over 20 characters here and under 20 in the neighbouring cell show that the long text and the
  // short one went to different cells.
  await expect.poll(async () => (await cell('td1_2').textContent())!.length).toBeGreaterThan(20)
  expect((await cell('td1_1').textContent())!.length).toBeLessThan(20)
})
