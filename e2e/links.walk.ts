import { expect } from 'vitest'
import { choose, saved, write } from './parts/cells'
import { documentId, newDocument } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

walk('a cell leads on to a document that was made from it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '今年种什么')
  const id = documentId(page)
  const cell = page.locator('[data-k*="_1_td1_200000_200000"]').first()
  await choose(page, cell, '新建/关联')
  await page.getByText('请输入新建主题').waitFor()

  await write(page, cell, '番茄')
  await saved(page, '番茄')
  await page.getByRole('heading').first().click()
  await choose(page, cell, '新建/关联')
  await page.getByPlaceholder('搜索模型').waitFor()
  await page.getByPlaceholder('搜索模型').fill('五问')
  await page.getByRole('dialog').getByRole('button', { name: '五问到底' }).click()
  await expect.poll(() => documentId(page)).not.toBe(id)
  await expect.poll(() => page.getByLabel('标题').last().inputValue()).toBe('番茄')

  await page.goBack()
  await page.getByLabel('打开关联的思考').click()
  await expect.poll(() => documentId(page)).not.toBe(id)
})

walk('a circle leads to what its parts have in common', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 127699, '今天')
  await page.getByRole('button', { name: '螺旋线' }).first().click()
  await page.locator('.fc-sht .theme .cell').first().click({ button: 'right' })
  await page.getByRole('dialog').getByRole('button', { name: '合一' }).click()
  await page.waitForURL('**cateId=177654*')
})
