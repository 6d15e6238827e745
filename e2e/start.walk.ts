/*
 * Opens the app without naming a person and checks its home page and title.
 */
import { expect } from 'vitest'
import { walk } from './walk'

walk('the app opens', async ({ phone }) => {
  const page = await phone()
  await page.getByText('首页').first().waitFor()
  expect(await page.title()).toContain('Moravel')
})
