import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { saved, write } from './parts/cells'
import { newTalk, storedCells } from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

const cell = (page: Page, key: string) => page.locator(`[data-k="${key}"]`).first()
const told = (page: Page, text: string) => page.getByText(text, { exact: true }).waitFor()

walk('friends write in the same table, each in cells of their own', async ({ phone }) => {
  const mine = await phone(people.first)
  const link = await newTalk(mine, '周末去哪')
  await write(mine, cell(mine, 'jipo_0_td1_1'), '去爬山')
  await saved(mine, '去爬山')
  const stored = (await storedCells(mine)).find(({ k }) => k === 'jipo_0_td1_1')!
  expect([stored.version, stored.text.includes('去爬山')]).toEqual([2, true])

  const theirs = await phone(people.second, link)
  await theirs.getByText('去爬山').waitFor()
  await write(theirs, cell(theirs, 'jipo_0_td1_2'), '我想看海')
  await mine.getByText('我想看海').waitFor({ timeout: 4000 })

  await cell(theirs, 'jipo_0_td1_1').tap()
  await told(theirs, '不能修改其他人的内容')
  await mine.reload()
  await mine.getByText('我想看海').waitFor()
})
