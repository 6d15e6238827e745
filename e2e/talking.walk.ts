import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

const flow = (cateId: number) => `/pages/flow/flow?cateId=${cateId}`
const box = (page: Page) => page.getByLabel('想说的话')
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).last().click()

async function type(page: Page, text: string) {
  await box(page).fill(text)
  await tap(page, '发送')
}

/** The stored conversations of this person, newest first. */
async function records(page: Page) {
  const { token = '', uid = '' } = await sessionOf(page)
  const { origin } = new URL(page.url())
  const form = { token, uid, keywordsLike: '对话:', hasContent: 'true' }
  const { data } = await callServer<{ result?: { title: string; content: string }[] }>(
    origin,
    '/10001/cms/news/list/v2',
    form,
  )
  return data?.result ?? []
}

walk(
  'typed and dictated words stand in the columns of a table, also after a reload',
  async ({ phone }) => {
    const page = await phone(people.first, flow(300311))
    await type(page, '先写一句：换工作的事。')
    await page.getByText('先写一句：换工作的事。').first().waitFor()
    await tap(page, '一键说')
    await box(page).fill('说'.repeat(200))
    await page.getByText('说'.repeat(150)).first().waitFor()
    await box(page).fill('说'.repeat(400))
    await tap(page, '说完了')
    await expect.poll(async () => (await records(page))[0]?.content).toContain('说'.repeat(100))
    await page.reload()
    await page.getByText('先写一句：换工作的事。').first().waitFor()
    expect(await page.getByText('说'.repeat(150), { exact: true }).count()).toBe(2)
    expect(await records(page)).toHaveLength(1)
  },
)

walk('a summary is asked for once', async ({ phone }) => {
  const page = await phone(people.first, flow(300311))
  for (const words of ['今天开会吵起来了。', '其实我也有不对。', '明天想去道个歉。']) {
    await type(page, words)
    await page.getByRole('button', { name: '来个总结' }).waitFor()
  }
  await tap(page, '来个总结')
  await page.getByText('AI生成').waitFor()
  await tap(page, '来个总结')
  await page.getByText('没有可总结的内容').waitFor()
})

walk('an answer goes on while another conversation is open', async ({ phone }) => {
  const page = await phone(people.first, flow(300312))
  await type(page, '今天有点累')
  await page.getByText('AI生成').waitFor()
  await page.getByText(/消耗 0\.\d+ 积分/).waitFor()
})

walk('no word is missing after a reload at any moment', async ({ phone }) => {
  const page = await phone(people.first, flow(300311))
  const said: string[] = []
  for (const moment of [0, 5, 20, 60, 150, 400, 700, 1000]) {
    const words = `第${said.length + 1}句话，${moment}毫秒以后重来。`
    await box(page).fill(words)
    said.push(words)
    // The first times the words are still in the box.
    if (moment) await tap(page, '发送')
    await page.waitForTimeout(moment)
    await page.reload()
    await box(page).waitFor()
    for (const one of said) {
      const isInBox = async () => (await box(page).inputValue()).includes(one)
      const isShown = async () => (await page.getByText(one).count()) > 0
      await expect
        .poll(async () => (await isInBox()) || (await isShown()), { message: one })
        .toBe(true)
    }
    if (await box(page).inputValue()) await tap(page, '发送')
  }
  await expect.poll(async () => (await records(page))[0]?.content).toContain(said.at(-1))
  const [record, ...more] = await records(page)
  expect(more).toEqual([])
  for (const words of said) expect(record!.content.split(words)).toHaveLength(3) // its cell and its message
})
