/*
 * Types a topic into the radar's sheet, lets a theme be chosen from the words shown beside the
 * canvas, and follows the chosen word into the notice and into the saved document.
 */
import { saved } from './parts/cells'
import { newDocument } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

walk('a theme is chosen on the radar', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '聊一聊')
  await page.locator('[data-k*="_0_th_1"]').first().tap()
  await page.keyboard.type('开心卡牌')
  await page.getByRole('button', { name: '选主题' }).click()
  await page.locator('canvas').waitFor()
  await page.getByRole('button', { name: '开始' }).click()
  const word = page.locator('.person').first()
  await word.waitFor()
  // Read before the click, since both checks below need the word.
  const theme = (await word.textContent())!.trim()
  await word.click()
  await page.getByText(`已选主题：${theme}`).waitFor()
  await saved(page, theme)
})
