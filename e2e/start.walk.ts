import { expect } from 'vitest'
import { walk } from './walk'

walk('the app opens', async ({ phone }) => {
  const page = await phone()
  await page.getByText('Moravel').first().waitFor()
  expect(await page.title()).toContain('Moravel')
})
